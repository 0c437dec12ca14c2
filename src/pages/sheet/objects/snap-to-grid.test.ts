/*
 * Runs snapBoxToGrid over one starting box, x from 10 to 80 and y from 5 to 35, with each case
 * overriding just the pulled values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Box } from '#types/scene.ts';
import { snapBoxToGrid } from './snap-to-grid.ts';

test('only what was pulled of a box stands on lines afterwards', () => {
  const lines = { x: [0, 60, 120, 180], y: [0, 20, 40, 60] };
  const before = { x: 10, y: 5, width: 70, height: 30 };
  const cases: readonly [string, Partial<Box>, Partial<Box>][] = [
    ['moved', { x: 70, y: 27 }, { x: 60, y: 20 }],
    ['moved to the side', { x: 95 }, { x: 120 }],
    ['right edge', { width: 100 }, { width: 110 }],
    ['top edge', { y: 17, height: 18 }, { y: 20, height: 15 }],
    ['never flat', { width: 2 }, { x: 0, width: 10 }],
  ];
  for (const [what, pulled, snapped] of cases) {
    const box = snapBoxToGrid({ ...before, ...pulled }, lines, before);
    assert.deepEqual(box, { ...before, ...snapped }, what);
  }
});
