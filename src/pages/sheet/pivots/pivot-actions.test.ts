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
  const shown = (address: string) => editor.book.sheets.at(-1)!.cells.get(address)?.value ?? null;
  const arrange = () =>
    actions.editPivot(session, {
      op: 'arrange_pivot',
      rows: ['Who'],
      columns: [],
      filters: [],
      values: [{ field: 'Sum' }],
    });
  assert.equal(await actions.insertPivot(session, source, 'One!E3'), false);
  assert.deepEqual([shown('F12'), session.book.sheets[0].tables.length], ['kept', 1]);
  await assert.rejects(actions.insertPivot(session, 'A1:B3', 'One!A1', true), /sums up/);
  assert.equal(await actions.insertPivot(session, source, 'One!E3', true), true);
  await arrange();
  assert.deepEqual([shown('E4'), shown('F6'), shown('F12')], ['a', 11, null]);
  assert.equal(await actions.insertPivot(session, source), true);
  await arrange();
  assert.equal(session.sheet.cells.get('B6')?.value, 11, 'on a sheet of its own');
});
