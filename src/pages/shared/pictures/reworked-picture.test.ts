/*
 * Runs the clearing on a picture of five by five pixels and reads back the alpha bytes: a cleared
 * pixel shows as a dot.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { clearFromEdges } from './reworked-picture.ts';

test('the background goes as far as its color reaches from the edges', () => {
  // White around a dark ring with a white middle, and a light gray corner.
  const picture = ['wwwwg', 'wkkkw', 'wkwkw', 'wkkkw', 'wwwww'];
  // The gray corner goes because edge pixels are compared with themselves, so their distance is 0.
  const colors: Readonly<Record<string, number>> = { w: 255, g: 240, k: 20 };
  const pixels = new Uint8ClampedArray(
    picture.flatMap(row => [...row].flatMap(pixel => [colors[pixel]!, colors[pixel]!, colors[pixel]!, 255])),
  );
  clearFromEdges(pixels, 5, 5, 0.1);
  const left = picture.map((row, y) =>
    [...row].map((pixel, x) => (pixels[(y * 5 + x) * 4 + 3] === 0 ? '.' : pixel)).join(''),
  );
  assert.deepEqual(left, ['.....', '.kkk.', '.kwk.', '.kkk.', '.....']);
});
