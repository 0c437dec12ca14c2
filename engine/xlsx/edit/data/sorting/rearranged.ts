// The cells of a range with its rows in another order.
import type { Paced } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaInRow, formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { cellAddress, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isPlainFormula } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';

/** Refuses guarded cells, and a part of an array formula. */
export function assertMovable(editor: WorkbookEditor, sheet: Sheet, range: Range): void {
  if (sheet.protection) {
    const cells: Cell[] = [];
    sheet.cells.forEachIn(range, cell => cells.push(cell));
    assertCellsEditable(sheet, cells, editor.openedRanges(sheet));
  }
  sheet.cells.forEachFilling(({ array, row, column }) => {
    if (array && !array.dynamic && rangeHolds(range, row, column)) {
      throw new UserFacingError(tr("You can't change part of an array."));
    }
  });
}

/** The grid in which rows of the range take their cells from others; what stands beside it stays. */
export const rearranged = (cells: CellGrid, range: Range, source: (row: number) => number): Paced<CellGrid> =>
  cells.withRearrangedRows({ columns: range, source, follow: movedTo });

function movedTo(cell: Cell, row: number, result: number): Cell | undefined {
  const { column, formula } = cell;
  const value = Number.isNaN(result) ? cell.value : result;
  if (row === cell.row) return value === cell.value ? cell : { ...cell, value };
  if (cell.spilled) return undefined;
  const address = cellAddress(row, column);
  if (formula === undefined) return { ...cell, address, row, value };
  const moved = formulaInRow(formula, row - cell.row);
  if (isPlainFormula(cell) && !cell.uncached) {
    // What it gave is mostly right here too: then its calculation needn't write it.
    const { valueType, style, styleIndex } = cell;
    return { address, row, column, value, valueType, style, styleIndex, formula: moved };
  }
  const own = { top: row, bottom: row, left: column, right: column };
  return {
    ...cell,
    address,
    row,
    value,
    formula: moved,
    uncached: true,
    ...(cell.array && { array: { dynamic: true, range: own } }),
  };
}

/** The columns of the range take their cells from others. Call it within a step. */
export function rearrangeColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  newColumn: (column: number) => number | undefined,
): void {
  const cells: Cell[] = [];
  editor.sheet(ref).cells.forEachIn(range, cell => cells.push(cell));
  const moving = cells.filter(({ column }) => (newColumn(column) ?? column) !== column);
  for (const { row, column } of moving) editor.removeCell(ref, row, column);
  for (const cell of moving) {
    if (cell.spilled) continue;
    const column = newColumn(cell.column)!;
    const { array, ...moved } = cellAt(cell, cell.row, column);
    if (cell.formula === undefined) editor.putCell(ref, moved);
    else {
      const own = { top: cell.row, bottom: cell.row, left: column, right: column };
      const formula = formulaTranslator(cell.formula)(0, column - cell.column);
      editor.putCell(ref, {
        ...moved,
        formula,
        uncached: true,
        ...(array && { array: { dynamic: true, range: own } }),
      });
    }
  }
}
