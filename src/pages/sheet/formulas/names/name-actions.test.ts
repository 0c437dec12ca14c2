/*
 * Checks the list of names and tables of a workbook: what is pasted of it into a sheet, and how a
 * renamed table is carried over into formulas. Both tests build a session in memory, define names
 * or a table there, and then compare cells, the selection and the list itself.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { listNames, pasteNames, renameTable, saveName } from './name-actions.ts';

test('the pasted list has the names that this sheet can use, in their order, and is selected', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const [one, two] = session.book.sheets;
  const name = (name: string, refersTo: string, sheet?: number) =>
    saveName(session, { name, refersTo, comment: '', ...(sheet !== undefined && { sheet }) });
  name('tax', '=0.19');
  name('Rate', '=1');
  // Rate exists twice, and on sheet One its own hides the one of the workbook. Area belongs to
  // sheet Two, so it must be missing from a list pasted into One.
  name('Rate', '=2', one!.id);
  name('Area', '=One!$A$1', two!.id);
  session.selectCell(3, 2);
  pasteNames(session);
  const cells = session.sheet.cells;
  // The definitions arrive as text: '=2' and not the number 2. Rate comes before tax although it
  // was defined later, and the empty third row shows that the list ends there.
  assert.deepEqual(
    [3, 4, 5].map(row => [cells.valueAt(row, 2), cells.valueAt(row, 3)]),
    [
      ['Rate', '=2'],
      ['tax', '=0.19'],
      [null, null],
    ],
  );
  assert.deepEqual(session.selection.ranges, [{ top: 3, left: 2, bottom: 4, right: 3 }]);
});

test('tables are listed with their cells, and formulas follow when one is renamed', () => {
  const session = openSession(sheetFile({ 'My Sheet': '<sheetData/>' }));
  const { editor } = session;
  setInput(editor, session.sheet, 1, 1, 'Price');
  setInput(editor, session.sheet, 2, 1, '5');
  setInput(editor, session.sheet, 3, 1, '7');
  runRecord(editor, { op: 'create_table', at: 'A1:A3', name: 'Stock' });
  setInput(editor, session.sheet, 1, 3, '=SUM(Stock)');
  const [stock] = listNames(session).tables;
  // The heading in A1 isn't part of what the table refers to. The quotes around the sheet come
  // from the space in its name, and 5 and 7 are numbers although they were entered as text.
  assert.deepEqual([stock!.name, stock!.refersTo, stock!.value], ['Stock', "='My Sheet'!$A$2:$A$3", '{5;7}']);
  renameTable(session, stock!.table, 'Goods');
  assert.equal(listNames(session).tables[0]!.name, 'Goods');
  assert.equal(session.sheet.cells.at(1, 3)?.formula, 'SUM(Goods)');
});
