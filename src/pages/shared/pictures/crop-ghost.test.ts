/*
 * Checks the crop arithmetic on plain numbers with one 100 by 50 frame, without building any page
 * elements.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { croppedSides, mirroredSides, pulledBeneath } from './crop-ghost.ts';

const frame = { x: 10, y: 10, width: 100, height: 50, rotation: 0 };

test('a picture is pulled beneath its frame as far as it still fills that, also when it is turned', () => {
  const crop = { left: 0.25, top: 0, right: 0.25, bottom: 0 };
  const sides = (rotation: number, x: number, y: number) => {
    const { left, top, right, bottom } = pulledBeneath({ ...frame, rotation }, crop, { x, y });
    // Rounding hides floating-point noise from turning, and `|| 0` makes -0 a plain 0, which
    // strict deepEqual tells apart.
    return [left, top, right, bottom].map(side => Math.round(side * 1000) / 1000 || 0);
  };
  // The whole picture is 100 / 0.5 = 200 wide, so 20 shifts 0.1; with nothing cut off above or
  // below, y can't move.
  assert.deepEqual(sides(0, 20, 30), [0.15, 0, 0.35, 0]);
  assert.deepEqual(sides(0, -900, 0), [0.5, 0, 0, 0]);
  assert.deepEqual(sides(90, 0, 20), [0.15, 0, 0.35, 0]);
});

test('a mirrored picture loses what was seen at the side that was pulled in', () => {
  // The right edge comes in by 40 of 100, so 0.4 is lost there before mirroring.
  const pulled = croppedSides(frame, undefined, { ...frame, width: 60 });
  assert.deepEqual(mirroredSides(pulled, { flipH: true }), { left: 0.4, right: 0, top: 0, bottom: 0 });
});
