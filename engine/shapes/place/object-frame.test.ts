/*
 * Checks the geometry of pulling and turning a frame with plain numbers. The first test compares
 * page positions before and after a pull at four rotations, for all eight handles; the others
 * check exact sizes, flips and angles from one unturned frame.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type ObjectFrame, type ResizeHandle, resized, rotatedTo, sideOf, turned } from './object-frame.ts';

const frame: ObjectFrame = { x: 10, y: 20, width: 100, height: 50, rotation: 0 };
const free = { keepsRatio: false, fromMiddle: false };

/** Where the point of a frame at this side is on the page. */
function pointOf({ x, y, width, height, rotation }: ObjectFrame, side: { x: number; y: number }) {
  const out = turned({ x: (side.x * width) / 2, y: (side.y * height) / 2 }, rotation);
  // Sines and cosines leave tiny remainders that would fail the strict comparison, so places are
  // compared to a thousandth.
  return [x + width / 2 + out.x, y + height / 2 + out.y].map(value => Math.round(value * 1000) / 1000);
}

test('the opposite side stays in place, however the object is turned', () => {
  for (const rotation of [0, 30, 90, 215])
    for (const handle of ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'] as ResizeHandle[]) {
      const before = { ...frame, rotation };
      const side = sideOf(handle);
      const opposite = { x: -side.x, y: -side.y };
      const after = resized(before, handle, { x: 7, y: 11 }, free);
      assert.deepEqual(pointOf(after, opposite), pointOf(before, opposite), `${handle} at ${rotation}`);
    }
});

test('handles keep the proportion or the middle when asked, and go over the opposite side', () => {
  const corner = resized(frame, 'se', { x: 100, y: 0 }, { keepsRatio: true, fromMiddle: false });
  assert.deepEqual([corner.width, corner.height], [200, 100]);
  const middle = resized(frame, 'e', { x: 10, y: 0 }, { keepsRatio: false, fromMiddle: true });
  assert.deepEqual([middle.x, middle.width], [0, 120]);
  // The width becomes 100 - 130 = -30: the right edge at 110 stays, and the object now reaches
  // from there to 140, mirrored.
  const over = resized(frame, 'w', { x: 130, y: 0 }, free);
  assert.deepEqual([over.x, over.width, over.flippedX], [110, 30, true]);
});

test('the top of a turned object points to the pointer', () => {
  const middle = { x: 60, y: 45 };
  assert.equal(rotatedTo(frame, { x: middle.x + 10, y: middle.y }, false).rotation, 90);
  // The angle is about -48 degrees, which rounds to -45 in steps of 15 and is given as 315.
  assert.equal(rotatedTo(frame, { x: middle.x - 10, y: middle.y - 9 }, true).rotation, 315);
});
