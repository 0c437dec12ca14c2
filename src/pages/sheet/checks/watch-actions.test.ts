/*
 * Checks the watch list on real sessions opened from small workbooks built in memory. Each test
 * adds cells through `watchActions` and then reads them with `watchRows`, which works out name,
 * value and formula anew at each call. Edits made after watching must therefore show up without
 * watching again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { protectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { defineName } from '#xlsx/edit/workbook/names.ts';
import { watchActions, watchRows } from './watch-actions.ts';

test('a watched cell shows its formula unless the protected sheet hides it', async () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  setInput(session.editor, 1, 1, 1, '=1+2');
  watchActions.watchCells(session);
  runRecord(session.editor, { op: 'format_cells', at: 'A1', protection: { hidden: true } });
  const row = () => watchRows(session).map(({ value, formula }) => [value, formula]);
  assert.deepEqual(row(), [['3', '=1+2']]);
  // The hidden format alone left the formula visible above; only together with protection does it
  // become an empty string, while the value stays.
  await protectSheet(session.editor, 1, { allow: [] });
  assert.deepEqual(row(), [['3', '']]);
});

test('blank cells are watched, too, and show the name that stands for them alone', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const { editor } = session;
  const define = (name: string, refersTo: string, sheet?: number) =>
    defineName(editor, { name, refersTo, ...(sheet !== undefined && { sheet }) });
  // Of these three names only `Rate` may appear: `Elsewhere` belongs to sheet 2 but points into
  // One, and `Both` covers two cells.
  define('Elsewhere', '=One!$B$3', 2);
  define('Rate', '=One!$B$3');
  define('Both', '=One!$B$2:$B$3');
  session.select(selectedRange({ top: 2, bottom: 3, left: 2, right: 2 }));
  assert.equal(watchActions.watchCells(session), 0);
  setInput(editor, 1, 3, 2, '7');
  assert.deepEqual(
    watchRows(session).map(({ cell, name, value }) => [cell, name, value]),
    [
      ['B2', '', ''],
      ['B3', 'Rate', '7'],
    ],
  );
});
