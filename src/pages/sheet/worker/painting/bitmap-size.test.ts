/*
 * Checks how `BitmapSizes` shrinks pictures that must share memory.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { BitmapSizes } from './bitmap-size.ts';

test('many photos on a sheet are kept smaller, and stay in their proportions', () => {
  const sizes = new BitmapSizes();
  const photo = { width: 4000, height: 3000 };
  assert.deepEqual(sizes.fitting(photo, 1), photo);
  const { width, height } = sizes.fitting(photo, 100);
  assert.ok(width * height * 4 * 100 <= sizes.share);
  assert.ok(Math.abs(width / height - 4 / 3) < 0.01);
  // Even without a share, 300 × 200 × 4 = 240,000 bytes stay below the least of 2 ** 20.
  sizes.share = 0;
  assert.deepEqual(sizes.fitting({ width: 300, height: 200 }, 1000), { width: 300, height: 200 });
});
