// The cells of a sheet in another arrangement: rows or columns inserted, deleted or sorted.
import { cellAddress, lastColumn } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from './cell-grid.ts';
import { PackedRows } from './packed-rows.ts';

/** Rows of the new arrangement, in ascending order, with the row that each takes its cells from. */
export type RowMoves = Iterable<{ readonly from: number; readonly to: number }>;

/**
 * A grid with the named rows of another one and no others. `columnOf` gives the new place of a column, 0 for one that
 * goes; `change` gets each record that isn't plain at its new place, so that its formula can follow.
 */
export function movedCells(
  cells: CellGrid,
  rows: RowMoves,
  columnOf: (column: number) => number = column => column,
  change: (moved: Cell, before: Cell) => Cell = moved => moved,
): CellGrid {
  const packed = new PackedRows();
  const others: Cell[] = [];
  for (const { from, to } of rows) {
    cells.copyRow(from, to, packed, columnOf, cell => {
      const column = columnOf(cell.column);
      if (column > 0) others.push(change(cellAt(cell, to, column), cell));
    });
  }
  const moved = CellGrid.packed(cells.tables, packed.finish());
  for (const cell of others) moved.set(cell);
  return moved;
}

/** The record at another place. */
export function cellAt(cell: Cell, row: number, column: number): Cell {
  if (cell.row === row && cell.column === column) return cell;
  return { ...cell, address: cellAddress(row, column), row, column };
}

/**
 * The new place of a column when `count` columns are inserted before `at`, or deleted from there on; 0 for one that is
 * deleted or pushed off the sheet.
 */
export function shiftedColumn(column: number, at: number, count: number): number {
  if (column < at) return column;
  if (count < 0 && column < at - count) return 0;
  return column + count > lastColumn ? 0 : column + count;
}
