// Dates and times as people type them.
import { type DateSystem, datetimeFromSerial, serialFromYmd } from '#formats/dates/serials.ts';
import { dateNames } from '#formats/locale/date-names.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import type { TypedNumber } from './plain-number.ts';

/**
 * What parseTime hands to parseDatetime: the value itself, and the flags by which timeFormat picks
 * a format.
 */
export interface TypedTime {
  /** The share of a day; more than 1 for counted hours. */
  readonly fraction: number;
  readonly seconds: boolean;
  readonly half: boolean;
  /** Minutes and seconds with their parts, as of a race. */
  readonly lap?: boolean;
}

/** "9:30", "9:30:15 pm", "5 pm", "36:00", "1:30.5" in a race; nothing for other text. */
function parseTime(text: string, locale: string): TypedTime | undefined {
  const isComma = punctuationOf(locale).decimal === ',';
  // Only a comma after a colon and two digits becomes a point: "1:30,25" turns into "1:30.25".
  const typed = isComma ? text.replace(/(:\d\d),(?=\d)/, '$1.') : text;
  // Has to come before the general pattern, which would read "1:30.5" as one hour and 30.5
  // minutes. Here it is 90.5 seconds, or 90.5 / 86 400 of a day.
  const [, passed, rest] = /^(\d{1,4}):(\d\d\.\d+)$/.exec(typed.trim()) ?? [];
  if (rest !== undefined && Number(rest) < 60) {
    const fraction = (Number(passed) * 60 + Number(rest)) / 86_400;
    return { fraction, seconds: true, half: false, lap: true };
  }
  const found = /^(\d+(?:\.\d+)?)(?::(\d+(?:\.\d+)?)(?::(\d+(?:\.\d+)?))?)?\s*([ap])?m?$/i.exec(typed.trim());
  // A number alone needs an "a" or "p" to be a time, so "5" is none. The pattern also lets a bare
  // "m" through, and "9:30 m" is refused here.
  if (!found || (found[4] === undefined && (found[2] === undefined || /m$/i.test(text)))) return undefined;
  // "4A" is a class or a seat.
  if (found[2] === undefined && /\d[ap]$/i.test(text.trim())) return undefined;
  const [hours, minutes, seconds] = found.slice(1, 4).map(part => Number(part ?? 0));
  const half = found[4]?.toLowerCase();
  if (minutes >= 60 || seconds >= 60 || hours >= 10_000 || (half && hours > 12)) return undefined;
  // The remainder makes 12 am hour 0 and 12 pm hour 12; 5 pm becomes 17.
  const hour = half ? (hours % 12) + (half === 'p' ? 12 : 0) : hours;
  const fraction = (hour * 3600 + minutes * 60 + seconds) / 86_400;
  return { fraction, seconds: found[3] !== undefined, half: half !== undefined };
}

function timeFormat({ fraction, seconds, half, lap }: TypedTime): string {
  // From 60 minutes on, "mm" would drop the hours, so a longer lap gets one of the formats below.
  // Likewise "h" starts again after 24 hours, where "[h]" counts on.
  if (lap && fraction < 1 / 24) return 'mm:ss.0';
  if (fraction >= 1) return '[h]:mm:ss';
  return `h:mm${seconds ? ':ss' : ''}${half ? ' AM/PM' : ''}`;
}

/** A time, a date, or a date and a time; nothing for other text and for days that no calendar has. */
export function parseDatetime(text: string, system: DateSystem, locale = 'en-US'): TypedNumber | undefined {
  const time = parseTime(text, locale);
  if (time) return { value: time.fraction, format: timeFormat(time) };
  const date = parseDate(text, system, locale);
  if (date) return date;
  // Tries each space in turn as the seam between date and time. In "5 Jan 2024 9:30" the front "5
  // Jan" is already a date, but "2024 9:30" is no time, so the search goes on to the space before
  // "9:30".
  for (let at = text.indexOf(' '); at > 0; at = text.indexOf(' ', at + 1)) {
    const day = parseDate(text.slice(0, at), system, locale);
    const clock = day && parseTime(text.slice(at + 1), locale);
    if (clock) return { value: day.value + clock.fraction, format: 'm/d/yyyy h:mm' };
  }
  return undefined;
}

/** Two digits mean 2000 to 2029 or 1930 to 1999. */
function fullYear(text: string): number {
  const year = Number(text);
  // Longer texts count as written: "024" is the year 24, which exactSerial refuses.
  if (text.length > 2) return year;
  return year < 30 ? 2000 + year : 1900 + year;
}

/**
 * Asked anew at each call, so a text without a year can get another serial next year.
 */
const currentYear = () => new Date().getFullYear();

/** The serial of a day that the calendar has: unlike in DATE, nothing overflows. */
function exactSerial(system: DateSystem, year: number, month: number, day: number): number | undefined {
  // Month 0 is monthNamed's answer for an unknown word; as it is refused here, callers need no
  // check of their own.
  if (month < 1 || month > 12 || day < 1 || year < 1900) return undefined;
  const serial = serialFromYmd(system, year, month, day);
  // Reading the serial back shows whether the day exists: if 30 February came back as 1 March,
  // month and day would differ from what was typed.
  const parts = serial === undefined ? undefined : datetimeFromSerial(system, serial);
  return parts && parts.month === month && parts.day === day ? serial : undefined;
}

function dated(serial: number | undefined, format: string): TypedNumber | undefined {
  return serial === undefined ? undefined : { value: serial, format };
}

function parseDate(text: string, system: DateSystem, locale: string): TypedNumber | undefined {
  const trimmed = text.trim();
  return numericDate(trimmed, system, locale) ?? namedDate(trimmed, system, locale);
}

function numericDate(text: string, system: DateSystem, locale: string): TypedNumber | undefined {
  const region = regionalDate(locale);
  // The second mark must equal the first, so "1/2-25" is no date. A closing point may follow, as
  // in "1.2.".
  const found = /^(\d{1,4})([/.-])(\d{1,4})(?:\2(\d{1,4}))?\.?$/.exec(text);
  if (!found) return undefined;
  const [, first, mark, second, third] = found;
  // A point is a date's only where the region writes it so; elsewhere the text may be a version or an address.
  if (mark === '.' && !region.separator.includes('.')) return undefined;
  if (third === undefined) return shortDate(first, second, system, region.dayFirst);
  // More than two digits in front can only be a year, whatever the region: "2024-02-29" is read as
  // year, month, day.
  const order = first.length > 2 ? 'ymd' : region.order;
  const part = (letter: string) => [first, second, third][order.indexOf(letter)];
  // The pattern allows four digits in each place, since only the order tells which one is the
  // year.
  if (part('m').length > 2 || part('d').length > 2) return undefined;
  return dated(exactSerial(system, fullYear(part('y')), Number(part('m')), Number(part('d'))), 'm/d/yyyy');
}

/** A day of this year, or the first of a month. */
function shortDate(
  first: string,
  second: string,
  system: DateSystem,
  dayFirst: boolean,
): TypedNumber | undefined {
  if (first.length > 2) return undefined;
  const [month, day] = dayFirst ? [second, first] : [first, second];
  // A day of this year is tried first. In a region with the day first, "5/25" has no month 25, so
  // it falls through to May 2025; the fallback takes the first number as the month in every
  // region.
  if (month.length <= 2 && day.length <= 2) {
    const serial = exactSerial(system, currentYear(), Number(month), Number(day));
    if (serial !== undefined) return dated(serial, 'd-mmm');
  }
  return dated(exactSerial(system, fullYear(second), Number(first), 1), 'mmm-yy');
}

/** The month whose name begins with the word, in the region's language or in English. */
function monthNamed(word: string, locale: string): number {
  const wanted = word.toLowerCase().replace(/\.$/, '');
  if (wanted.length < 3) return 0;
  const lists = [locale, 'en-US'].flatMap(tag => {
    const { months, shortMonths } = dateNames(tag);
    return [months, shortMonths];
  });
  // The region's own names come before the English ones, and the first match wins. The name must
  // begin with the typed word, so "Janu" finds January but "Marzipan" finds nothing.
  for (const names of lists) {
    const index = names.findIndex(name => name.toLowerCase().startsWith(wanted));
    if (index >= 0) return index + 1;
  }
  return 0;
}

/**
 * What may stand between the parts of a date; a point needs no space behind it, so "5.März" works
 * too.
 */
const gap = '(?:\\s*[-/]\\s*|\\s*,\\s*|\\s+|\\.\\s*)';
const dayMonthYear = new RegExp(`^(\\d{1,2})${gap}(\\p{L}{3,}\\.?)(?:${gap}(\\d{4}|\\d{2}))?$`, 'u');
/**
 * The year is required here, which leaves "Jan 5" to the next pattern.
 */
const monthDayYear = /^(\p{L}{3,}\.?)\s+(\d{1,2})(?:\s*,\s*|\s+)(\d{4}|\d{2})$/u;
const monthAndNumber = new RegExp(`^(\\p{L}{3,}\\.?)${gap}(\\d{4}|\\d{1,2})$`, 'u');

function namedDate(text: string, system: DateSystem, locale: string): TypedNumber | undefined {
  const dayFirst = dayMonthYear.exec(text);
  if (dayFirst) {
    const month = monthNamed(dayFirst[2], locale);
    const year = dayFirst[3] === undefined ? currentYear() : fullYear(dayFirst[3]);
    return dated(
      exactSerial(system, year, month, Number(dayFirst[1])),
      dayFirst[3] === undefined ? 'd-mmm' : 'd-mmm-yy',
    );
  }
  const full = monthDayYear.exec(text);
  if (full) {
    const serial = exactSerial(system, fullYear(full[3]), monthNamed(full[1], locale), Number(full[2]));
    return dated(serial, 'd-mmm-yy');
  }
  const short = monthAndNumber.exec(text);
  if (!short) return undefined;
  const month = monthNamed(short[1], locale);
  // One or two digits are a day of this year if the month has it: "Jan 5" is 5 January, while "Jan
  // 45" goes on to January 1945.
  const day = short[2].length <= 2 ? exactSerial(system, currentYear(), month, Number(short[2])) : undefined;
  if (day !== undefined) return dated(day, 'd-mmm');
  return dated(exactSerial(system, fullYear(short[2]), month, 1), 'mmm-yy');
}
