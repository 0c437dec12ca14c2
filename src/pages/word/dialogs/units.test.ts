/*
 * Checks how typed lengths become points, with spaces, a decimal comma, capitals or no number at
 * all, and that the ribbon's own lengths survive the way there and back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inPoints, shownLength, typedLength, usualLengths } from './units.ts';

test('typed lengths are in the region’s unit, unless they name another', () => {
  const cases: [string | undefined, number | undefined][] = [
    ['12pt', 12],
    [' 2,54 CM ', 72],
    ['25.4mm', 72],
    ['1 in', 72],
    ['.5"', 36],
    ['wide', undefined],
    ['', undefined],
    [undefined, undefined],
  ];
  for (const [text, points] of cases) assert.equal(typedLength(text), points, text);
  // Without a unit the result depends on the region, 216 points for inches and about 85.04 for
  // centimeters, so no fixed number can stand here.
  assert.equal(typedLength('3'), inPoints(3));
});

test('what the ribbon shows can be typed', () => {
  for (const length of usualLengths) assert.equal(shownLength(typedLength(length)!), length);
});
