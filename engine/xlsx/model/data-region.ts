// The data around a cell, as far as no empty row or column ends it.
import { lastColumn, lastRow, type Position, type Range, rangesMeet } from './address.ts';
import type { Sheet } from './sheet.ts';

type Cells = Pick<Sheet, 'cells' | 'merges'>;

/**
 * The block of filled cells around a cell, bounded by empty rows and columns. A merged area with content is filled all
 * over, so that a heading across a list doesn't cut the list's last columns off.
 */
export function dataRegion({ cells, merges }: Cells, { row, column }: Position): Range {
  let [top, left, bottom, right] = [row, column, row, column];
  const headings = merges.filter(merge => cells.valueAt(merge.top, merge.left) !== null);
  // Cells that touch only by a corner belong together, too.
  const isRowFilled = (at: number) => {
    const last = Math.min(right + 1, lastColumn);
    for (let each = Math.max(left - 1, 1); each <= last; each++) {
      if (cells.valueAt(at, each) !== null) return true;
    }
    return false;
  };
  const isColumnFilled = (at: number) => {
    const last = Math.min(bottom + 1, lastRow);
    for (let each = Math.max(top - 1, 1); each <= last; each++) {
      if (cells.valueAt(each, at) !== null) return true;
    }
    return false;
  };
  for (let grown = true; grown; ) {
    const before = bottom - top + right - left;
    while (bottom < lastRow && isRowFilled(bottom + 1)) bottom++;
    while (top > 1 && isRowFilled(top - 1)) top--;
    while (right < lastColumn && isColumnFilled(right + 1)) right++;
    while (left > 1 && isColumnFilled(left - 1)) left--;
    for (const merge of headings) {
      const around = { top: top - 1, left: left - 1, bottom: bottom + 1, right: right + 1 };
      if (!rangesMeet(merge, around)) continue;
      [top, left] = [Math.min(top, merge.top), Math.min(left, merge.left)];
      [bottom, right] = [Math.max(bottom, merge.bottom), Math.max(right, merge.right)];
    }
    grown = bottom - top + right - left > before;
  }
  return { top, left, bottom, right };
}
