/*
 * Checks that `besideEachOther` sets every picture off from the one before it while keeping its
 * proportions and its place on the slide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { besideEachOther } from './picture-stairs.ts';

test('several pictures stay on the slide, and none is hidden by those after it', () => {
  const slide = { width: 960, height: 540 };
  const photo = { x: 156, y: 27, width: 648, height: 486 };
  const smaller = { x: 200, y: 60, width: 560, height: 420 };
  // Thirty photos would need 29 steps of 18, or 522; the limit of 135 leaves about 4.7 each, still
  // above the 1 asked for.
  const cases = [[photo, photo, photo], [smaller, photo], Array(30).fill(photo)] as const;
  for (const boxes of cases) {
    const placed = besideEachOther(slide, boxes);
    for (const [index, { x, y, width, height }] of placed.entries()) {
      const before = placed[index - 1];
      assert.ok(!before || (x > before.x + 1 && y > before.y + 1));
      assert.ok(x >= 0 && y >= 0 && x + width <= 960.01 && y + height <= 540.01);
      assert.ok(Math.abs(width / height - 4 / 3) < 1e-6);
    }
  }
});
