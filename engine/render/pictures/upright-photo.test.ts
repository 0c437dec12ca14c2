/*
 * Checks that `uprightPhoto` turns the points themselves and clears the mark, and leaves an
 * unmarked photo alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { jpegOrientation, jpegPixelSize } from '#painting/pictures/jpeg-header.ts';
import { uprightPhoto } from './upright-photo.ts';

test('a photo that lies on its side is stored upright, and says nothing of turns any more', async () => {
  const plain = sharp({ create: { width: 40, height: 30, channels: 3, background: 'red' } }).jpeg();
  // Orientation 6 asks for a quarter turn, so 40 × 30 becomes 30 × 40. The clone keeps the mark
  // out of `plain`.
  const turned = await uprightPhoto(await plain.clone().withMetadata({ orientation: 6 }).toBuffer());
  assert.deepEqual([jpegPixelSize(turned), jpegOrientation(turned)], [{ width: 30, height: 40 }, 1]);
  const upright = await plain.toBuffer();
  assert.equal(await uprightPhoto(upright), upright);
});
