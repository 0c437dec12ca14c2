import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { carried } from './frames.ts';

const shape = (left: number, top: number, width: number, height: number, rotation = 0) =>
  ({ left, top, width, height, ...(rotation && { rotation }) }) as SlideShape;

const placeOf = ({ left, top, width, height, rotation = 0, flipH, flipV }: SlideShape) => [
  ...[left, top, width, height, rotation].map(value => Math.round(value * 1000) / 1000),
  flipH === true,
  flipV === true,
];

test('what is in a frame goes with it, and comes back when the frame goes back', () => {
  const from = { x: 100, y: 100, width: 200, height: 100, rotation: 0 };
  const targets: readonly ObjectFrame[] = [
    { x: 50, y: 0, width: 400, height: 50, rotation: 0 },
    { ...from, rotation: 90 },
    { x: 0, y: 0, width: 100, height: 200, rotation: 215 },
    { ...from, flippedX: true },
    { ...from, rotation: 30, flippedY: true },
  ];
  for (const to of targets) {
    for (const member of [shape(120, 110, 40, 20), shape(150, 130, 30, 60, 90)]) {
      const { flippedX = false, flippedY = false, ...turned } = to;
      const there = carried(member, { from, to });
      const again = carried(there, { from: turned, to: { ...from, flippedX, flippedY } });
      assert.deepEqual(placeOf(again), placeOf(member), JSON.stringify(to));
    }
  }
});

test('a quarter turn of a frame turns its members around the middle', () => {
  const from = { x: 0, y: 0, width: 200, height: 100, rotation: 0 };
  const member = carried(shape(0, 0, 50, 20), { from, to: { ...from, rotation: 90 } });
  // The upper left corner is the upper right one now.
  assert.deepEqual(
    placeOf(member),
    [115, -35 + 0, 50, 20, 90, false, false].map(value => value),
  );
});
