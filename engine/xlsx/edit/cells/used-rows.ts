// Whole columns in commands that make something of each row.
import { lastRow, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** An area that reaches to the end of the sheet, as far as the sheet holds something; at least its first row. */
export function usedRows({ cells }: Sheet, range: Range): Range {
  if (range.bottom < lastRow) return range;
  return { ...range, bottom: Math.max(cells.usedBounds().rows, range.top) };
}
