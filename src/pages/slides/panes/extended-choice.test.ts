/*
 * Checks which end of a run moves, also for a lone slide, and that infinite steps stop at index 0
 * or 15 of 16.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { movedEnd } from './extended-choice.ts';

test('Shift and the keys move one end of the chosen slides', () => {
  const cases = [
    [3, [3], 1, 4],
    [3, [3, 4, 5], -1, 4],
    [3, [2, 3], -1, 1],
    [3, [1, 2, 3], 1, 2],
    [3, [3, 4], Number.POSITIVE_INFINITY, 15],
    [3, [3, 4], Number.NEGATIVE_INFINITY, 0],
  ] as const;
  for (const [front, chosen, by, end] of cases) assert.equal(movedEnd(front, chosen, by, 16), end);
});
