/*
 * Drives a session of four sheets, the last one protected, through grouping, typing, inserting,
 * formatting and undo, and reads the same cell on each sheet after most steps. The steps build on
 * each other: values, group and front sheet carry over from one to the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runAction } from './run-action.ts';

test('what is done on a sheet happens on all that are grouped with it, as one step', () => {
  const [plain, guarded] = ['<sheetData/>', '<sheetData/><sheetProtection sheet="1"/>'];
  const session = openSession(sheetFile({ A: plain, B: plain, C: plain, D: guarded }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const shown = () => session.book.sheets.map(({ cells }) => cells.valueAt(2, 2));
  run('groupSheet', 3, true);
  session.selectCell(2, 2);
  run('enter', '7', 'stay');
  assert.deepEqual(shown(), [7, 7, 7, null]);
  run('edit', { op: 'insert_lines', axis: 'row' });
  // The new row pushes the 7 from row 2 to row 3. A single undo then brings it back on all three
  // sheets.
  assert.deepEqual(shown(), [null, null, null, null]);
  session.undo();
  run('edit', { op: 'format_cells', font: { bold: true } });
  assert.ok(session.book.sheets[2].cells.at(2, 2)?.style.font.bold);
  run('groupSheet', 4, false);
  assert.throws(() => run('edit', { op: 'format_cells', font: { italic: true } }), /protected/);
  assert.deepEqual(shown(), [7, 7, 7, null]);
  // The refusal on D has also taken back what was already done on the others.
  assert.ok(session.book.sheets.every(({ cells }) => !cells.at(2, 2)?.style.font.italic));
  // All four sheets are grouped, so going to another one dissolves the group, and the 8 lands on
  // the first alone.
  run('showSheet', 2);
  run('showSheet', 1);
  run('enter', '8', 'stay');
  assert.deepEqual(shown(), [8, 7, 7, null]);
  run('groupSheet', 3, true);
  // Somebody typed on before it was known what the cell held.
  run('enter', '9.5', 'stay', { guessed: '9' });
  // Only the `.5` typed beyond the guessed 9 counts: it is put behind the 8 in front, and 8.5 goes
  // to all three, though two held 7.
  assert.deepEqual(shown(), [8.5, 8.5, 8.5, null]);
});
