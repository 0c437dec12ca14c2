import assert from 'node:assert/strict';
import { test } from 'node:test';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { choiceOf, codeOf, firstChoice, type NumberCategory, symbolsFor } from './number-categories.ts';

const cases: readonly (readonly [string, NumberCategory, number, string])[] = [
  ['en-US', 'currency', 2, '"$"#,##0.00'],
  ['de-DE', 'currency', 2, '#,##0.00\\ "€"'],
  ['de-DE', 'currency', 0, '#,##0\\ "€"'],
  ['de-DE', 'accounting', 3, '_-* #,##0.000\\ "€"_-;\\-* #,##0.000\\ "€"_-;_-* "-"???\\ "€"_-;_-@_-'],
  ['en-GB', 'currency', 2, '"£"#,##0.00'],
];

test('money is that of the region unless another sign is chosen, and is found again in a cell', () => {
  for (const [locale, category, decimals, code] of cases) {
    const money = regionalMoney(locale);
    const choice = { ...firstChoice, category, decimals };
    assert.equal(codeOf(choice, 'General', money), code);
    assert.deepEqual(choiceOf(code, money), { ...choice, thousands: true });
    // Without a sign it is a plain number.
    for (const [symbol] of symbolsFor(money).slice(1)) {
      const other = { ...choice, thousands: true, symbol };
      assert.deepEqual(choiceOf(codeOf(other, 'General', money), money), other, `${locale} ${symbol}`);
    }
  }
});
