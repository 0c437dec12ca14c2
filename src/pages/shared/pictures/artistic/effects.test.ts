/*
 * Runs every artistic effect over a drawn picture and compares the results, then checks the edge,
 * soft and painted layers along one row through the square.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { artisticEffects, withEffect } from './effects.ts';
import { Layers, type Pixels } from './layers.ts';

/** A dark square on paper that grows lighter, see-through in its first pixel. */
function square(side: number): Pixels {
  // Paper runs from 190 to about 250, and alpha is 255.
  const data = new Uint8ClampedArray(side * side * 4).map((_, at) =>
    at % 4 === 3 ? 255 : 190 + (at % 4) * 10 + (40 * (at >> 2)) / side ** 2,
  );
  for (let y = side / 4; y < (side * 3) / 4; y++)
    for (let x = side / 4; x < (side * 3) / 4; x++) data.set([10, 20, 60], (y * side + x) * 4);
  data[3] = 0;
  return { data, width: side, height: side };
}

test('every effect changes a picture in its own way, and leaves see-through what was', () => {
  const picture = square(200);
  const results = artisticEffects.map(effect => withEffect(picture, effect));
  assert.ok(results.every(result => result[3] === 0 && result[7] === 255));
  // Joined bytes let the set compare contents. The source is among them, so an effect that changes
  // nothing fails, too.
  const different = new Set([picture.data, ...results].map(pixels => pixels.join()));
  assert.equal(different.size, artisticEffects.length + 1);
});

test('edges lie where the light changes, and strokes end there sharply', () => {
  const layers = new Layers(square(40));
  const rowOf = (bytes: Uint8ClampedArray, size: number) =>
    Array.from({ length: 40 }, (_, x) => bytes[(20 * 40 + x) * size]!);
  const edges = rowOf(layers.edges(), 1);
  // The square begins at pixel 10 of 40, and 20 lies well inside it.
  assert.ok(edges[2]! < 10 && edges[20] === 0 && edges[10]! > 200);
  const [soft, painted] = [layers.soft(0.1), layers.painted(0.1)].map(pixels => rowOf(pixels, 4));
  // Red is 10 in the square and at least 190 on paper, so values between belong to a blurred
  // border.
  const between = (row: number[]) => row.filter(light => light > 20 && light < 185).length;
  assert.ok(between(painted!) < between(soft!));
});
