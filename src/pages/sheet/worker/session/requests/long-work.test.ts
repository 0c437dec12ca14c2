/*
 * Drives a sort through its pauses: begun, refused a second time, stopped, then run to its end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sortBy } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { stopWork } from './long-work.ts';

const count = 3000;

test('a long sort goes on beside other work, stops when asked, and then has changed nothing', async context => {
  // A clock by which each step takes longer than a slice, however fast the machine is.
  let time = 0;
  // Each reading of the clock adds 100 ms, more than the 30 ms slice, so every slice ends after a
  // single step.
  context.mock.method(performance, 'now', () => {
    time += 100;
    return time;
  });
  const rows = Array.from(
    { length: count },
    (_, at) => `<row r="${at + 1}"><c r="A${at + 1}"><v>${count - at}</v></c></row>`,
  );
  const session = openSession(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` }), { sliceMs: 30 });
  const range = { top: 1, left: 1, bottom: count, right: 1 };
  const sort = () => sortBy(session, range, [{ line: 1, descending: false }]);
  const before = session.book;
  const sorting = sort();
  assert.equal(session.work?.label, 'Sorting…');
  assert.throws(sort, /Wait until/);
  // This only leaves a mark; the work ends at its next turn, which is why the promise is awaited.
  stopWork(session);
  await sorting;
  assert.equal(session.book, before);
  assert.equal(session.work, undefined);
  await sort();
  // The values ran from 3000 down to 1, so 1 comes first.
  assert.deepEqual([session.sheet.cells.valueAt(1, 1), session.editor.undoLabel], [1, 'Sort']);
});
