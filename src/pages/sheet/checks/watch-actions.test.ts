import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { protectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { watchActions, watchRows } from './watch-actions.ts';

test('a watched cell shows its formula unless the protected sheet hides it', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  setInput(session.editor, 1, 1, 1, '=1+2');
  watchActions.watchCells(session);
  runRecord(session.editor, { op: 'format_cells', at: 'A1', protection: { hidden: true } });
  const row = () => watchRows(session).map(({ value, formula }) => [value, formula]);
  assert.deepEqual(row(), [['3', '=1+2']]);
  await protectSheet(session.editor, 1, { allow: [] });
  assert.deepEqual(row(), [['3', '']]);
});
