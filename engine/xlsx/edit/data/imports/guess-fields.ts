// What the fields of a text file leave no doubt about: with which signs its numbers are written, and in which order its
// dates.
import type { DateOrder, NumberSigns } from '#xlsx/edit/data/tools/entered-fields.ts';

type Records = readonly (readonly string[])[];

/** 12,5 and 1.290,31 have a decimal comma; 1,290 may be either. */
const commaNumber = /^[-+]?(?:\d{1,3}(?:\.\d{3})+|\d+),(?:\d{1,2}|\d{4,})-?(?:\s?\p{L}{3}|\s?\p{Sc})?$/u;
const pointNumber = /^[-+]?(?:\d{1,3}(?:,\d{3})+|\d+)\.(?:\d{1,2}|\d{4,})-?(?:\s?\p{L}{3}|\s?\p{Sc})?$/u;

/** Nothing where no number tells, or where they contradict each other. */
export function guessSeparators(records: Records): NumberSigns['separators'] {
  let [commas, points] = [0, 0];
  for (const field of records.flat()) {
    const text = field.trim();
    if (commaNumber.test(text)) commas++;
    else if (pointNumber.test(text)) points++;
  }
  if (commas > 0 === points > 0) return undefined;
  return commas > 0 ? { decimal: ',', thousands: '.' } : { decimal: '.', thousands: ',' };
}

const dated = /^(\d{1,4})([./-])(\d{1,2})\2(\d{1,4})$/;

/** Fields of a column that stand above its dates. */
const mostAbove = 20;

/** The columns that go on with dates to their end, with the order of its parts; those in doubt are missing. */
export function guessDates(records: Records): ReadonlyMap<number, DateOrder> {
  const columns = Math.max(0, ...records.map(({ length }) => length));
  const found = new Map<number, DateOrder>();
  for (let at = 0; at < columns; at++) {
    const fields = records.map(record => record[at]?.trim() ?? '').filter(Boolean);
    const matches = fields.map(field => dated.exec(field));
    // The first line may name the columns, and banks write some more above that one.
    const above = matches.findIndex(match => match !== null);
    const dates = matches.slice(above).filter(match => match !== null);
    if (above < 0 || above > mostAbove || dates.length + above < matches.length) continue;
    const order = orderOf(dates);
    if (order) found.set(at, order);
  }
  return found;
}

function orderOf(dates: readonly RegExpExecArray[]): DateOrder | undefined {
  const has = (part: 1 | 3, least: number) => dates.some(date => Number(date[part]) > least);
  if (dates.every(([, first]) => first!.length === 4)) return 'YMD';
  if (dates.some(([, first]) => first!.length > 2)) return undefined;
  const [isDayFirst, isMonthFirst] = [has(1, 12), has(3, 12)];
  if (isDayFirst !== isMonthFirst) return isDayFirst ? 'DMY' : 'MDY';
  // Points part days from months everywhere, and slashes in either order.
  return !isDayFirst && dates.every(([, , sign]) => sign === '.') ? 'DMY' : undefined;
}
