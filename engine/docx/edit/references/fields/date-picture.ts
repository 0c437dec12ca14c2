// Dates and times as fields write them: `d MMMM yyyy`, `h:mm am/pm`.
import { dateLocale, dayPeriods } from './date-language.ts';

/**
 * Alternatives are tried from left to right, so quoted text is taken before the letters in it, and
 * `am/pm` before its `m` could count as minutes. A quote without its partner runs to the end of
 * the picture, and the last `.` takes one character of anything else.
 */
const parts = /'([^']*)'?|am\/pm|d{1,4}|m{1,4}|y+|h{1,2}|s{1,2}|./gi;

/** Month and day names are those of the language; English ones for a language that nobody knows. */
export function formatDateTime(date: Date, picture: string, language: string): string {
  const locale = dateLocale(language);
  const named = (options: Intl.DateTimeFormatOptions, type: 'month' | 'weekday') =>
    (
      new Intl.DateTimeFormat(locale, options).formatToParts(date).find(part => part.type === type)?.value ??
      ''
    ).replace(/\.$/, '');
  const two = (value: number) => String(value).padStart(2, '0');
  // Beside a day, some languages write the month in another form.
  const hasDay = /(?<!d)d{1,2}(?!d)/.test(picture);
  // The month is first formatted together with a day, since Polish, for one, then says “maja” and
  // not “maj”. An empty or purely numeric answer falls back to the month alone.
  const monthName = (month: 'short' | 'long') => {
    const beside = hasDay ? named({ month, day: 'numeric' }, 'month') : '';
    return /\D/.test(beside)
      ? beside
      : new Intl.DateTimeFormat(locale, { month }).format(date).replace(/\.$/, '');
  };
  // Both 0 and 12 give 12, and 13 gives 1.
  const hours = date.getHours() % 12 || 12;
  return picture.replace(parts, (part, quoted: string | undefined) => {
    // Compared with undefined, because an empty pair of quotes captures '' and has to vanish.
    if (quoted !== undefined) return quoted;
    if (/^am\/pm$/i.test(part)) return dayPeriods(locale)[date.getHours() < 12 ? 0 : 1];
    // Case matters for `M` (month) against `m` (minute), and for `H` (0–23) against `h` (1–12).
    switch (part) {
      case 'd':
      case 'D':
        return String(date.getDate());
      case 'dd':
      case 'DD':
        return two(date.getDate());
      case 'ddd':
      case 'DDD':
        return named({ weekday: 'short' }, 'weekday');
      case 'dddd':
      case 'DDDD':
        return named({ weekday: 'long' }, 'weekday');
      case 'M':
        return String(date.getMonth() + 1);
      case 'MM':
        return two(date.getMonth() + 1);
      case 'MMM':
        return monthName('short');
      case 'MMMM':
        return monthName('long');
      case 'h':
        return String(hours);
      case 'hh':
        return two(hours);
      case 'H':
        return String(date.getHours());
      case 'HH':
        return two(date.getHours());
      case 'm':
        return String(date.getMinutes());
      case 'mm':
        return two(date.getMinutes());
      case 's':
      case 'S':
        return String(date.getSeconds());
      case 'ss':
      case 'SS':
        return two(date.getSeconds());
    }
    // One or two letters give 07 for 2007, three or more the full year.
    if (/^y+$/i.test(part))
      return part.length > 2 ? String(date.getFullYear()) : two(date.getFullYear() % 100);
    return part;
  });
}
