/*
 * Puts cells, names and scenarios in as edit records, then asks the worker's actions for a goal, a
 * list or a summary and checks what they return or leave in the cells. The first test goes from
 * names to addresses, the second from typed and stored values to those of a summary.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';

test('goals, data tables and scenarios take cells by their names, and none of other sheets', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const { editor } = session;
  // A1 holds 2 and A2 is A1*3. B4 heads the data table with =A2, and the 5 in A5 is the value that
  // the table tries.
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[2], ['=A1*3'], [null], [null, '=A2'], [5]] });
  runRecord(editor, { op: 'define_name', name: 'Rate', refersTo: '=One!$A$1' });
  runRecord(editor, { op: 'define_name', name: 'Total', refersTo: '=One!$A$2' });
  runRecord(editor, { op: 'define_name', name: 'Elsewhere', refersTo: '=Two!$A$1' });
  // 12 / 3 is 4; the input is rounded because a search may stop close to it.
  const { at, input } = actions.seekGoal(session, 'Total', 12, 'Rate');
  assert.deepEqual([at, Math.round(input)], ['A1', 4]);
  assert.throws(() => actions.seekGoal(session, 'Total', 12, 'Elsewhere'), /of this sheet/);
  assert.throws(() => actions.seekGoal(session, 'Total', 12, 'Two!A1'), /of this sheet/);
  // A5 stands in for A1, so B5 becomes 5 * 3 = 15.
  runRecord(editor, { op: 'create_data_table', at: 'A4:B5', columnInput: 'rate' });
  assert.equal(session.sheet.cells.get('B5')?.value, 15);
  runRecord(editor, { op: 'save_scenario', name: 'Best', cells: 'Rate', values: ['7'] });
  assert.equal(actions.scenarios(session).scenarios[0]?.cells, 'A1');
});

test('a summary shows what cells show, also where decimals have a comma', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }), { locale: 'de-DE' });
  const { editor } = session;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[0.025], ['=A1*2'], ["'007"]] });
  runRecord(editor, { op: 'format_cells', at: 'A1', numberFormat: '0.0%' });
  runRecord(editor, { op: 'save_scenario', name: 'Best', cells: 'A1', values: ['1,5%'] });
  actions.summarizeScenarios(session, 'A2:A3');
  const { cells } = session.sheet;
  // Column C has the values of now and D those of the scenario: 1,5% is 0.015, and twice that is
  // 0.03.
  assert.deepEqual(
    ['C5', 'D5', 'C7', 'D7', 'C8'].map(at => cells.get(at)?.value),
    [0.025, 0.015, 0.05, 0.03, '007'],
  );
  assert.equal(cells.get('D5')?.style.numberFormat, '0.0%');
});
