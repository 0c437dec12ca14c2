/*
 * Runs `evaluate` over a table of formulas, with whole results as well as texts that break off, go
 * on too long or hold unknown names.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { evaluate } from './formula.ts';

test('formulas of effects give numbers, and other texts nothing', () => {
  const names = { ppt_x: 0.5, ppt_w: 0.2, $: 0.5 };
  const cases: readonly [string, number | undefined][] = [
    ['#ppt_x-sin(pi*$)/3', 0.5 - 1 / 3],
    ['0-#ppt_w/2', -0.1],
    ['(-#ppt_w/2)', -0.1],
    ['1+#ppt_w*2^2', 1.8],
    ['max(1, min(3,2)) - -1', 3],
    ['.5', 0.5],
    ['hidden', undefined],
    ['1+', undefined],
    ['2)', undefined],
    ['ppt_x; 1', undefined],
  ];
  for (const [text, expected] of cases) {
    const value = evaluate(text, names);
    // `undefined` passes through `&&` unrounded; numbers are compared to nine decimals, which
    // hides floating-point remains.
    assert.equal(value && Math.round(value * 1e9), expected && Math.round(expected * 1e9), text);
  }
});
