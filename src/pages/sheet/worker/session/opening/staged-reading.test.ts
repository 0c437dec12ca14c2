/*
 * Checks what happens while a large sheet is still being read. The first rows must agree with the
 * whole workbook that follows, and messages that arrive meanwhile must be let through or held in
 * the right order. That order is tested on bare message objects, without a session.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import type { ToWorker } from '#pages/sheet/link/messages.ts';
import { nextInTurn, waits } from '#pages/sheet/worker/session/requests/message-order.ts';
import { largeSheetFile } from '#test-support/documents/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { stagedReading } from './staged-reading.ts';

test('a large sheet shows its first rows before the others are read', async () => {
  const staged = stagedReading(new OfficePackage(largeSheetFile(40_000)))!;
  const { cells: early } = staged.first.sheets[0];
  assert.ok(early.rowsEnd > 500 && early.rowsEnd < 5000, `${early.rowsEnd} rows`);
  const shares: number[] = [];
  const whole = await staged.whole(
    async () => {},
    share => shares.push(share),
  );
  const { cells } = whole.sheets[0];
  assert.equal(cells.usedBounds().rows, 40_000);
  early.forEachInRows(1, early.rowsEnd, cell => {
    const { value, formula } = cells.at(cell.row, cell.column)!;
    assert.deepEqual([cell.value, cell.formula], [value, formula], cell.address);
  });
  // A share is told only when a slice runs out, so two or more show that the reading paused; none
  // may fall below the one before.
  assert.ok(shares.length > 1 && shares.every((share, at) => share >= (shares[at - 1] ?? 0)));
  assert.equal(stagedReading(new OfficePackage(sheetFile({ One: '<sheetData/>' }))), undefined);
});

test('while rows are read, cells can be selected and typed into, and all else waits in its order', () => {
  const message = (action: 'moveByKey' | 'enter' | 'scrollBy' | 'nameDocument' | 'fit') =>
    ({ id: 1, action, args: [] }) as const;
  const isEarly = (each: ToWorker) => 'action' in each && each.action === 'enter';
  const waiting = (held: 'nameDocument' | 'fit', works = false, reads = true) =>
    (['moveByKey', 'enter', 'fit', 'scrollBy'] as const).map(action =>
      waits(message(action), [message(held)], { works, reads, isEarly }),
    );
  // Naming the document changes nothing, so selecting and early typing may pass it, while "fit"
  // needs all rows.
  assert.deepEqual(waiting('nameDocument'), [false, false, true, false]);
  // A held "fit" may change something, so even selecting waits behind it.
  assert.deepEqual(waiting('fit'), [true, true, true, false]);
  assert.deepEqual(waiting('nameDocument', true), [true, true, true, false]);
  assert.deepEqual(waiting('nameDocument', false, false), [true, true, true, false]);
  const held = [message('nameDocument'), message('moveByKey'), message('fit'), message('enter')];
  // The search ends at the first message that may change something, here "moveByKey" at 1.
  // "nameDocument" before it still needs all rows, so 1 is the answer.
  assert.equal(nextInTurn(held, { works: false, reads: true, isEarly }), 1);
  assert.equal(nextInTurn(held, { works: true, reads: true, isEarly }), -1);
  assert.equal(nextInTurn(held, { works: false, reads: false, isEarly }), 0);
});
