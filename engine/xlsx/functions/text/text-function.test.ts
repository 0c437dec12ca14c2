/*
 * Checks the TEXT function, the short format codes behind CELL and the wildcard patterns by
 * calling their functions directly, without a formula around them. Each test runs through a table
 * of inputs and expected results and names the failing case in its message. Since formats depend
 * on the region, calls that need one run inside inFormulaLocale.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cellFormatInfo } from '#formats/number-format/cell-code.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { inFormulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { compilePattern } from '#xlsx/formula/values/wildcards.ts';
import { textFunction } from './text-function.ts';

test('TEXT shows values by codes as the region writes them', () => {
  // The fourth entry is the region and may be missing. 23:70 is one day and ten minutes, so h:mm
  // shows 0:10, whereas 25:70 isn't taken as a time and stays text.
  const cases: [number | string | boolean | null, string, string, string?][] = [
    [1234.5, '#,##0.00', '1,234.50'],
    [1234.5, '#.##0,00', '1.234,50', 'de-DE'],
    [45000, 'TT.MM.JJJJ', '15.03.2023', 'de-DE'],
    [0.5, 'Standard', '0,5', 'de-DE'],
    ['23:70', 'h:mm', '0:10'],
    ['25:70', 'h:mm', '25:70'],
    ['1:5.5', '[s].0', '65.5'],
    ['abc', '0;0;0;"<"@">"', '<abc>'],
    [null, '0', '0'],
    [-3, '', '-'],
    [true, '0', 'TRUE'],
    [-0.5, '[h]:mm', '-12:00'],
  ];
  for (const [value, code, shown, tag] of cases) {
    const text = inFormulaLocale({ tag, system: 1900 }, () => textFunction(value, code));
    assert.equal(text, shown, `${value} by ${code}`);
  }
  // A negative number has no date, so the code can't show it.
  assert.throws(() => textFunction(-1, 'm/d/yyyy'), FormulaError);
  assert.throws(
    () => inFormulaLocale({ tag: 'de-DE', system: 1900 }, () => textFunction(1, 'General')),
    FormulaError,
  );
});

test('CELL tells formats apart by short codes', () => {
  const codes: Record<string, string> = {
    '0.00': 'F2',
    '#,##0': ',0',
    '$#,##0_);[Red]($#,##0)': 'C0-',
    '0%': 'P0',
    '0.00E+00': 'S2',
    'd-mmm-yy': 'D1',
    'd-mmm': 'D2',
    'mmm-yy': 'D3',
    'm/d/yyyy': 'D4',
    'h:mm AM/PM': 'D7',
    'h:mm:ss': 'D8',
    '# ?/?': 'G',
    General: 'G',
    '(0)': 'F0()',
  };
  // The code itself is the message, so a failure tells which format was misread.
  for (const [code, info] of Object.entries(codes)) assert.equal(cellFormatInfo(code).code, info, code);
});

test('patterns match whole texts whatever their case', () => {
  // A tilde takes the meaning from the star behind it, and one at the very end stands for itself.
  const cases: [string, string, boolean][] = [
    ['a*c', 'ABC', true],
    ['a?c', 'ac', false],
    ['~*', '*', true],
    ['~*', 'x', false],
    ['abc~', 'abc~', true],
    ['*a*b*', 'xxaxxbxx', true],
    ['*a*b*', 'xxbxxaxx', false],
    ['', '', true],
  ];
  for (const [pattern, text, matches] of cases) {
    assert.equal(compilePattern(pattern).matches(text), matches, `${pattern} on ${text}`);
  }
});
