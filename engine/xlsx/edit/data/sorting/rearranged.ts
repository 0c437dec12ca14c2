// The cells of a range with its rows in another order.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaInRow, formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { cellAddress, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isPlainFormula } from '#xlsx/model/cell.ts';
import { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import { PackedRows } from '#xlsx/model/cells/packed-rows.ts';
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

/** The grid in which rows of the range take their cells from others, if `sourceOf` names one; what stands beside it stays. */
export function* rearranged(
  cells: CellGrid,
  range: Range,
  sourceOf: (row: number) => number | undefined,
): Paced<CellGrid> {
  const packed = new PackedRows();
  const others: Cell[] = [];
  const within = (column: number) => (column >= range.left && column <= range.right ? column : 0);
  const before = (column: number) => (column < range.left ? column : 0);
  const behind = (column: number) => (column > range.right ? column : 0);
  const { left = 1, right = 0 } = cells.bounds() ?? {};
  for (let row = 1; row < cells.rowsEnd; row++) {
    if (row % pauseEvery === 0) yield row / cells.rowsEnd;
    const from = sourceOf(row) ?? row;
    const copy = (source: number, part: (column: number) => number) =>
      cells.copyRow(source, row, packed, part, cell => {
        if (part(cell.column) > 0 && !(source !== row && cell.spilled)) others.push(movedTo(cell, row));
      });
    if (from === row) copy(row, column => column);
    else {
      if (left < range.left) copy(row, before);
      copy(from, within);
      if (right > range.right) copy(row, behind);
    }
  }
  const grid = CellGrid.packed(cells.tables, packed.finish());
  for (const cell of others) grid.set(cell);
  return grid;
}

function movedTo(cell: Cell, row: number): Cell {
  if (row === cell.row) return cell;
  const { column } = cell;
  if (cell.formula === undefined) return cellAt(cell, row, column);
  const formula = formulaInRow(cell.formula, row - cell.row);
  const address = cellAddress(row, column);
  if (isPlainFormula(cell)) {
    const { value, valueType, style, styleIndex } = cell;
    return { address, row, column, value, valueType, style, styleIndex, formula, uncached: true };
  }
  const moved: Cell = { ...cell, address, row, formula, uncached: true };
  if (!cell.array) return moved;
  return {
    ...moved,
    array: { dynamic: true, range: { top: row, bottom: row, left: column, right: column } },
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
