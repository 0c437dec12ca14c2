// How regions write dates: the order of day, month and year, and what stands between them.

export interface RegionalDate {
  readonly dayFirst: boolean;
  /** "y", "m" and "d" in the order of the region's numeric dates. */
  readonly order: string;
  readonly separator: string;
  /** The code of the region's short date, and of that date with the time. */
  readonly date: string;
  readonly dateTime: string;
  /** With the names of day and month. */
  readonly long: string;
  /** With seconds. */
  readonly time: string;
}

const american: RegionalDate = {
  dayFirst: false,
  order: 'mdy',
  separator: '/',
  date: 'm/d/yyyy',
  dateTime: 'm/d/yyyy h:mm',
  long: 'dddd, mmmm d, yyyy',
  time: 'h:mm:ss AM/PM',
};
const datesByLocale = new Map<string, RegionalDate>([['en-US', american]]);

export function regionalDate(locale: string): RegionalDate {
  const found = datesByLocale.get(locale) ?? read(locale);
  datesByLocale.set(locale, found);
  return found;
}

function read(locale: string): RegionalDate {
  try {
    const options: Intl.DateTimeFormatOptions = { dateStyle: 'short', timeZone: 'UTC', calendar: 'gregory' };
    const parts = new Intl.DateTimeFormat(locale, options).formatToParts(Date.UTC(2026, 2, 4));
    const pieces = parts.map(({ type, value }) => {
      if (type === 'year') return 'yyyy';
      if (type === 'month') return value.length > 1 ? 'mm' : 'm';
      if (type === 'day') return value.length > 1 ? 'dd' : 'd';
      return [...value].map(each => (each === '/' ? '/' : `\\${each}`)).join('');
    });
    const order = parts
      .filter(part => ['year', 'month', 'day'].includes(part.type))
      .map(part => part.type[0])
      .join('');
    const between = parts
      .slice(1)
      .find(part => part.type === 'literal')
      ?.value.trim();
    const date = pieces.join('');
    return {
      dayFirst: order.indexOf('d') < order.indexOf('m'),
      order,
      separator: between || '/',
      date,
      dateTime: `${date}\\ hh:mm`,
      long: longDate(locale),
      time: order === 'mdy' ? 'h:mm:ss AM/PM' : 'hh:mm:ss',
    };
  } catch {
    return american;
  }
}

function longDate(locale: string): string {
  const options: Intl.DateTimeFormatOptions = { dateStyle: 'full', timeZone: 'UTC', calendar: 'gregory' };
  const parts = new Intl.DateTimeFormat(locale, options).formatToParts(Date.UTC(2026, 2, 4));
  const codes: Readonly<Record<string, string>> = { weekday: 'dddd', day: 'd', year: 'yyyy' };
  return parts
    .map(({ type, value }) =>
      type === 'month' ? (/^\d/.test(value) ? 'm' : 'mmmm') : (codes[type] ?? `"${value}"`),
    )
    .join('');
}

/** The region's code for a built-in format of dates, by its id; nothing for formats that are the same everywhere. */
export function builtInDateCode(id: number | undefined, locale: string): string | undefined {
  const { date, dateTime, dayFirst } = regionalDate(locale);
  if (id === 14) return date;
  if (id === 22) return dateTime;
  if (id === undefined || !dayFirst) return undefined;
  return (/^de\b/i.test(locale) ? germanCodes : dayFirstCodes)[id];
}

const dayFirstCodes: Readonly<Record<number, string>> = { 15: 'dd-mmm-yy', 16: 'dd-mmm' };
const germanCodes: Readonly<Record<number, string>> = {
  15: 'dd\\.\\ mmm\\ yy',
  16: 'dd\\.\\ mmm',
  17: 'mmm\\ yy',
};
