/*
 * Checks that calculated values follow changes made through the editor: merges, arrays, data
 * tables, protection, and inserted or deleted lines. Each test opens its own workbook with two
 * empty sheets, edits it and compares cell values, without asking for a calculation itself.
 * setInput takes sheet, row and column as numbers, so 1, 2, 4 is D2 of the first sheet, while
 * runRecord takes addresses as text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { spillCause } from '#xlsx/calculation/arrays/spill-cause.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { protectSheet, unprotectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const opened = () => new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));

test('merged cells stand in the way of an array as soon as they are merged, and no longer', () => {
  const editor = opened();
  const shown = () => ['D1', 'D2', 'D3'].map(at => editor.book.sheets[0].cells.get(at)?.value ?? null);
  setInput(editor, 1, 1, 4, '=SEQUENCE(3)*2');
  runRecord(editor, { op: 'merge_cells', at: 'D2:E2', how: 'plain' });
  // The merge covers D2, which the second of three results needs, so D1 shows the error and none
  // of the others is written, not even in the free D3.
  assert.deepEqual(shown(), ['#SPILL!', null, null]);
  runRecord(editor, { op: 'merge_cells', at: 'D2:E2', how: 'unmerge' });
  assert.deepEqual(shown(), [2, 4, 6]);
});

test('the values of a whole column have room from the first row on alone, and don’t grow down the sheet', () => {
  const editor = opened();
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[1], [2]] });
  setInput(editor, 1, 1, 3, '=A:A*2');
  // The same formula as in C1, but a whole column of results that starts in row 2 would run past
  // the last row.
  setInput(editor, 1, 2, 4, '=A:A*2');
  setInput(editor, 1, 2, 5, '=SMALL(A1:A2,ROW(1:1))');
  // C1 and C2 turn into 10 and 4, C3 gets no cell as column A ends at row 2, and E2 goes from 1 to
  // 2, the smaller of 5 and 2.
  setInput(editor, 1, 1, 1, '5');
  const { cells } = editor.book.sheets[0];
  assert.deepEqual(
    ['C1', 'C2', 'C3', 'D2', 'E2'].map(at => cells.get(at)?.value),
    [10, 4, undefined, '#SPILL!', 2],
  );
  assert.equal(spillCause(editor.book, editor.book.sheets[0], cells.get('D2')!)?.cause, 'tooBig');
});

test('an array beside a new data table keeps its results in the file', () => {
  const editor = opened();
  runRecord(editor, { op: 'enter_array', at: 'A1:B1', text: '=D1:E1*2' });
  runRecord(editor, { op: 'create_data_table', at: 'A1:B2', columnInput: 'D5' });
  // D1 and E1 are empty, so the array gives 0; reading the saved file back tells a stored 0 from a
  // lost result.
  assert.equal(parseXlsx(saveWorkbook(editor.book, editor.saved)).sheets[0].cells.valueAt(1, 1), 0);
});

test('a formula that its protected sheet hides can’t be read by another, from the moment it is protected', async () => {
  const editor = opened();
  const text = () => editor.book.sheets[1].cells.get('A1')?.value;
  setInput(editor, 1, 1, 1, '=1+2');
  setInput(editor, 2, 1, 1, '=FORMULATEXT(One!A1)');
  setInput(editor, 2, 1, 2, '=ISFORMULA(One!A1)');
  // The hidden mark has no effect by itself: the text stays readable until the sheet is protected
  // too.
  runRecord(editor, { op: 'format_cells', at: 'A1', protection: { hidden: true } });
  assert.equal(text(), '=1+2');
  await protectSheet(editor, 1, { allow: [] });
  assert.equal(text(), '#N/A');
  assert.equal(editor.book.sheets[1].cells.get('B1')?.value, true);
  await unprotectSheet(editor, 1);
  assert.equal(text(), '=1+2');
});

test('a formula that was entered in the same step in which lines came follows what it reads', () => {
  const editor = opened();
  setInput(editor, 1, 1, 1, '1');
  editor.transact('Both', () => {
    setInput(editor, 1, 2, 1, '=A1*2');
    // The new first column moves the input to B1 and the formula to B2, so the next entry goes to
    // column 2 and must give 5*2.
    insertLines(editor, 1, 'column', 1, 1);
    setInput(editor, 1, 1, 2, '5');
  });
  const shown = () => editor.book.sheets[0].cells.get('B2')?.value;
  assert.equal(shown(), 10);
  setInput(editor, 1, 1, 2, '7');
  assert.equal(shown(), 14);
});

test('sums of some rows each follow when the first ones of several are deleted', () => {
  const editor = opened();
  setInput(editor, 1, 8, 1, '5');
  // B1, B2 and B3 read A6:A9, A7:A10 and A8:A11, so the 5 in A8 counts in all three.
  for (const row of [1, 2, 3]) setInput(editor, 1, row, 2, `=SUM(A${row + 5}:A${row + 8})`);
  const shown = () => [1, 2, 3].map(row => editor.sheet(1).cells.at(row, 2)?.value);
  assert.deepEqual(shown(), [5, 5, 5]);
  // This cuts three, two and one rows off the starts of the ranges; what is left of each is empty.
  runRecord(editor, { op: 'delete_lines', at: 'A5:A8', axis: 'row' });
  assert.deepEqual(shown(), [0, 0, 0]);
});
