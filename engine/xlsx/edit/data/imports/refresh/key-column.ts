// Lists of customers, articles or invoices have a column that tells their lines apart. A line is the same one as long as that
// stays, whatever else changed in it, and another one with another number isn't, even for the same customer.
import type { CellValue } from '#xlsx/model/cell.ts';

type Line = readonly CellValue[];

export interface KeyColumn {
  readonly at: number;
  /** Numbers or codes, which nobody corrects as one does a name. */
  readonly isNumbered: boolean;
}

/** The first column in which no two rows and no two lines have the same; the first of both may be headers. */
export function keyColumn(rows: readonly Line[], lines: readonly Line[]): KeyColumn | undefined {
  for (let at = 0; at < (rows[0]?.length ?? 0); at++) {
    const [earlier, now] = [rows, lines].map(each => each.slice(1).map(line => line[at] ?? ''));
    if (!(tellsApart(earlier) && tellsApart(now))) continue;
    const all = [...earlier, ...now];
    const isText = all.every(value => typeof value === 'string');
    // A count of lines begins anew with every text.
    if (!isText && ((at > 0 && !isOfOneLength(all)) || !all.every(Number.isInteger) || isCount(now)))
      continue;
    return { at, isNumbered: all.every(value => /\d/.test(String(value))) };
  }
  return undefined;
}

const tellsApart = (values: readonly CellValue[]): boolean =>
  values.length > 0 && !values.includes('') && new Set(values).size === values.length;

/** Further right, numbers are more often amounts: these have some digits more or fewer. */
const isOfOneLength = (values: readonly CellValue[]): boolean =>
  new Set(values.map(value => String(value).length)).size === 1;

const isCount = (values: readonly CellValue[]): boolean => values.every((value, at) => value === at + 1);
