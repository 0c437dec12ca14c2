// Which ties to other workbooks a step changed: their file, or the values that are kept of it.
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';

const none: ReadonlySet<number> = new Set();

/** By their numbers in formulas. */
export function changedLinks(before: Workbook, after: Workbook): ReadonlySet<number> {
  if (before.package === after.package && before.linkedTables === after.linkedTables) return none;
  const [old, now] = [linkedBooks(before), linkedBooks(after)];
  const numbers = Array.from({ length: Math.max(old.length, now.length) }, (_, at) => at + 1);
  const tablesOf = ({ linkedTables }: Workbook, part: string | undefined) => linkedTables?.get(part ?? '');
  return new Set(
    numbers.filter(number => {
      const [then, link] = [old[number - 1], now[number - 1]];
      return then !== link || tablesOf(before, link?.part) !== tablesOf(after, link?.part);
    }),
  );
}
