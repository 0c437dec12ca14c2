/*
 * Makes real JPEGs that differ in their orientation mark, then checks how the mark is read and
 * cleared, and when a frame's rotation counts as the turn it asks for.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { jpegOrientation, jpegPixelSize, withoutOrientation } from './jpeg-header.ts';
import { turnByFrame } from './photo-turn.ts';

test('a photo is turned by its frame or by what the camera says, not by both', async () => {
  const photo = async (orientation: number) =>
    new Uint8Array(
      await sharp({ create: { width: 40, height: 30, channels: 3, background: 'red' } })
        .jpeg()
        .withMetadata({ orientation })
        .toBuffer(),
    );
  const [quarter, half] = [await photo(6), await photo(3)];
  // Stored as 40 by 30; mark 6 swaps the sides.
  assert.deepEqual(jpegPixelSize(quarter), { width: 30, height: 40 });
  assert.deepEqual([jpegOrientation(quarter), jpegOrientation(withoutOrientation(quarter))], [6, 1]);
  // Photo, frame, expected degrees. At a quarter turn the frame must have the stored proportions:
  // 400 / 300 equals 40 / 30 and gives 90, while 300 / 400 fits the upright photo and gives 0.
  const cases = [
    [quarter, { width: 400, height: 300, rotation: 90 }, 90],
    // Upright frames, of which one was turned by hand.
    [quarter, { width: 300, height: 400 }, 0],
    [quarter, { width: 300, height: 400, rotation: 90 }, 0],
    [quarter, { width: 400, height: 300, rotation: 270 }, 0],
    [half, { width: 400, height: 300, rotation: 180 }, 180],
    [half, { width: 400, height: 300 }, 0],
    [await photo(1), { width: 400, height: 300, rotation: 90 }, 0],
  ] as const;
  for (const [bytes, frame, turn] of cases)
    assert.equal(
      turnByFrame(frame, () => bytes),
      turn,
      JSON.stringify(frame),
    );
});
