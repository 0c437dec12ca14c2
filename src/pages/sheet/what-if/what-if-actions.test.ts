import assert from 'node:assert/strict';
import { test } from 'node:test';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';

test('goals, data tables and scenarios take cells by their names, and none of other sheets', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const { editor } = session;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[2], ['=A1*3'], [null], [null, '=A2'], [5]] });
  runRecord(editor, { op: 'define_name', name: 'Rate', refersTo: '=One!$A$1' });
  runRecord(editor, { op: 'define_name', name: 'Total', refersTo: '=One!$A$2' });
  runRecord(editor, { op: 'define_name', name: 'Elsewhere', refersTo: '=Two!$A$1' });
  const { at, input } = actions.seekGoal(session, 'Total', 12, 'Rate');
  assert.deepEqual([at, Math.round(input)], ['A1', 4]);
  assert.throws(() => actions.seekGoal(session, 'Total', 12, 'Elsewhere'), /of this sheet/);
  assert.throws(() => actions.seekGoal(session, 'Total', 12, 'Two!A1'), /of this sheet/);
  runRecord(editor, { op: 'create_data_table', at: 'A4:B5', columnInput: 'rate' });
  assert.equal(session.sheet.cells.get('B5')?.value, 15);
  runRecord(editor, { op: 'save_scenario', name: 'Best', cells: 'Rate', values: ['7'] });
  assert.equal(actions.scenarios(session).scenarios[0]?.cells, 'A1');
});
