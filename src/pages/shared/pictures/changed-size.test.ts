/*
 * Swaps pictures of different proportions in one frame and checks the new size and the room kept
 * for the next swap.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changedSize } from './changed-size.ts';

test('photos that change in turns come back to their first size', () => {
  const [wide, high] = [
    { width: 1600, height: 1200 },
    { width: 1200, height: 1600 },
  ];
  const first = { width: 480, height: 360 };
  const { size, room } = changedSize(high, { now: first });
  assert.deepEqual(size, { width: 270, height: 360 });
  assert.deepEqual(changedSize(wide, { now: size, room: room! }), { size: first, room: null });
  // Whoever pulled it smaller means that.
  const smaller = changedSize(high, { now: { width: 120, height: 90 }, room: room! });
  // The frame no longer matches the 270 × 360 in room, so its own height counts: 90 × 0.75 = 67.5.
  assert.deepEqual(smaller.size, { width: 67.5, height: 90 });
  const half = { left: 0.5, top: 0, right: 0, bottom: 0 };
  // The crop leaves 800 × 1200, which at 360 high is 240 wide.
  assert.deepEqual(changedSize(wide, { now: first, crop: half }).size, { width: 240, height: 360 });
});
