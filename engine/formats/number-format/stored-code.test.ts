import assert from 'node:assert/strict';
import { test } from 'node:test';
import { canonicalNumberFormat } from './stored-code.ts';

test('typed codes are stored as other programs store them', () => {
  const cases: [typed: string, stored: number | string, currency?: string][] = [
    ['0.00', 2],
    ['0 (0)', '0\\ \\(0\\)'],
    ['0.00E+00', 11],
    ['#,##0 "a b";-0', '#,##0\\ "a b";\\-0'],
    ['d, mmm yyyy', 'd\\,\\ mmm\\ yyyy'],
    ['$#,##0', '"€"#,##0', '€'],
    ['[Red]_(0', '[Red]_(0'],
  ];
  for (const [typed, stored, currency] of cases) {
    const expected = typeof stored === 'number' ? { id: stored } : { code: stored };
    assert.deepEqual(canonicalNumberFormat(typed, currency), expected, typed);
  }
});
