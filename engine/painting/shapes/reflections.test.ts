import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mapBox, multiply, transformAffine } from '#painting/scene/affine.ts';
import { planeOf } from '#painting/scene/shape-frame.ts';
import { reflectionPaint } from './shape-effects.ts';

const reflection = {
  ...{ blurPt: 0, startOpacity: 1, startPosition: 0, endOpacity: 0, endPosition: 1 },
  ...{
    distancePt: 2,
    directionDeg: 90,
    fadeDirectionDeg: 90,
    scaleX: 1,
    scaleY: -1,
    skewXDeg: 0,
    skewYDeg: 0,
  },
  alignment: 'bl' as const,
};

test('a reflection lies below its object, unless it turns with it', () => {
  const cases = [
    [{ rotation: 0 }, false, { x: 0, y: 22, width: 40, height: 20 }],
    [{ rotation: 0, flipV: true }, false, { x: 0, y: 22, width: 40, height: 20 }],
    [{ rotation: 90 }, false, { x: 10, y: 32, width: 20, height: 40 }],
    [{ rotation: 90 }, true, { x: -12, y: -10, width: 20, height: 40 }],
  ] as const;
  for (const [turn, rotateWithShape, seen] of cases) {
    const plane = planeOf({ x: 0, y: 0, width: 40, height: 20, ...turn });
    const { matrix } = reflectionPaint({ ...reflection, rotateWithShape }, plane);
    const copy = mapBox(multiply(transformAffine(plane.transform), matrix), plane.box);
    const rounded = Object.fromEntries(
      Object.entries(copy).map(([side, value]) => [side, Math.round(value)]),
    );
    assert.deepEqual(rounded, seen, JSON.stringify(turn));
  }
});
