// Names that follow each other: days and months.
import { dateNames } from '#formats/locale/date-names.ts';

/** Lists whose members follow each other, in the case in which they are written. */
function usualLists(locale: string): readonly (readonly string[])[] {
  const named = (count: number, options: Intl.DateTimeFormatOptions, date: (index: number) => Date) => {
    const format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
    return Array.from({ length: count }, (_, index) => format.format(date(index)));
  };
  // The 4th of January 1970 was a Sunday.
  const day = (index: number) => new Date(Date.UTC(1970, 0, 4 + index));
  const month = (index: number) => new Date(Date.UTC(1970, index, 1));
  return [
    named(7, { weekday: 'long' }, day),
    named(12, { month: 'long' }, month),
    named(7, { weekday: 'short' }, day),
    dateNames(locale).shortMonths,
  ];
}

const listsByLocale = new Map<string, readonly (readonly string[])[]>();

/** English names go on everywhere. */
export function knownLists(locale: string): readonly (readonly string[])[] {
  let lists = listsByLocale.get(locale);
  if (!lists) {
    lists = /^en\b/.test(locale) ? usualLists(locale) : [...usualLists(locale), ...usualLists('en')];
    listsByLocale.set(locale, lists);
  }
  return lists;
}
