// A What-If data table: a formula's results for all values at the edges of a range.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { blankCell, emptied } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** Values stand in the first row and column of the range; the calculation fills what lies between. Call it within a step. */
export function insertDataTable(
  editor: WorkbookEditor,
  ref: SheetRef,
  { top, left, bottom, right }: Range,
  rowInput: Position | undefined,
  columnInput: Position | undefined,
): void {
  assertUnprotected(editor.sheet(ref));
  const firstInput = rowInput ?? columnInput;
  if (!firstInput || bottom === top || right === left) {
    throw new UserFacingError(
      tr('Select the values with the formula beside them, and name the cell that takes the values.'),
    );
  }
  for (const input of [rowInput, columnInput]) if (input) assertInput(input, { top, left, bottom, right });
  const range = { top: top + 1, left: left + 1, bottom, right };
  const dataTable = {
    range,
    twoInputs: rowInput !== undefined && columnInput !== undefined,
    rowInput: rowInput !== undefined,
    firstInput: cellAddress(firstInput.row, firstInput.column),
    ...(rowInput && columnInput && { secondInput: cellAddress(columnInput.row, columnInput.column) }),
  };
  // The table is calculated when its formulas are.
  const edges: Cell[] = [];
  editor.sheet(ref).cells.forEachIn({ top, left, bottom, right }, cell => {
    if ((cell.row === top || cell.column === left) && cell.formula !== undefined) edges.push(cell);
  });
  for (const cell of edges) editor.putCell(ref, { ...cell, uncached: true });
  for (let row = range.top; row <= bottom; row++) {
    for (let column = range.left; column <= right; column++) {
      const sheet = editor.sheet(ref);
      const cell = emptied(sheet.cells.at(row, column) ?? blankCell(sheet, row, column));
      const isFirst = row === range.top && column === range.left;
      editor.putCell(ref, { ...cell, value: 0, ...(isFirst ? { dataTable } : { spilled: true as const }) });
    }
  }
}

/** Each value of the table goes into this one cell, so it can't be one of them. */
function assertInput({ row, column }: Position, area: Range): void {
  if (rangeHolds(area, row, column)) {
    throw new UserFacingError(
      tr('The input cell must be a single cell of this sheet, outside of the selected cells.'),
    );
  }
}
