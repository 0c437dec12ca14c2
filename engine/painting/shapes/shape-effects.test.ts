import assert from 'node:assert/strict';
import { test } from 'node:test';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { OuterShadow } from '#drawing/model/effects.ts';
import { picturePrimitives } from './picture-primitives.ts';
import { shapePrimitives } from './shape-primitives.ts';

test('a shadow inside a shape lies over its fill and below its line', () => {
  const primitives = shapePrimitives(
    {
      geometry: { kind: 'preset', preset: 'rect' },
      fill: { type: 'solid', color: '#808080' },
      line: { color: '#ffffff', widthPt: 2 },
      effects: {
        innerShadow: { kind: 'innerShadow', color: '#000000', opacity: 1, blurPt: 4, distPt: 0, dirDeg: 0 },
      },
    },
    { x: 0, y: 0, width: 60, height: 60, rotation: 0 },
  );
  const parts = primitives.map(
    item => item.kind === 'path' && [item.fill, Boolean(item.innerShadow), item.stroke],
  );
  assert.deepEqual(parts, [
    ['#808080', false, undefined],
    [undefined, true, undefined],
    [undefined, false, '#ffffff'],
  ]);
});

test('a shadow falls into a picture, too, and leaves its line light', () => {
  const primitives = picturePrimitives(
    {
      dataUri: 'data:,',
      line: { color: '#ffffff', widthPt: 2 },
      effects: {
        innerShadow: { kind: 'innerShadow', color: '#000000', opacity: 1, blurPt: 4, distPt: 0, dirDeg: 0 },
      },
    },
    { x: 10, y: 10, width: 60, height: 40, rotation: 0 },
  );
  const kinds = primitives.map(item =>
    'innerShadow' in item && item.innerShadow ? 'shadow' : item.kind === 'path' ? 'line' : item.kind,
  );
  assert.deepEqual(kinds, ['image', 'shadow', 'line']);
});

test('the line around a picture throws a shadow, too', () => {
  const shadow: OuterShadow = {
    ...evenShadow,
    color: '#000000',
    opacity: 0.5,
    blurPt: 0,
    distPt: 3,
    dirDeg: 0,
    alignment: 'tl',
  };
  const primitives = picturePrimitives(
    { dataUri: 'data:,', line: { color: '#ffffff', widthPt: 6 }, effects: { shadow } },
    { x: 0, y: 0, width: 60, height: 40, rotation: 0 },
  );
  const [cast, line, ...itself] = primitives;
  assert(cast?.kind === 'image' && cast.cast && line?.kind === 'path');
  assert.deepEqual([line.stroke, line.strokeWidth, line.fill], ['rgba(0, 0, 0, 0.5)', 6, undefined]);
  assert.equal(itself.length, 2);
});
