// A list of edits on the file of a workbook, where no window shows it.
import { runEdits } from '#core/checks/edit-list.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { wholeFile } from '#core/zip/distant-data.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { assertExact, runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbookAsync } from '#xlsx/save/save-workbook.ts';

export interface EditedWorkbook {
  /** The new file. */
  readonly bytes: Uint8Array;
  readonly book: Workbook;
}

/** Models write numbers, dates and formulas so, wherever they are asked: "=SUM(1,2)" isn't the sum of 1.2. */
const writing = 'en-US';

/**
 * All edits are one step: formulas are calculated when the last is done. `by` signs the save. Fails with the first edit
 * that can't be done; then there is no new file.
 */
export async function editWorkbook(
  file: Uint8Array,
  edits: readonly SheetEditRecord[],
  by: string,
  at = new Date(),
): Promise<EditedWorkbook> {
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened, { locale: writing, history: { steps: 1, cells: 0 } });
  const run = (edit: SheetEditRecord) => {
    assertExact(edit);
    runRecord(editor, edit);
  };
  editor.transact('agent edit', () => runEdits('operations', edits, run));
  const { mode, recalculateBeforeSave } = editor.book.calculation;
  if (mode === 'manual' && recalculateBeforeSave) editor.calculate();
  const { book } = editor;
  const stamped = (changed: OfficePackage) => new DocumentStamps().stamped(changed, by, at);
  return { bytes: wholeFile(await saveWorkbookAsync(book, opened, stamped)), book };
}
