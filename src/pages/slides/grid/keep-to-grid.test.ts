/*
 * Checks how `keptToGrid` moves frames onto a grid with a step of 10, and what `guidesOf` gives
 * when a presentation has no guides of its own. The expected frames list just the fields that
 * matter to their case.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { guidesOf } from './guides.ts';
import { keptToGrid } from './keep-to-grid.ts';

const before = { x: 13, y: 13, width: 30, height: 30, rotation: 0 };

test('a moved shape goes to the grid, a resized one only with the sides that moved', () => {
  const cases = [
    [
      { ...before, x: 17, y: 24 },
      { x: 20, y: 20 },
    ],
    [
      { ...before, width: 34 },
      { x: 13, width: 37, height: 30 },
    ],
    [
      { ...before, x: 8, width: 35 },
      { x: 10, width: 33 },
    ],
    [
      { ...before, width: 1 },
      { x: 13, width: 1 },
    ],
    [{ ...before, width: 34, rotation: 30 }, { width: 34 }],
  ] as const;
  for (const [frame, expected] of cases) {
    // With width 34 the right side goes from 43 to 47, which rounds to 50, so the width becomes 50
    // - 13 = 37.
    const kept = keptToGrid(before, frame, 10);
    assert.deepEqual({ ...kept, ...expected }, kept);
  }
});

test('a presentation without guides, also one with an empty list of them, begins with its middles', () => {
  const dimensions = { width: 960, height: 540 };
  const middles = [
    { along: 'x', at: 480 },
    { along: 'y', at: 270 },
  ];
  assert.deepEqual(guidesOf({ dimensions }), middles);
  assert.deepEqual(guidesOf({ dimensions, guides: [] }), middles);
});
