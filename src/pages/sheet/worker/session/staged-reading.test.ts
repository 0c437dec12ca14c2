/*
 * Checks how a large sheet is opened in two stages: the first rows must agree with the complete
 * reading, and messages that arrive meanwhile must either pass or wait. Both tests use plain
 * values and need no worker.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { largeSheetFile } from '#test-support/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { waits } from './message-order.ts';
import { stagedReading } from './staged-reading.ts';

test('a large sheet shows its first rows before the others are read', async () => {
  const staged = stagedReading(new OfficePackage(largeSheetFile(40_000)))!;
  const { cells: early } = staged.first.sheets[0];
  assert.ok(early.rowsEnd > 500 && early.rowsEnd < 5000, `${early.rowsEnd} rows`);
  const shares: number[] = [];
  const { cells } = (await staged.whole(share => shares.push(share))).sheets[0];
  assert.equal(cells.usedBounds().rows, 40_000);
  // The early cells must be final: value and formula are compared with the cell at the same
  // address in the complete reading.
  early.forEachInRows(1, early.rowsEnd, cell => {
    const { value, formula } = cells.at(cell.row, cell.column)!;
    assert.deepEqual([cell.value, cell.formula], [value, formula], cell.address);
  });
  // Progress may stand still but not fall back; the first share is compared with 0.
  assert.ok(shares.length > 1 && shares.every((share, at) => share >= (shares[at - 1] ?? 0)));
  assert.equal(stagedReading(new OfficePackage(sheetFile({ One: '<sheetData/>' }))), undefined);
});

test('while rows are read, cells can be selected, and all else waits in its order', () => {
  const message = (action: 'moveByKey' | 'beginTyping' | 'scrollBy' | 'nameDocument') =>
    ({ id: 1, action, args: [] }) as const;
  const reading = { works: true, reads: true, held: [message('nameDocument')] };
  const waiting = (busy: typeof reading) =>
    (['moveByKey', 'beginTyping', 'scrollBy'] as const).map(action => waits(message(action), busy));
  // Typing waits while rows are read, but moving passes the held naming.
  assert.deepEqual(waiting(reading), [false, true, false]);
  // Once typing is held, a later move waits too, or it would overtake it; scrolling still passes.
  assert.deepEqual(waiting({ ...reading, held: [message('beginTyping')] }), [true, true, false]);
  assert.deepEqual(waiting({ ...reading, reads: false }), [true, true, false]);
  assert.deepEqual(waiting({ works: false, reads: false, held: [] }), [false, false, false]);
});
