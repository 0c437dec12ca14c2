/*
 * Checks fitting, capacity and coverage against numbers that can be worked out by hand, without
 * building a deck.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { coverage } from './deck-quality.ts';
import { assessBlockFit, computeCharCapacity, sampleBullets } from './text-capacity.ts';

const block = { heightPt: 30, lines: 1, maxLineHeightPt: 30, maxLineInkPt: 24, maxLineWidthRawPt: 100 };

test('a block of text fits as long as nobody sees that it doesn’t', () => {
  const box = { innerHeightPt: 15, outerHeightPt: 20 };
  // The room is max(20, min(30, 20 + 30)) = 30: a whole line.
  const one = assessBlockFit(block, box);
  assert.deepEqual([one.overflows, one.fillPct], [false, 100]);
  // Ink of 24 leaves a grace of 6, so the room is 26 and 4 stick out.
  assert.equal(assessBlockFit(block, { ...box, inkBounded: true }).overflowHeightPt, 4);
  const four = assessBlockFit(
    { ...block, heightPt: 120, lines: 4 },
    { innerHeightPt: 50, outerHeightPt: 60 },
  );
  assert.deepEqual([four.overflows, four.overflowLines], [true, 2]);
  assert.equal(assessBlockFit(block, { ...box, widthPt: 90 }).overflowsWidth, true);
});

test('a box holds as many characters as can be set in it', () => {
  // A line takes 20 * 1.2 = 24, so ten need 240; an eleventh would reach 264, beyond 250. A tenth
  // is then taken off for safety.
  const box = { fontName: 'Arial', fontPt: 20, innerWidthPt: 400, innerHeightPt: 240, outerHeightPt: 250 };
  const prose = computeCharCapacity(box);
  assert.ok(prose > 300 && prose < 500, String(prose));
  // Ten lines of ten letters.
  assert.equal(computeCharCapacity(box, undefined, { perBulletChars: 10 }), 90);
  assert.equal(computeCharCapacity({ ...box, innerWidthPt: 1, wordWrap: false }), 1);
  // Lengths below 4 are raised to 4, and the last bullet gets the rest.
  assert.deepEqual(
    sampleBullets(10, 3)
      .split('\n')
      .map(line => line.length),
    [4, 4, 2],
  );
});

test('coverage counts what lies within the margins once', () => {
  const half = { left: 4, top: 4, width: 46, height: 92 };
  // The edge at 50 falls into column 16, which counts too: 17 columns.
  assert.equal(coverage([half, half], 100, 100), Math.round((17 / 32) * 100));
  assert.equal(coverage([{ left: 0, top: 0, width: 100, height: 100 }], 100, 100), 100);
  assert.equal(coverage([{ left: 0, top: 0, width: 3, height: 100 }], 100, 100), 0);
});
