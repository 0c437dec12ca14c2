/*
 * Runs a table of typed codes through canonicalNumberFormat and compares both the stored code and
 * the built-in id. Rows that name a locale also pass that region's money, so a typed "$" comes out
 * as its sign.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { canonicalNumberFormat } from './stored-code.ts';

test('typed codes are stored as other programs store them', () => {
  const redBelow = '$#,##0.00_);[Red]\\($#,##0.00\\)';
  const cases: [typed: string, code: string, id?: number, locale?: string][] = [
    ['0.00', '0.00', 2],
    ['0 (0)', '0\\ \\(0\\)'],
    ['0.00E+00', '0.00E+00', 11],
    ['#,##0 "a b";-0', '#,##0\\ "a b";\\-0'],
    ['0 Stück', '0\\ "Stück"'],
    ['0 days', '0\\ "days"'],
    ['0.00 "x', '0.00\\ "x"'],
    ['mm:ss.0', 'mm:ss.0', 47],
    ['[h]:mm', '[h]:mm'],
    ['d, mmm yyyy', 'd\\,\\ mmm\\ yyyy'],
    ['[Red]_(0', '[Red]_(0'],
    ['$#,##0', '#,##0\\ "€"', undefined, 'de-DE'],
    ['$0', '"€"0', undefined, 'de-DE'],
    [redBelow, '"$"#,##0.00_);[Red]\\("$"#,##0.00\\)', 8, 'en-US'],
    [redBelow, '#,##0.00\\ "€";[Red]\\-#,##0.00\\ "€"', 8, 'de-DE'],
    [redBelow, '"£"#,##0.00;[Red]\\-"£"#,##0.00', 8, 'en-GB'],
  ];
  for (const [typed, code, id, locale] of cases) {
    // Without a locale no money is passed, and a typed "$" would stay a bare "$".
    const stored = canonicalNumberFormat(typed, locale === undefined ? undefined : regionalMoney(locale));
    // A row without an id expects undefined, so it also fails if the code turns out to be a
    // built-in one.
    assert.deepEqual([stored.code, stored.id], [code, id], `${typed} ${locale}`);
  }
});
