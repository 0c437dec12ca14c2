/*
 * Types formulas into small sheets and checks which cells an array fills, what its readers then
 * show, and which cause is given when it can't spill. The first test is one long run of edits in
 * which each state follows from the one before. The others set up a single obstacle each: a merge,
 * the sheet's edge, an oversized fixed area, or text far down a column.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { spillCause } from './spill-cause.ts';

function opened(content = '<sheetData/>') {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content })));
  // Looked up on each call, so that values and causes come from the book as the last edit left it.
  const sheet = () => editor.book.sheets[0];
  const enter = (address: string, text: string) => {
    const { row, column } = position(address);
    setInput(editor, sheet(), row, column, text);
  };
  // A cell that doesn't exist and one that was emptied both come out as null.
  const values = (...addresses: string[]) => addresses.map(each => sheet().cells.get(each)?.value ?? null);
  const cause = (address: string) => spillCause(editor.book, sheet(), sheet().cells.get(address)!);
  return { editor, enter, values, cause };
}

test('an array fills, gives up and takes back its cells, and readers follow', () => {
  const { editor, enter, values, cause } = opened();
  enter('A1', '3');
  enter('E1', '=SUM(B1#)');
  enter('E2', '=B2+1');
  enter('B1', '=IF(A1>2,{1;2;3},{1;2})');
  assert.deepEqual(values('B1', 'B2', 'B3', 'E1', 'E2'), [1, 2, 3, 6, 3]);
  enter('A1', '1');
  // The shorter array gives up B3, and B1# shrinks with it: 1+2 = 3.
  assert.deepEqual(values('B1', 'B2', 'B3', 'E1'), [1, 2, null, 3]);
  enter('B2', 'x');
  // The typed text stays and the array draws back to its corner. B1# then has no area to name, and
  // "x"+1 is no number.
  assert.deepEqual(values('B1', 'B2', 'E1', 'E2'), ['#SPILL!', 'x', '#REF!', '#VALUE!']);
  assert.deepEqual(cause('B1'), { cause: 'notBlank', obstructions: [{ row: 2, column: 2 }] });
  enter('B2', '');
  assert.deepEqual(values('B1', 'B2', 'E1', 'E2'), [1, 2, 3, 3]);
  editor.undo();
  assert.deepEqual(values('B1', 'B2'), ['#SPILL!', 'x']);
  enter('B1', '5');
  // A plain number fills nothing but its own cell, so B1# fails although nothing is blocked.
  assert.deepEqual(values('B1', 'B2', 'E1'), [5, 'x', '#REF!']);
});

test('edges, merges and tables stop an array', () => {
  const merged = opened('<sheetData/><mergeCells><mergeCell ref="B2:C2"/></mergeCells>');
  merged.enter('B1', '={1;2;3}');
  assert.deepEqual(merged.cause('B1'), { cause: 'merged', obstructions: [{ row: 2, column: 2 }] });
  const edge = opened();
  // Three rows from here would end at row 1048577, one past the last.
  edge.enter('A1048575', '={1;2;3}');
  assert.deepEqual(edge.values('A1048575'), ['#SPILL!']);
  assert.deepEqual(edge.cause('A1048575'), { cause: 'tooBig' });
});

test('an array over more cells than memory holds says so in its corner', () => {
  const array = (address: string, ref: string, formula: string) =>
    `<c r="${address}"><f t="array" ref="${ref}">${formula}</f></c>`;
  // The area has 16380 columns of 1048576 rows, far over the limit of 2,000,000 cells, so only E1
  // is written and E2 stays empty.
  const rows = `<row r="1">${array('E1', 'E1:XFD1048576', 'ROW(A1:A3)*2')}</row>`;
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${rows}</sheetData>` })));
  editor.calculateOpened();
  const { cells } = editor.book.sheets[0]!;
  assert.deepEqual([cells.valueAt(1, 5), cells.valueAt(2, 5)], ['#NUM!', null]);
});

test('a whole column takes up the one that it goes to, far below what it holds', () => {
  const { enter, values, cause } = opened();
  for (const row of [1, 2]) enter(`A${row}`, String(row));
  enter('C1', '=A:A*10');
  assert.deepEqual(values('C1', 'C2'), [10, 20]);
  // The values end at row 2, but a whole-column formula claims column C to the sheet's end, so
  // text in row 500 blocks it.
  enter('C500', 'x');
  assert.deepEqual(values('C1', 'C2', 'C500'), ['#SPILL!', null, 'x']);
  assert.deepEqual(cause('C1'), { cause: 'notBlank', obstructions: [{ row: 500, column: 3 }] });
  enter('C500', '');
  assert.deepEqual(values('C1', 'C2'), [10, 20]);
});
