/*
 * Checks how far intoSlide moves a copied frame, for slides that differ only in width.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { intoSlide } from './into-slide.ts';

test('shapes of a wide slide come to stand on a narrow one, and move no further than they have to', () => {
  const frame = { x: 800, y: 100, width: 100, height: 50 };
  const [wide, narrow] = [960, 720].map(width => ({ width, height: 540 })) as [Size, Size];
  // The first frame ends at 900, 180 beyond 720. The second ends 980 beyond but starts at 800, so
  // it stops at the left edge. The third ends at 700 and stays.
  const cases = [
    [frame, wide, narrow, -180],
    [{ ...frame, width: 900 }, wide, narrow, -800],
    [{ ...frame, x: 600 }, wide, narrow, 0],
    // Where both are as wide, what hangs over the side was meant to.
    [frame, narrow, narrow, 0],
  ] as const;
  for (const [frame, slide, size, x] of cases)
    assert.deepEqual(intoSlide({ frame, slide }, size), { x, y: 0 });
});

interface Size {
  readonly width: number;
  readonly height: number;
}
