/*
 * Checks reading and writing of lengths against the unit and decimal sign in force, which are
 * shared stores that the first test sets as it goes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decimalSign, lengthText, lengthUnit, readLength, regionalUnit, usualLengths } from './lengths.ts';

test('typed lengths are in the unit in force, unless they name another', () => {
  // Each length here names its unit, so the one in force doesn't matter.
  const cases: [string, number | undefined][] = [
    ['12pt', 12],
    [' 2,54 CM ', 72],
    ['25.4mm', 72],
    ['-1 in', -72],
    ['.5"', 36],
    ['wide', undefined],
    ['', undefined],
  ];
  for (const [text, points] of cases) assert.equal(readLength(text), points, text);
  for (const [unit, points] of [
    ['in', 216],
    ['cm', (3 * 72) / 2.54],
  ] as const) {
    lengthUnit.set(unit);
    assert.ok(Math.abs(readLength('3')! - points) < 1e-9);
    for (const sign of ['.', ','] as const) {
      // What is offered must come back unchanged after reading, with either sign.
      decimalSign.set(sign);
      for (const length of usualLengths()) assert.equal(lengthText(readLength(length)!), length);
    }
  }
});

test('a region measures in one unit, whatever its language', () => {
  // Plain `en` counts as `en-US`, its likeliest region.
  for (const locale of ['en', 'en-US', 'es-US']) assert.equal(regionalUnit(locale), 'in', locale);
  for (const locale of ['en-CA', 'en-GB', 'de']) assert.equal(regionalUnit(locale), 'cm', locale);
});
