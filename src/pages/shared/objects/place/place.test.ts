/*
 * Checks snapping against one neighbour, then the arranging of objects, by exact coordinates along
 * x. Arranging results go through `lefts`, so an expected value names the objects that move and,
 * by omission, those that stay.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { aligned, distributed } from '#shapes/place/arranged.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { snapMove, snapResize } from './snapping.ts';

const room = { x: 0, y: 0, width: 1000, height: 600 };

/**
 * `more` is spread last, so a `frame` given there replaces the whole default one.
 */
const object = (id: string, x: number, width: number, more: Partial<DrawnObject> = {}): DrawnObject => ({
  id,
  name: id,
  kind: 'shape',
  frame: { x, y: 50, width, height: 40, rotation: 0 },
  format: {},
  ...more,
});

const lefts = (moves: Moves) => Object.fromEntries([...moves].map(([id, { to }]) => [id, to.x]));

// The left edge at 303 is 3 from 300: within a reach of 6, beyond one of 2. Resizing moves only
// the right edge, from 398 to 400, so the width becomes 97.
test('moved and resized objects catch on the edges and middles of others', () => {
  const other = { x: 300, y: 300, width: 100, height: 100 };
  const frame = { x: 303, y: 50, width: 40, height: 40, rotation: 0 };
  const near = snapMove(frame, [other], 6);
  assert.deepEqual([near.frame.x, near.frame.y, near.guides.length], [300, 50, 1]);
  assert.deepEqual(snapMove(frame, [other], 2).frame, frame);
  const wider = { ...frame, width: 95 };
  const resized = snapResize(frame, wider, [other], 6);
  assert.deepEqual([resized.frame.x, resized.frame.width], [303, 97]);
});

// The outer boxes stay: 600 less three widths of 100 leaves two gaps of 150, putting `b` at 250.
test('lines that hold on to objects are left out when these are distributed or aligned', () => {
  const boxes = [object('a', 0, 100), object('b', 110, 100), object('c', 500, 100)];
  const line = object('line', 100, 10, { kind: 'line', locks: { follows: true } });
  assert.deepEqual(lefts(distributed([...boxes, line], 'x', room, false)), { b: 250 });
  assert.deepEqual(lefts(aligned([...boxes, line], 'right', room, false)), { a: 500, b: 500 });
  // On its own it is an object as any other.
  assert.deepEqual(lefts(aligned([line], 'left', room, false)), { line: 0 });
});

// The room's 1000 less both widths leaves 600, so three gaps of 200, the outer ones included.
test('up to two objects share what they stand on', () => {
  const two = [object('a', 0, 200), object('b', 10, 200)];
  assert.deepEqual(lefts(distributed(two, 'x', room, false)), { a: 200, b: 600 });
});
