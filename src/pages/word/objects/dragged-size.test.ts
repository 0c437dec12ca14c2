/*
 * Pulls a box of 100.02 by 50 points to several sizes and compares the width and height that
 * draggedSize returns.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { draggedSize } from './dragged-size.ts';

test('pulled sides end on whole points, and a picture keeps its proportion exactly', () => {
  const before = { width: 100.02, height: 50 };
  const pulled = (width: number, height: number) => Object.values(draggedSize(before, { width, height }));
  assert.deepEqual(pulled(120.5, 50), [121, 50]);
  // The width wasn't pulled, so it only goes to the nearest twentieth of a point: 100.02 becomes
  // 100.
  assert.deepEqual(pulled(100.02, 20.4), [100, 20]);
  assert.deepEqual(pulled(130.3, 40.2), [130, 40]);
  // Both sides grew by half: 150.03 becomes 150, and the height follows from that width instead of
  // being rounded to 75.
  assert.deepEqual(pulled(100.02 * 1.5, 75), [150, (150 * 50) / 100.02]);
  assert.deepEqual(pulled(0.2, 50), [1, 50]);
});
