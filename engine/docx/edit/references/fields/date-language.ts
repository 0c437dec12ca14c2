// How a language writes dates and times: the halves of its day, and its short forms as pictures.

const usual = 'en-US';

/**
 * Keeps the answer under the tag as given, fallback included, so that each tag is looked up once.
 */
const knownLanguages = new Map<string, string>();

/** The language itself, or English for a tag that nobody knows, such as `x-none`. */
export function dateLocale(language: string): string {
  let found = knownLanguages.get(language);
  if (found === undefined) {
    found = isKnown(language) ? language : usual;
    knownLanguages.set(language, found);
  }
  return found;
}

function isKnown(language: string): boolean {
  try {
    // A well-formed tag without locale data gives an empty list, while a malformed one throws a
    // RangeError; both count as unknown.
    return Intl.DateTimeFormat.supportedLocalesOf(language).length > 0;
  } catch {
    return false;
  }
}

const periods = new Map<string, readonly [string, string]>();

/** What stands for AM and PM. */
export function dayPeriods(language: string): readonly [string, string] {
  const tag = language.toLowerCase();
  let found = periods.get(tag);
  // English and unknown tags get AM and PM without a formatter; whatever is found is stored under
  // the lowercase tag.
  if (!found) periods.set(tag, (found = /^en\b/.test(tag) || !isKnown(tag) ? ['AM', 'PM'] : periodsOf(tag)));
  return found;
}

function periodsOf(language: string): readonly [string, string] {
  const format = new Intl.DateTimeFormat(language, { hour: 'numeric', hour12: true, timeZone: 'UTC' });
  // One hour on each side of noon, built and formatted in UTC, so the machine's time zone can't
  // move either across it.
  const [morning, afternoon] = [9, 15].map(hour =>
    format
      .formatToParts(Date.UTC(2021, 0, 1, hour))
      .find(part => part.type === 'dayPeriod')
      ?.value.replace(/\s/g, ' '),
  );
  return morning && afternoon ? [morning, afternoon] : ['AM', 'PM'];
}

const german = { date: 'dd.MM.yyyy', time: 'HH:mm' };
const anywhere = { date: 'dd/MM/yyyy', time: 'HH:mm' };

/** The picture of a DATE or TIME field that has none of its own. */
export function fieldDatePicture(kind: 'date' | 'time', language: string | undefined): string {
  // An unknown language gets the day-first picture here, not the English one that `dateLocale`
  // would lead to.
  if (!language || !isKnown(language)) return anywhere[kind];
  if (/^de\b/i.test(language)) return german[kind];
  return (kind === 'date' ? numericDate(language) : shortTime(language)) ?? anywhere[kind];
}

/**
 * 1 March 2028, 3:07: day, month and hour have one figure each, so a second one in the output can
 * only be padding. "01" gives `dd`, "1" gives `d`.
 */
const example = new Date(2028, 2, 1, 3, 7);
/**
 * Latin digits are needed below: `\D` would take other digits for a month's name.
 */
const western = { calendar: 'gregory', numberingSystem: 'latn' } as const;
/**
 * Letters are quoted, or they would be read as parts of the picture: " de " becomes "' de '".
 */
const literal = (text: string) => (/[a-z]/i.test(text) ? `'${text}'` : text.replace(/[\s\u202F]/g, ' '));

const numericDate = (language: string) =>
  datePicture(language, { day: 'numeric', month: 'numeric', year: 'numeric' });

/** The picture of a date with the month's name, and the day's where it is `full`, as the language writes it. */
export const writtenDatePicture = (language: string, style: 'long' | 'full'): string =>
  datePicture(dateLocale(language), { dateStyle: style }) ?? 'd MMMM yyyy';

function datePicture(language: string, options: Intl.DateTimeFormatOptions): string | undefined {
  const format = new Intl.DateTimeFormat(language, { ...western, ...options });
  const picture = format.formatToParts(example).map(({ type, value }) => {
    if (type === 'day') return value.length > 1 ? 'dd' : 'd';
    if (type === 'month') return /\D/.test(value) ? 'MMMM' : value.length > 1 ? 'MM' : 'M';
    if (type === 'year') return 'yyyy';
    if (type === 'weekday') return 'dddd';
    return type === 'literal' ? literal(value) : '';
  });
  // Each of day, month and year must have been found; otherwise the caller's fallback applies.
  // Quoted text begins with an apostrophe, so it can't pass for one.
  const isWhole = ['d', 'M', 'y'].every(letter => picture.some(part => part.startsWith(letter)));
  return isWhole ? picture.join('') : undefined;
}

function shortTime(language: string): string | undefined {
  const parts = new Intl.DateTimeFormat(language, { ...western, timeStyle: 'short' }).formatToParts(example);
  const hour = parts.some(part => part.type === 'dayPeriod') ? 'h' : 'H';
  const picture = parts.map(({ type, value }, at) => {
    if (type === 'hour') return hour.repeat(value.length);
    if (type === 'minute') return 'mm';
    if (type === 'literal') return literal(value);
    if (type !== 'dayPeriod') return '';
    // A period written right against the hour gets a space, as in "AM/PM h:mm"; next to a literal,
    // that literal already parts them.
    const isApart = (other: (typeof parts)[number] | undefined) =>
      other !== undefined && other.type !== 'literal';
    return `${isApart(parts[at - 1]) ? ' ' : ''}AM/PM${isApart(parts[at + 1]) ? ' ' : ''}`;
  });
  const isWhole = picture.includes('mm') && picture.some(part => part.startsWith(hour));
  return isWhole ? picture.join('').trim() : undefined;
}
