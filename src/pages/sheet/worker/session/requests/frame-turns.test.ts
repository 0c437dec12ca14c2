/*
 * Counts the turns taken: they repeat while work is left, and one is taken even when there is
 * none, hence four in all.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { turnsBehindWork } from './frame-turns.ts';

test('what nobody waits for goes on when the command that came in between is through', async () => {
  let left = 3;
  const turns: number[] = [];
  const turn = turnsBehindWork(
    async () => void turns.push(left--),
    () => left > 0,
  );
  await turn();
  assert.deepEqual(turns, [3, 2, 1]);
  await turn();
  assert.equal(turns.length, 4);
});
