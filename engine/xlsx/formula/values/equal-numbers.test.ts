/*
 * Checks that a computed sum and the decimal it looks like count as equal in formulas, in filter
 * conditions and in conditional format rules. The first test runs formulas over a small grid of
 * cells; the second hands one binary sum straight to the filter test and the rule test, which have
 * to give the same answers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';
import type { Rule } from '#xlsx/conditional/read-rules.ts';
import { ruleHolds, type TestedCell } from '#xlsx/conditional/rule-tests.ts';
import { conditionTest } from '#xlsx/filters/conditions.ts';

const cells = {
  A1: '1.1',
  A2: '2.2',
  A3: '=SUM(A1:A2)',
  C1: '0',
  C2: '0.1',
  C3: '0.2',
  D1: '0.2',
  D2: '0.1',
  D3: '0',
};

test('sums that look the same are equal, wherever values are compared', () => {
  // 1-0.9 is 0.09999999999999998 in binary, just below 0.1. Compared exactly, the ascending MATCH
  // would stop at the 0 in C1 and give 1 instead of 2.
  checkFormulas(
    [
      ['A3=3.3', true],
      ['A3>3.3', false],
      ['A3<=3.3', true],
      ['A3<>3.3', false],
      ['0.1+0.2+0.3=0.6', true],
      ['SUMPRODUCT(--(A1:A3=A1+A2))', 1],
      ['SWITCH(A3,3.3,"balanced","off")', 'balanced'],
      ['MATCH(1-0.9,C1:C3,1)', 2],
      ['MATCH(1-0.9,C1:C3,0)', 2],
      ['MATCH(1-0.9,D1:D3,-1)', 2],
      ['VLOOKUP(1-0.9,C1:C3,1)', 0.1],
      // A rest is no zero, and a digit that shows counts.
      ['1*(0.1+0.2-0.3)=0', false],
      ['1=1.0000000000001', false],
    ],
    { cells },
  );
});

test('filters and conditional formats agree', () => {
  const sum = 1.1 + 2.2;
  const holds = (operator: Parameters<typeof conditionTest>[0]['operator']) =>
    conditionTest({ operator, value: '3.3' })(sum, '3.3');
  assert.deepEqual([holds('equal'), holds('greaterThan'), holds('lessThanOrEqual')], [true, false, true]);
  const marks = (operator: string) =>
    ruleHolds(
      { type: 'cellIs', operator } as Rule,
      { value: sum, formula: () => 3.3 } as unknown as TestedCell,
    );
  assert.deepEqual([marks('equal'), marks('greaterThan')], [true, false]);
});
