/*
 * Checks that a gradient's space is measured on the filled curve itself, not on its control
 * points.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { overFilledPart } from './fill-paint.ts';

test('a gradient runs over what a free form fills, its curves counted as far as they reach', () => {
  const commands = [['M', 0, 10], ['C', 0, 40, 100, 40, 100, 10], ['Z']] as const;
  const paths = [{ commands, fill: 'norm', stroke: true }] as const;
  const fill = { type: 'gradient', gradientStops: [] } as const;
  const over = overFilledPart(fill, paths, { width: 100, height: 50 })?.gradientCoordinateSpace;
  // The curve starts at 10 of 50, hence 0.2. Its controls lie at 40, but it only gets to 32.5, and
  // 22.5 / 50 is 0.45.
  assert.deepEqual([over?.left, over?.top, over?.width], [0, 0.2, 1]);
  assert.equal(over?.height.toFixed(2), '0.45');
});
