// Cells copied from a filtered list: only the rows that are seen, one below the other.
import { rearranged } from '#xlsx/edit/data/sorting/rearranged.ts';
import type { Range } from '#xlsx/model/address.ts';
import { changedSheet, type Sheet, sheetRowFiltered } from '#xlsx/model/sheet.ts';

export interface CopiedRows {
  readonly sheet: Sheet;
  readonly range: Range;
}

/** The very sheet and range where no filter leaves rows out. */
export function copiedRows(sheet: Sheet, range: Range): CopiedRows {
  const bottom = Math.min(range.bottom, Math.max(sheet.cells.rowsEnd - 1, range.top));
  const isFiltered = sheet.filtered || sheet.tables.some(({ filtered }) => filtered);
  if (!isFiltered) return { sheet, range };
  const shown: number[] = [];
  for (let row = range.top; row <= bottom; row++) if (!sheetRowFiltered(sheet, row)) shown.push(row);
  if (shown.length === 0 || shown.length === bottom - range.top + 1) return { sheet, range };
  const steps = rearranged(sheet.cells, range, new Map(shown.map((from, at) => [range.top + at, from])));
  let step = steps.next();
  while (!step.done) step = steps.next();
  return {
    sheet: changedSheet(sheet, { cells: step.value }),
    range: { ...range, bottom: range.top + shown.length - 1 },
  };
}
