/*
 * Checks the crop that `coverBox` works out, and that a fill without a usable size gets none.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { coverBox } from './cover-box.ts';

test('a picture that covers its box loses as much on two sides as doesn’t fit', () => {
  const square = { width: 400, height: 400 };
  const cases = [
    [square, 200, 100, { left: 0, top: 0.25, right: 0, bottom: 0.25 }],
    [square, 100, 200, { left: 0.25, top: 0, right: 0.25, bottom: 0 }],
    [square, 0, 200, undefined],
    [undefined, 100, 200, undefined],
  ] as const;
  for (const [imageSize, width, height, crop] of cases) {
    const fill = { type: 'picture', imageFit: 'cover', ...(imageSize && { imageSize }) } as const;
    assert.deepEqual(coverBox(fill, width, height).imageCrop, crop);
  }
});
