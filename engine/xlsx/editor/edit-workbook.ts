// A list of edits on the file of a workbook, where no window shows it.
import { runEdits } from '#core/checks/edit-list.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { wholeFile } from '#core/zip/distant-data.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { enterLinked } from '#xlsx/edit/links/update-links.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { assertExact, runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { linkedBookNamed } from '#xlsx/entry/typed-formula.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbookAsync } from '#xlsx/save/save-workbook.ts';
import { calculatedWorkbook } from './calculated-workbook.ts';
import { fitLines } from './fit-lines.ts';
import { addressOf, type NamedWorkbook } from './named-workbooks.ts';

export interface EditedWorkbook {
  /** The new file. */
  readonly bytes: Uint8Array;
  readonly book: Workbook;
  /** The workbook before the edits. */
  readonly before: Workbook;
  /** A line for each edit that changed nothing. */
  readonly idle: readonly string[];
}

/** Models write numbers, dates and formulas so, wherever they are asked: "=SUM(1,2)" isn't the sum of 1.2. */
const writing = 'en-US';

/**
 * Makes all edits, or none: fails with the first one that can't be done. `by` signs the save. `named` are other workbooks
 * that the edits' formulas may read.
 */
export async function editWorkbook(
  file: Uint8Array,
  edits: readonly SheetEditRecord[],
  by: string,
  measurer: TextMeasurer,
  named: readonly NamedWorkbook[] = [],
): Promise<EditedWorkbook> {
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened, { locale: writing, author: by, history: { steps: 1, cells: 0 } });
  editor.calculateOpened();
  const before = editor.book;
  const links = named.flatMap(each => {
    const address = addressOf(each);
    // The workbook may mean a file of that name elsewhere.
    const { target = address } = linkedBookNamed(opened, each) ?? {};
    return target === address ? [{ address, source: calculatedWorkbook(each.bytes) }] : [];
  });
  // Each is a step of its own: the next one may sort or sum up what its formulas give.
  const run = (edit: SheetEditRecord) => {
    assertExact(edit);
    editor.transact(edit.op, () => enterLinked(editor, links, () => runRecord(editor, edit)));
  };
  const idle = runEdits('operations', edits, run, () => [
    editor.changeCount,
    editor.book.package.edition,
    ...editor.book.sheets.map(({ view }) => view),
  ]);
  editor.transact('fit lines', () => fitLines(editor, before, measurer));
  // A new sheet is in front for the edits behind it; whoever opens the file finds the one that was.
  const front = tabsInOrder(editor.book).find(({ id }) => id === opened.activeSheet);
  if (front?.state === 'visible') editor.showSheet(front.id);
  const { mode, recalculateBeforeSave } = editor.book.calculation;
  if (mode === 'manual' && recalculateBeforeSave) editor.calculate();
  const { book } = editor;
  const stamped = (changed: OfficePackage) => new DocumentStamps().stamped(changed, by, new Date());
  return { bytes: wholeFile(await saveWorkbookAsync(book, opened, stamped)), book, before, idle };
}
