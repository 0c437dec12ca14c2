/*
 * Checks the two halves of automatic numbering: how `formatAutoNumber` writes a value, and how
 * `ListCounter` keeps its count across levels, stops and changes of scheme.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatAutoNumber, ListCounter } from './auto-number.ts';

test('each scheme writes its numbers', () => {
  const cases: [string, number, string][] = [
    ['arabicPeriod', 3, '3.'],
    ['alphaLcParenR', 28, 'bb)'],
    ['romanUcParenBoth', 1994, '(MCMXCIV)'],
    ['circleNumDbPlain', 2, '②'],
    ['ea1ChsPeriod', 15, '十五.'],
    ['ea1ChsPlain', 1001, '一千零一'],
    ['ea1ChsPlain', 110, '一百一十'],
    ['thaiNumParenR', 10, '๑๐)'],
  ];
  for (const [scheme, value, text] of cases) assert.equal(formatAutoNumber(scheme, value), text, scheme);
});

test('a list goes on across its sub-lists, which begin anew', () => {
  const counter = new ListCounter();
  const count = (level: number, startAt?: number) => counter.next(level, 'arabicPeriod', startAt);
  // The counter keeps state, so the order of these calls matters.
  assert.deepEqual([count(0), count(1), count(1), count(0), count(1)], [1, 1, 2, 2, 1]);
  counter.skip(0);
  // Repeating the same start goes on with 6 instead of restarting, and so does leaving it out.
  assert.deepEqual([count(0, 5), count(0, 5), count(0)], [5, 6, 7]);
  assert.equal(counter.next(0, 'alphaLcPeriod'), 1);
});
