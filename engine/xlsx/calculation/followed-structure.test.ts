/*
 * Checks that formulas follow the workbook when sheets, names and tables are added, renamed,
 * moved, copied or deleted. The edits run as records against one editor per test, and each step
 * builds on the state that the last one left. The first test looks for results that must change,
 * the second also for those that must not be touched.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('formulas read what they name once it is there, and no longer what is gone', () => {
  // At first Late, Rate and Stock don't exist, so three of the formulas wait for something that
  // only comes later.
  const cells = ['SUM(Late!A1:A2)', 'Rate*2', 'SUM(Stock[Price])', 'SUM(One:Two!A1)', 'A9+1']
    .map((formula, at) => `<row r="${at + 1}"><c r="C${at + 1}"><f>${formula}</f><v>0</v></c></row>`)
    .join('');
  const editor = new WorkbookEditor(
    parseXlsx(sheetFile({ One: `<sheetData>${cells}</sheetData>`, Two: '<sheetData/>' })),
  );
  const shown = () =>
    [1, 2, 3, 4, 5].map(row => editor.book.sheets.find(({ name }) => name === 'One')!.cells.valueAt(row, 3));
  // Each value gets a row of its own, so several values go down the column from the given cell.
  const put = (sheet: string, at: string, ...values: unknown[]) =>
    runRecord(editor, { op: 'set_cells', sheet, at, values: values.map(value => [value]) } as never);
  put('One', 'A9', 1);
  runRecord(editor, { op: 'add_sheet', name: 'Late' });
  put('Late', 'A1', 3, 4);
  runRecord(editor, { op: 'define_name', name: 'Rate', refersTo: '=Two!$B$1' });
  put('Two', 'B1', 5);
  put('Two', 'E1', 'Price', 6, 7);
  runRecord(editor, { op: 'create_table', sheet: 'Two', at: 'E1:E3', name: 'Stock' });
  put('Two', 'E2', 10);
  put('Two', 'A1', 100);
  // In order: 3+4, 5*2, 10+7 from the table, 100 from Two alone as A1 of One is empty, and 1+1.
  assert.deepEqual(shown(), [7, 10, 17, 100, 2]);
  // The sheet comes between the two.
  runRecord(editor, { op: 'move_sheet', sheet: 'Late', position: 1 });
  // One:Two means the sheets that stand between them, so moving Late there adds its 3 though no
  // cell changed.
  assert.equal(shown()[3], 103);
  put('Late', 'A1', 30);
  assert.deepEqual(shown(), [34, 10, 17, 130, 2]);
  runRecord(editor, { op: 'rename_sheet', sheet: 'Late', name: 'Early' });
  put('Early', 'A2', 0);
  assert.equal(shown()[0], 30);
  runRecord(editor, { op: 'delete_sheet', sheet: 'Early' });
  // The sum over One:Two just loses the 30 of the deleted sheet, while the formula that names the
  // sheet has nothing left to read.
  assert.deepEqual(shown(), ['#REF!', 10, 17, 100, 2]);
  editor.undo();
  put('Early', 'A2', 1);
  assert.deepEqual(shown(), [31, 10, 17, 130, 2]);
  // A sheet that gets the name for which a formula waits has content already.
  put('One', 'C5', '=Plan!A1');
  assert.equal(shown()[4], '#REF!');
  runRecord(editor, { op: 'copy_sheet', sheet: 'Early' });
  // No cell is entered after the renaming, so the new name alone has to bring C5 to read the 30
  // that was copied along.
  runRecord(editor, { op: 'rename_sheet', sheet: editor.book.sheets.at(-1)!.name, name: 'Plan' });
  assert.equal(shown()[4], 30);
});

test('names, sheets and tables that come leave the results of others alone', () => {
  // The stored -1 is a result none of these formulas would give here, so it shows which of them
  // were left alone.
  const cells = ['Rate*2', 'SUM(Stock)', 'SHEETS()', 'Both+1']
    .map((formula, at) => `<row r="${at + 1}"><c r="C${at + 1}"><f>${formula}</f><v>-1</v></c></row>`)
    .join('');
  const opened = parseXlsx(sheetFile({ One: `<sheetData>${cells}</sheetData>`, Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const run = (edit: object) => runRecord(editor, edit as never);
  /** Results that were calculated since are no longer -1. */
  const shown = (sheet = 0) => [1, 2, 3, 4].map(row => editor.book.sheets[sheet]!.cells.valueAt(row, 3));
  run({ op: 'add_sheet', name: 'Three' });
  assert.deepEqual(shown(), [-1, -1, 3, -1]);
  run({ op: 'define_name', name: 'Other', refersTo: '=1' });
  run({ op: 'copy_sheet', sheet: 'One' });
  assert.deepEqual(shown(), [-1, -1, 4, -1]);
  run({ op: 'define_name', name: 'Rate', refersTo: '=Late!$A$1' });
  run({ op: 'define_name', name: 'Both', refersTo: '=Rate+1' });
  // Both reaches the missing sheet only by way of Rate, and C4 has to follow through both names.
  assert.deepEqual(shown(), ['#REF!', -1, 4, '#REF!']);
  run({ op: 'add_sheet', name: 'Late' });
  assert.deepEqual(shown(), [0, -1, 5, 2]);
  run({ op: 'set_cells', sheet: 'Two', at: 'A1', values: [['Price'], [6]] });
  run({ op: 'create_table', sheet: 'Two', at: 'A1:A2', name: 'Stock' });
  assert.deepEqual(shown(), [0, 6, 5, 2]);
  editor.transact('Both', () => {
    run({ op: 'change_name', name: 'Rate', to: 'Rate', refersTo: '=7' });
    run({ op: 'set_cells', sheet: 'One', at: 'C2', values: [['=Rate*2']] });
  });
  // Rate is 7 now: C1 and the new C2 give 14, and C4 gives 7+1+1.
  assert.deepEqual(shown(), [14, 14, 5, 9]);
});
