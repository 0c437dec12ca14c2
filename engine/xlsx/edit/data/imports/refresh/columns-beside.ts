// What people have in a sheet beside the lines of an imported range, and in columns between them.
import type { ImportedColumns } from '#xlsx/edit/data/imports/imported-columns.ts';
import { lastColumn, type Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { readsRow } from './beside-formulas.ts';

/** Empty columns that may lie between a list and what is calculated from its lines. */
const widestGap = 3;

/** The range with the filled columns that join it, and those further right that calculate something from its lines. */
export function withColumnsBeside(cells: CellGrid, range: Range): Range {
  const isFilled = (column: number) =>
    column >= 1 && column <= lastColumn && holdsSomething(cells, { ...range, left: column, right: column });
  let { left, right } = range;
  while (isFilled(left - 1)) left--;
  const isCalculated = (column: number) =>
    range.bottom > range.top &&
    [range.top + 1, range.bottom].every(row => readsRow(cells, row, column, { left, right }));
  for (let column = right + 1; column <= right + 1 + widestGap; column++) {
    const isJoined = column === right + 1 && isFilled(column);
    if (isJoined || isCalculated(column)) right = column;
    else if (isFilled(column)) break;
  }
  return { ...range, left, right };
}

/** Cells between and beside the imported columns are the person's own. */
export function ownCells(
  cells: CellGrid,
  around: Range,
  { left }: Range,
  { fields }: ImportedColumns,
): Cell[] {
  const own: Cell[] = [];
  cells.forEachIn(around, cell => {
    if (!isBlank(cell) && !cell.spilled && fields[cell.column - left] === undefined) own.push(cell);
  });
  return own;
}

/** Whether any cell of the range would be missed. */
export function holdsSomething(cells: CellGrid, range: Range): boolean {
  let found = false;
  cells.forEachIn(range, cell => {
    found ||= !isBlank(cell);
  });
  return found;
}
