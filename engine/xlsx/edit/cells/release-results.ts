// What becomes of the cells that a dynamic array filled when its formula moves, or another content takes its place.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** Empties the cells beside a dynamic array's formula, unless `next`, which replaces it, fills the same ones. */
export function releaseResults(cells: CellGrid, row: number, column: number, next?: Cell): void {
  // Most sheets have no array: their cells needn't be looked at.
  const array = cells.mayFill ? cells.at(row, column)?.array : undefined;
  if (!array?.dynamic) return;
  if (next?.array?.dynamic && rangeText(next.array.range) === rangeText(array.range)) return;
  const results: Cell[] = [];
  cells.forEachIn(array.range, cell => {
    if (cell.spilled) results.push(cell);
  });
  for (const { spilled, ...cell } of results) cells.set({ ...cell, value: null, valueType: 'n' });
}

/** Dynamic arrays whose cells are about to move give up their results: the calculation fills them where the formula lands. */
export function releaseArrays(step: WorkbookStep, ref: SheetRef, isMoved: (range: Range) => boolean): void {
  const moving: Cell[] = [];
  step.sheet(ref).cells.forEachFilling(cell => {
    const range = cell.array?.dynamic ? cell.array.range : undefined;
    const isSingle = range?.top === range?.bottom && range?.left === range?.right;
    if (range && !isSingle && isMoved(range)) moving.push(cell);
  });
  for (const cell of moving) {
    const { row, column } = cell;
    const range = { top: row, bottom: row, left: column, right: column };
    step.putCell(ref, { ...cell, array: { range, dynamic: true }, uncached: true });
  }
}
