// Which ties to other workbooks a step changed: their file, or the values that are kept of it.
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';

const none: ReadonlySet<number> = new Set();

/** By their numbers in formulas. */
export function changedLinks(before: Workbook, after: Workbook): ReadonlySet<number> {
  if (before.package === after.package) return none;
  const [old, now] = [linkedBooks(before), linkedBooks(after)];
  const numbers = Array.from({ length: Math.max(old.length, now.length) }, (_, at) => at + 1);
  return new Set(numbers.filter(number => old[number - 1] !== now[number - 1]));
}
