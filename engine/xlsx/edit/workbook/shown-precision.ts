// Whether the workbook's numbers keep more digits than their cells show.
import { tr } from '#types/tr.ts';
import { shownNumber } from '#xlsx/calculation/shown-precision.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Switched on, it rounds every number that somebody entered; formulas are calculated with what is left. */
export function setPrecisionAsDisplayed(editor: WorkbookEditor, precisionAsDisplayed: boolean): void {
  editor.transact(tr('Precision as Displayed'), () => {
    if (precisionAsDisplayed) {
      for (const sheet of editor.book.sheets) {
        for (const cell of roundedCells(sheet)) editor.putCell(sheet, cell);
      }
    }
    const { calculation } = editor.book;
    editor.changeBook({ calculation: { ...calculation, precisionAsDisplayed } });
  });
}

function roundedCells({ cells }: Sheet): readonly Cell[] {
  const rounded: Cell[] = [];
  cells.forEachIn({ top: 1, left: 1, bottom: cells.rowsEnd, right: lastColumn }, cell => {
    const { value, style, formula } = cell;
    if (typeof value !== 'number' || formula !== undefined || style.numberFormat === 'General') return;
    const shown = shownNumber(value, style.numberFormat);
    if (shown !== value) rounded.push({ ...cell, value: shown });
  });
  return rounded;
}
