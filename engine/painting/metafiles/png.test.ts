/*
 * Encodes three small rasters with encodeSmallPng, decodes the files with sharp and compares all
 * bytes. The rasters are chosen so that one ends up with a palette, one with plain colors and one
 * with see-through pixels.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { zlibSync } from 'fflate';
import sharp from 'sharp';
import { encodeSmallPng } from './png.ts';

const [width, height] = [40, 30];

/** A raster whose pixels are told by their places. */
const raster = (pixel: (x: number, y: number) => readonly [number, number, number, number]) => ({
  width,
  height,
  rgba: Uint8Array.from(
    Array.from({ length: width * height }, (_, at) => pixel(at % width, Math.floor(at / width))).flat(),
  ),
});

test('pixels come back as they were, and take no more room than they need', async () => {
  const cases = [
    ['few colors', raster((x, y) => [x > y ? 255 : 0, 40, 200, 255]), 250],
    ['many colors', raster((x, y) => [x * 6, y * 8, (x * y) % 256, 255]), 2200],
    ['see-through', raster((x, y) => [x * 6, y * 8, 9, x * 5]), 900],
  ] as const;
  for (const [name, given, most] of cases) {
    const file = await encodeSmallPng(given, async bytes => zlibSync(bytes));
    // Files with a palette or plain colors have no alpha of their own; ensureAlpha makes it four
    // bytes a pixel like the given raster.
    const read = await sharp(file).ensureAlpha().raw().toBuffer();
    assert.deepEqual(new Uint8Array(read), given.rgba, name);
    assert.ok(file.length < most, `${name}: ${file.length}`);
  }
});
