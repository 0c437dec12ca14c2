// The cells of a range with its rows in another order.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { pauseEvery } from '#xlsx/edit/data/steps.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cell-grid.ts';
import { cellAt } from '#xlsx/model/moved-cells.ts';
import { PackedRows } from '#xlsx/model/packed-rows.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Refuses guarded cells, and a part of an array formula. */
export function assertMovable(editor: WorkbookEditor, sheet: Sheet, range: Range): void {
  if (sheet.protection) {
    const cells: Cell[] = [];
    sheet.cells.forEachIn(range, cell => cells.push(cell));
    assertCellsEditable(sheet, cells, editor.openedRanges(sheet));
  }
  // This looks at the cell that holds the formula. Dynamic arrays pass, because `movedTo` can give
  // them a new place.
  sheet.cells.forEachFormula(({ array, row, column }) => {
    if (array && !array.dynamic && rangeHolds(range, row, column)) {
      throw new UserFacingError(tr("You can't change part of an array."));
    }
  });
}

/** The grid in which rows of the range take their cells from others; what stands beside the range stays. */
export function* rearranged(
  cells: CellGrid,
  range: Range,
  sources: ReadonlyMap<number, number>,
): Generator<number, CellGrid> {
  // Rows are packed in ascending order, and the cells that `copyRow` hands back are kept aside
  // until the grid exists.
  const packed = new PackedRows();
  const others: Cell[] = [];
  // These map a column to where it goes; 0 means that it isn't copied, which works because columns
  // start at 1.
  const within = (column: number) => (column >= range.left && column <= range.right ? column : 0);
  const before = (column: number) => (column < range.left ? column : 0);
  const behind = (column: number) => (column > range.right ? column : 0);
  for (let row = 1; row < cells.rowsEnd; row++) {
    // Sorting reports progress up to 0.6, so this part covers the rest: halfway through the rows
    // it is 0.8.
    if (row % pauseEvery === 0) yield 0.6 + (0.4 * row) / cells.rowsEnd;
    const from = sources.get(row) ?? row;
    const copy = (source: number, part: (column: number) => number) =>
      cells.copyRow(source, row, packed, part, cell => {
        // The callback checks the part again, so that a cell is kept just for the piece being
        // copied. Spilled cells of a moved row are dropped, since they belong to an array at its
        // old place.
        if (part(cell.column) > 0 && !(source !== row && cell.spilled)) others.push(movedTo(cell, row));
      });
    if (from === row) copy(row, column => column);
    else {
      // The pieces go from left to right: the row's own cells, those of the source row, and its
      // own again.
      copy(row, before);
      copy(from, within);
      copy(row, behind);
    }
  }
  const grid = CellGrid.packed(cells.tables, packed.finish());
  for (const cell of others) grid.set(cell);
  return grid;
}

function movedTo(cell: Cell, row: number): Cell {
  if (row === cell.row) return cell;
  const moved = cellAt(cell, row, cell.column);
  if (cell.formula === undefined) return moved;
  // Relative references follow the row: when row 5 goes to row 2, the shift is -3 and B5*2 becomes
  // B2*2.
  const formula = formulaTranslator(cell.formula)(row - cell.row, 0);
  const { array, ...plain } = moved;
  const range = { top: row, bottom: row, left: cell.column, right: cell.column };
  // An array starts again as its own single cell, as its old range is void after the move.
  // `uncached` is set because the shifted formula can have another result than the value it brings
  // along.
  return { ...plain, formula, uncached: true, ...(array && { array: { dynamic: true, range } }) };
}
