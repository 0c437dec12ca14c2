/*
 * Runs PivotTable actions on a session built in memory and checks the cells, tables and active
 * cell they leave behind. `runRecord` prepares the sheet directly, then the actions are called
 * with the session as their first argument. Within a test the steps build on each other, so their
 * order cannot be changed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';

test('a new PivotTable takes a table by its usual name, and covers nothing unasked', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const { editor } = session;
  const values = [
    ['Who', 'Sum'],
    ['a', 5],
    ['b', 6],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'create_table', at: 'A1:B3' });
  runRecord(editor, { op: 'set_cells', at: 'F12', values: [['kept']] });
  const source = session.sheet.tables[0]!.name;
  // Looks the sheet up on each call, as every edit may leave another one in the book.
  const shown = (address: string) => editor.book.sheets.at(-1)!.cells.get(address)?.value ?? null;
  const arrange = () =>
    actions.editPivot(session, {
      op: 'arrange_pivot',
      rows: ['Who'],
      columns: [],
      filters: [],
      values: [{ field: 'Sum' }],
    });
  // The report would reach over F12, so it is refused, and both the cell and the source table
  // stay.
  assert.equal(await actions.insertPivot(session, source, 'One!E3'), false);
  assert.deepEqual([shown('F12'), session.book.sheets[0].tables.length], ['kept', 1]);
  await assert.rejects(actions.insertPivot(session, 'A1:B3', 'One!A1', true), /sums up/);
  assert.equal(await actions.insertPivot(session, source, 'One!E3', true), true);
  await arrange();
  // Header in row 3, a and b below, so the total 5 + 6 stands in F6.
  assert.deepEqual([shown('E4'), shown('F6'), shown('F12')], ['a', 11, null]);
  assert.equal(await actions.insertPivot(session, source), true);
  await arrange();
  assert.equal(session.sheet.cells.get('B6')?.value, 11, 'on a sheet of its own');
});

test('the active cell stays in a report that gets shorter, with its item where that is closed', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const values = [
    ['Place', 'Who', 'Sum'],
    ['East', 'a', 5],
    ['East', 'b', 6],
    ['West', 'a', 7],
  ];
  const fields = { rows: ['Place', 'Who'], columns: [], filters: [], values: [{ field: 'Sum' }] };
  runRecord(session.editor, { op: 'set_cells', at: 'A1', values });
  runRecord(session.editor, { op: 'create_pivot', at: 'E3', source: 'A1:C4', fields });
  const active = () => {
    const { row, column } = session.selection.active;
    return [session.sheet.cells.valueAt(row, column), column];
  };
  // Rows 4 to 9 show East, a, b, West, a and the total, so row 8 is the item below West.
  session.selectCell(8, 5);
  assert.deepEqual(active(), ['a', 5]);
  await actions.editPivot(session, { op: 'expand_pivot', field: 'Place', open: false });
  assert.deepEqual(active(), ['West', 5]);
  // With both places closed the total is in row 6; without West it moves up to row 5 as 5 + 6.
  session.selectCell(6, 6);
  await actions.editPivot(session, { op: 'filter_pivot', field: 'Place', items: ['East'] });
  assert.deepEqual(active(), [11, 6], 'the total');
});
