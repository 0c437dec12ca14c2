/*
 * Checks the BMP and GIF writers by reading their files back with independent image libraries and
 * comparing the points with those that went in. BMP must match exactly. GIF must do so for black
 * and white, while a picture with many colors may be off a little on average.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import sharp from 'sharp';
import { bmpFile } from './bmp.ts';
import { gifFile } from './gif.ts';

/** Every color channel runs over the picture, which is wide enough to fill a table of codes several times. */
function rainbow(width: number, height: number): Uint8ClampedArray {
  // Clamped bytes round the fractions that are set below.
  const pixels = new Uint8ClampedArray(4 * width * height);
  for (let index = 0; index < width * height; index++) {
    const [x, y] = [index % width, Math.floor(index / width)];
    pixels.set([(255 * x) / width, (255 * y) / height, (x * 7 + y * 13) % 256, 255], 4 * index);
  }
  return pixels;
}

/**
 * If `other` is too short the result is NaN, which fails a comparison with 0.
 */
const largestDifference = (one: Uint8Array | Uint8ClampedArray, other: ArrayLike<number>): number =>
  (one as Uint8Array).reduce((most, value, index) => Math.max(most, Math.abs(value - other[index]!)), 0);

test('a BMP file holds every pixel as it was', async () => {
  const [width, height] = [13, 5];
  const pixels = rainbow(width, height);
  const context = createCanvas(width, height).getContext('2d');
  context.drawImage(await loadImage(Buffer.from(bmpFile(pixels, width, height))), 0, 0);
  assert.equal(largestDifference(context.getImageData(0, 0, width, height).data, pixels), 0);
});

test('a GIF file shows few colors as they are, and many nearly so', async () => {
  const read = (file: Uint8Array) => sharp(file).ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  // The left half is white, the right half black; `at >> 2` turns a byte's place into its pixel's.
  // Both colors survive the cut to five bits unchanged.
  const flag = Uint8ClampedArray.from({ length: 4 * 300 * 200 }, (_, at) =>
    at % 4 === 3 ? 255 : (at >> 2) % 300 < 150 ? 255 : 0,
  );
  assert.equal(largestDifference((await read(gifFile(flag, 300, 200))).data, flag), 0);
  const many = rainbow(400, 300);
  const { data, info } = await read(gifFile(many, 400, 300));
  assert.deepEqual([info.width, info.height], [400, 300]);
  const mean = data.reduce((sum, value, at) => sum + Math.abs(value - many[at]!), 0) / data.length;
  assert.ok(mean < 16, `colors are ${mean.toFixed(1)} off`);
});
