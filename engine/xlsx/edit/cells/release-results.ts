// What becomes of the cells that a dynamic array filled when another content takes the formula's place.
import { rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cell-grid.ts';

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
