// The data around a cell, as far as no empty row or column ends it.
import {
  columnName,
  isSingleCell,
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangesMeet,
} from './address.ts';
import type { Cell } from './cell.ts';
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

/** The filled cells around a place, without titles above them that stretch over all columns, and without totals below. */
export function listAround(sheet: Cells, place: Position): Range {
  const region = dataRegion(sheet, place);
  const { left, right } = region;
  let { top } = region;
  for (;;) {
    const title = sheet.merges.find(
      merge => merge.top === top && merge.left <= left && merge.right >= right && merge.bottom < place.row,
    );
    if (!title || left === right) return withoutTotals(sheet, { ...region, top }, place.row);
    top = title.bottom + 1;
  }
}

/** Below a total there may be a few more rows, such as for a tax. */
const mostTotals = 6;

/** Sorted among the lines that they sum up, totals would lose these. Subtotals are left to who made them. */
function withoutTotals({ cells }: Cells, range: Range, from: number): Range {
  let { bottom } = range;
  for (let row = bottom; row > Math.max(from, range.bottom - mostTotals); row--) {
    const line: Cell[] = [];
    cells.forEachIn({ ...range, top: row, bottom: row }, cell => line.push(cell));
    if (line.some(cell => cell.formula === undefined && typeof cell.value === 'number')) break;
    if (line.some(cell => readsAllAbove(cell, range.top))) bottom = row - 1;
  }
  return { ...range, bottom };
}

/** Whether the formula reads its own column from the first line of the list, or from its headers on. */
function readsAllAbove({ formula = '', row, column }: Cell, top: number): boolean {
  if (/\b(?:SUBTOTAL|AGGREGATE)\(/i.test(formula)) return false;
  const own = columnName(column);
  return [...formula.matchAll(/(?<![A-Z$!])\$?([A-Z]+)\$?(\d+):\$?([A-Z]+)\$?(\d+)/gi)].some(
    ([, first, start, last, end]) =>
      first.toUpperCase() === own &&
      last.toUpperCase() === own &&
      Number(start) <= top + 1 &&
      Number(end) === row - 1,
  );
}

/**
 * The list that is meant by selected cells: a single one, or headers that were selected alone, stand for the list around or
 * below them, and nothing below the last filled row belongs to it.
 */
export function listWithin(sheet: Cells, selected: Range, active: Position): Range {
  const range = isSingleCell(selected)
    ? listAround(sheet, active)
    : selected.top === selected.bottom
      ? { ...selected, bottom: listAround(sheet, active).bottom }
      : selected;
  const { rows } = sheet.cells.usedBounds();
  return { ...range, bottom: Math.max(Math.min(range.bottom, rows), range.top) };
}
