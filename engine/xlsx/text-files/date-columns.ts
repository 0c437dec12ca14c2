// In which order the dates of a text file have their parts, where its fields leave no doubt about it.

export type SureOrder = 'YMD' | 'DMY' | 'MDY';

/** 31.12.9999 stands for "until further notice". */
const year = String.raw`[12]\d{3}|9999`;

/**
 * With a time behind it or none. Years have four digits or two: accounts such as 01.04.003 or 01.04.0068 and chapters such
 * as 1.2.3 are no dates.
 */
const forms = [
  String.raw`(${year})([./-])(\d\d?)\2(\d\d?)`,
  String.raw`(\d\d?)([./-])(\d\d?)\2(${year}|\d\d)`,
].map(date => new RegExp(String.raw`^${date}(?:[ T]+\d\d?:\d\d(?::\d\d(?:[.,]\d+)?)?(?: ?[ap]m|Z)?)?$`, 'i'));

const dateIn = (field: string) => forms[0]!.exec(field) ?? forms[1]!.exec(field);

/** Fields of a column that stand above its dates. */
const mostAbove = 20;

/** The columns that go on with dates to their end, with the order of its parts; those in doubt are missing. */
export function guessDates(records: readonly (readonly string[])[]): ReadonlyMap<number, SureOrder> {
  const columns = Math.max(0, ...records.map(({ length }) => length));
  const found = new Map<number, SureOrder>();
  for (let at = 0; at < columns; at++) {
    const fields = records.map(record => record[at]?.trim() ?? '').filter(Boolean);
    const matches = fields.map(dateIn);
    // The first line may name the columns, and banks write some more above that one.
    const above = matches.findIndex(match => match !== null);
    const dates = matches.slice(above).filter(match => match !== null);
    if (above < 0 || above > mostAbove || dates.length + above < matches.length) continue;
    const order = orderOf(dates);
    if (order) found.set(at, order);
  }
  return found;
}

function orderOf(dates: readonly RegExpExecArray[]): SureOrder | undefined {
  const has = (part: 1 | 3, least: number) => dates.some(date => Number(date[part]) > least);
  if (dates.every(([, first]) => first!.length === 4)) return 'YMD';
  if (dates.some(([, first]) => first!.length > 2)) return undefined;
  const [isDayFirst, isMonthFirst] = [has(1, 12), has(3, 12)];
  // Points part days from months everywhere, and slashes in either order.
  const hasPoints = dates.every(([, , sign]) => sign === '.');
  if (isMonthFirst) return isDayFirst || hasPoints ? undefined : 'MDY';
  return isDayFirst || hasPoints ? 'DMY' : undefined;
}
