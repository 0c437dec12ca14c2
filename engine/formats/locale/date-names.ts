// Names of months, weekdays and halves of the day.

export interface DateNames {
  readonly months: readonly string[];
  readonly shortMonths: readonly string[];
  /** From Sunday. */
  readonly days: readonly string[];
  readonly shortDays: readonly string[];
}

const namesByLocale = new Map<string, DateNames>();

/** The names in a language; in English for a tag that the platform refuses. */
export function dateNames(locale: string): DateNames {
  let names = namesByLocale.get(locale);
  if (!names) {
    try {
      names = read(locale);
    } catch {
      names = read('en-US');
    }
    namesByLocale.set(locale, names);
  }
  return names;
}

function read(locale: string): DateNames {
  const texts = (count: number, options: Intl.DateTimeFormatOptions, dateOf: (index: number) => number) => {
    const format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC', calendar: 'gregory' });
    const wanted = options.month ? 'month' : 'weekday';
    return Array.from({ length: count }, (_, index) => {
      const parts = format.formatToParts(dateOf(index));
      return parts.find(part => part.type === wanted)?.value ?? '';
    });
  };
  const month = (index: number) => Date.UTC(2023, index, 15);
  // 1 January 2023 was a Sunday.
  const day = (index: number) => Date.UTC(2023, 0, 1 + index);
  // With a day beside them, languages that decline month names give the form that dates use.
  return {
    months: texts(12, { month: 'long', day: 'numeric' }, month),
    shortMonths: shortMonths(locale, texts(12, { month: 'short', day: 'numeric' }, month)),
    days: texts(7, { weekday: 'long' }, day),
    shortDays: texts(7, { weekday: 'short' }, day),
  };
}

const germanMonths = 'Jan Feb Mrz Apr Mai Jun Jul Aug Sep Okt Nov Dez'.split(' ');

/**
 * As spreadsheets write them: without a full stop except in French, of three letters where dictionaries have four, and in
 * English where a language only counts its months.
 */
function shortMonths(locale: string, names: readonly string[]): readonly string[] {
  if (/^de\b/i.test(locale)) return germanMonths;
  const isEnglish = /^en\b/i.test(locale) && locale !== 'en-US';
  if (isEnglish || names.some(name => /^\d/.test(name))) return dateNames('en-US').shortMonths;
  if (/^fr\b/i.test(locale)) return names;
  return names.map(name => (name === 'sept' ? 'sep' : name.replace(/\.$/, '')));
}
