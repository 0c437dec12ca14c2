/*
 * Keeps views of a workbook, changes what they hold and checks that showing them brings it back.
 * The first test calls the view functions directly and goes through a saved file, the second runs
 * the same edits as records on one editor. The last test checks on its own how references to whole
 * lines are read. In the first two a view has to be added before the sheet is changed, since the
 * later state must differ from the kept one for the check to mean anything.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { addCustomView, customViews, deleteCustomView, showCustomView } from './custom-views.ts';
import { hiddenLines, referencedLines } from './view-lines.ts';

test('a custom view brings hidden lines, selection and print settings back, and leaves nothing when deleted', () => {
  // The comma and space in the sheet's name put the quoting of references to the test.
  const opened = parseXlsx(sheetFile({ 'A, B': '<sheetData/>', Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  setLinesHidden(editor, 1, 'row', [{ from: 3, to: 4 }], true);
  updatePageSetup(editor, 1, { landscape: true, printArea: [parseRange('A1:C9')] });
  const selected = { activeCell: { row: 2, column: 2 }, selection: [parseRange('B2:C3')] };
  const frozen = { columns: 0, rows: 1, top: 1, left: 1 };
  editor.changeView(1, { ...selected, frozen, zoom: 80 });
  addCustomView(editor, 'Wide');
  // From here on each kept setting is turned into something else, and a column is hidden that the
  // view must show again.
  setLinesHidden(editor, 1, 'row', [{ from: 3, to: 4 }], false);
  setLinesHidden(editor, 1, 'column', [{ from: 2, to: 2 }], true);
  updatePageSetup(editor, 1, { landscape: false, printArea: [] });
  editor.changeView(1, { activeCell: { row: 9, column: 9 }, frozen: undefined, zoom: 100 });
  // Saved and read anew, so the view has to come from the file and not from the first editor's
  // memory.
  const book = parseXlsx(saveWorkbook(editor.book, opened));
  const again = new WorkbookEditor(book);
  const [view] = customViews(book);
  showCustomView(again, view!.id);
  const sheet = again.sheet(1);
  assert.deepEqual(
    [hiddenLines(again.book, sheet, 'row'), hiddenLines(again.book, sheet, 'column')],
    [[{ from: 3, to: 4 }], []],
  );
  // Relies on the order in which selected was written: active cell first, then selection.
  assert.deepEqual([sheet.view.activeCell, sheet.view.selection], Object.values(selected));
  assert.deepEqual([sheet.view.frozen?.rows, sheet.view.zoom], [1, 80]);
  const setup = readPageSetup(again.book, sheet);
  assert.deepEqual([setup.landscape, setup.printArea], [true, [parseRange('A1:C9')]]);
  deleteCustomView(again, view!.id);
  assert.equal(customViews(again.book).length, 0);
  // Deleting the view must also remove the defined names that begin with Z_, or they would stay in
  // the file without it.
  assert.ok(!again.book.names.some(({ name }) => name.startsWith('Z_')));
});

test('a custom view brings its filter back, where its list is now, and rows that were hidden by hand', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const run = (...records: readonly SheetEditRecord[]) => {
    for (const each of records) runRecord(editor, each);
  };
  const hidden = () => editor.sheet(1).hiddenRows.runs();
  // The view keeps rows 2 and 4 hidden by the filter and row 9 by hand. Afterwards the filter
  // shows the pears, row 9 is visible and a new row 1 pushes everything down by one. Showing the
  // view must therefore hide 3, 5 and 10.
  run(
    { op: 'set_cells', at: 'A1', values: [['Name'], ['pear'], ['apple'], ['pear']] },
    { op: 'filter_rows', at: 'A1:A4', column: 'A', texts: ['apple'] },
    { op: 'hide_lines', at: 'A9', axis: 'row', hidden: true },
    { op: 'add_custom_view', name: 'Apples' },
    { op: 'filter_rows', at: 'A1:A4', column: 'A', texts: ['pear'] },
    { op: 'hide_lines', at: 'A9', axis: 'row', hidden: false },
    { op: 'insert_lines', at: 'A1', axis: 'row' },
    { op: 'show_custom_view', name: 'Apples' },
  );
  const lines = hidden().map(({ from, to }) => [from, to]);
  assert.deepEqual(lines, [
    [3, 3],
    [5, 5],
    [10, 10],
  ]);
});

test('whole lines are read from references, and all else is passed over', () => {
  // The comma inside the quoted name must not split the list. $7:$3 is put in order as 3 to 7, the
  // single cell and the broken reference are passed over, and the sheet names don't appear in the
  // result.
  assert.deepEqual(referencedLines("='A, B'!$7:$3,Two!$9:$9,Two!$A$1,#REF!", 'row'), [
    { from: 3, to: 7 },
    { from: 9, to: 9 },
  ]);
  // Columns come back as numbers, B to C as 2 to 3.
  assert.deepEqual(referencedLines('Two!$B:$C', 'column'), [{ from: 2, to: 3 }]);
});
