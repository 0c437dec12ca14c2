// Formulas that calculate with arrays go on to do so in the cells that they are copied to.
import { isSingleCell, type Range, rangeHolds } from './address.ts';
import { emptied } from './blank-cell.ts';
import type { Cell } from './cell.ts';
import type { CellGrid } from './cells/cell-grid.ts';

/**
 * What makes the copy of a cell's formula an array formula. It fills its own cell alone until it is calculated. Nothing
 * for an area that was chosen, whose cells only go along together.
 */
export function copiedArray({ array }: Cell, row: number, column: number): Pick<Cell, 'array'> {
  if (!array || !(array.dynamic || isSingleCell(array.range))) return {};
  const range = { top: row, left: column, bottom: row, right: column };
  return { array: { dynamic: array.dynamic, range } };
}

/** Gives the cells of a copied area without what its dynamic arrays fill: their copies fill cells by themselves. */
export function withoutResults(cells: CellGrid, copied: Range): (cell: Cell) => Cell {
  const filled: Range[] = [];
  cells.forEachFilling(({ array, row, column }) => {
    if (array?.dynamic && rangeHolds(copied, row, column)) filled.push(array.range);
  });
  return cell =>
    cell.spilled && filled.some(range => rangeHolds(range, cell.row, cell.column)) ? emptied(cell) : cell;
}
