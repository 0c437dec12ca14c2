// What a selection means in a filtered list: the rows that the filter left out aren't touched.
import { lastRow, type Range } from './address.ts';
import { type Sheet, sheetRowFiltered } from './sheet.ts';

/** The parts of the ranges whose rows no filter leaves out; the very ranges where there is none. */
export function shownRanges(sheet: Sheet, ranges: readonly Range[]): readonly Range[] {
  if (!sheet.filtered && !sheet.tables.some(({ filtered }) => filtered)) return ranges;
  return ranges.flatMap(range => shownParts(sheet, range));
}

function shownParts(sheet: Sheet, range: Range): readonly Range[] {
  const parts: Range[] = [];
  let { top } = range;
  for (const { from, to } of sheet.hiddenRows.runsIn(range.top, range.bottom)) {
    for (let row = from; row <= to; row++) {
      if (!sheetRowFiltered(sheet, row)) continue;
      if (row > top) parts.push({ ...range, top, bottom: row - 1 });
      top = row + 1;
    }
  }
  return top <= range.bottom ? [...parts, { ...range, top }] : parts;
}

/** Whether a filter leaves out rows from this one on. Cells that move up or down would leave the others of their row there. */
export function hasFilteredRows(sheet: Sheet, from: number): boolean {
  if (!sheet.filtered && !sheet.tables.some(({ filtered }) => filtered)) return false;
  for (const run of sheet.hiddenRows.runsIn(from, lastRow)) {
    for (let row = run.from; row <= run.to; row++) if (sheetRowFiltered(sheet, row)) return true;
  }
  return false;
}
