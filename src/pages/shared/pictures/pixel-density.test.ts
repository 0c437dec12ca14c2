/*
 * Writes a density into a small PNG and JPEG, then reads the headers back to see that it arrived
 * and the pixel size survived.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import { withDensity } from './pixel-density.ts';

test('compressed pictures tell how large they are meant', () => {
  const png =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  // Only headers: a JFIF segment without a density unit, then a frame 3 wide and 2 high.
  const jpeg = [
    [0xff, 0xd8, 0xff, 0xe0, 0, 16, 0x4a, 0x46, 0x49, 0x46, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0],
    [0xff, 0xc0, 0, 11, 8, 0, 2, 0, 3, 1, 1, 0x11, 0, 0xff, 0xd9],
  ].flat();
  for (const file of [Buffer.from(png, 'base64'), new Uint8Array(jpeg)]) {
    const { imagePixelSize, imageDpi } = readImageHeaderFields(withDensity(new Uint8Array(file), 150));
    assert.deepEqual(imagePixelSize, readImageHeaderFields(new Uint8Array(file)).imagePixelSize);
    // PNG counts whole pixels per meter: 150 per inch becomes 5906, which reads back as about
    // 150.01.
    assert.deepEqual(Object.values(imageDpi ?? {}).map(Math.round), [150, 150]);
  }
});
