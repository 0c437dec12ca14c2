/*
 * Checks which edit "repeat" applies as steps are made and taken back, by looking for bold text in
 * a newly selected row.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { runAction } from './run-action.ts';

test('an edit is repeated until another step is made, and again once that is taken back', () => {
  const session = openSession(sheetFile({ A: '<sheetData/>' }));
  const run = (name: ActionName, ...args: readonly unknown[]) => runAction(session, name, args);
  const repeatedAt = (row: number) => {
    session.selectCell(row, 1);
    run('repeat');
    return session.sheet.cells.at(row, 1)?.style.font.bold === true;
  };
  session.selectCell(1, 1);
  run('edit', { op: 'format_cells', font: { bold: true } });
  assert.deepEqual([repeatedAt(2), repeatedAt(3)], [true, true]);
  session.selectCell(1, 2);
  run('paste', 'text');
  // The paste is now the last step, and the bold format before it must not be repeated.
  assert.equal(repeatedAt(4), false);
  run('undo');
  // With the paste undone, formatting is the last step again.
  assert.equal(repeatedAt(5), true);
});
