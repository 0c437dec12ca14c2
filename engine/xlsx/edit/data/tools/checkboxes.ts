// Cells with a checkbox: a format that shows TRUE and FALSE as a box.
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { type SheetRef, sheetRowFiltered } from '#xlsx/model/sheet.ts';

/** Empty cells are unchecked; the others keep what they hold. */
export function insertCheckboxes(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): void {
  editor.transact(tr('Insert Checkbox'), () => {
    for (const range of ranges) {
      const { top, left, bottom, right } = usedRows(editor.sheet(ref), range);
      for (let row = top; row <= bottom; row++) {
        for (let column = left; column <= right; column++) {
          if (isBlank(editor.sheet(ref).cells.at(row, column))) setInput(editor, ref, row, column, 'FALSE');
        }
      }
      formatRange(editor, ref, range, { checkbox: true });
    }
  });
}

/** Checks what is unchecked and the other way round, but for rows that a filter leaves out; whether there was any. */
export function toggleCheckboxes(editor: WorkbookEditor, ref: SheetRef, ranges: readonly Range[]): boolean {
  const sheet = editor.sheet(ref);
  const boxes = new Map<string, Cell>();
  for (const range of ranges) {
    sheet.cells.forEachIn(range, cell => {
      if (cell.style.checkbox && !sheetRowFiltered(sheet, cell.row)) boxes.set(cell.address, cell);
    });
  }
  if (boxes.size === 0) return false;
  editor.transact(tr('Toggle Checkbox'), () => {
    for (const { row, column, value, formula, spilled } of boxes.values()) {
      // A formula alone says whether its box is checked.
      if (formula !== undefined || spilled) continue;
      setInput(editor, ref, row, column, value === true ? 'FALSE' : 'TRUE');
    }
  });
  return true;
}
