/*
 * Checks that number formats survive the way from a choice to a code and back. Money choices go
 * through `codeOf`, are compared with the expected code and are then recovered by `choiceOf`, for
 * the region's own sign and for the others on offer. Dates start from the listed codes, which are
 * formatted for one fixed day and must be recognised as dates again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { canonicalNumberFormat } from '#formats/number-format/stored-code.ts';
import { accountingFormat } from '#pages/sheet/view/dialogs/number-formats.ts';
import {
  choiceOf,
  codeOf,
  firstChoice,
  listedCodes,
  type NumberCategory,
  symbolsFor,
} from './number-categories.ts';

/**
 * Locale, kind, decimals and the code expected for the region's own sign. The German codes have
 * the sign behind the number after an escaped space.
 */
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
    assert.equal(codeOf(choice, 'General', locale), code);
    // `firstChoice` has no thousands separator, but money codes contain `#,##0`, from which
    // `choiceOf` reads true.
    assert.deepEqual(choiceOf(code, locale), { ...choice, thousands: true });
    // Without a sign it is a plain number.
    for (const [symbol] of symbolsFor(money).slice(1)) {
      const other = { ...choice, thousands: true, symbol };
      assert.deepEqual(choiceOf(codeOf(other, 'General', locale), locale), other, `${locale} ${symbol}`);
    }
    // Just the category is compared here, not the decimals or the sign.
    const stored = canonicalNumberFormat(accountingFormat, money).code;
    assert.equal(choiceOf(stored, locale).category, 'accounting', locale);
  }
});

test('dates are offered as the region writes them, and found again in a cell', () => {
  // Each text follows the order of the listed codes: seven common forms, then those that depend on
  // the region, then the date with its time. That makes twelve for German and British, eleven for
  // American.
  const regions = {
    'de-DE':
      '01.04.2027|Donnerstag, 1. April 2027|2027-04-01|01. Apr|01. Apr 27|Apr 27|April 2027|1. April 2027|1.4.2027|01.04.27|1.4.|01.04.2027 00:00',
    'en-GB':
      '01/04/2027|Thursday, 1 April 2027|2027-04-01|01-Apr|01-Apr-27|Apr-27|April 2027|1 April 2027|1/4/2027|01/04/27|1/4|01/04/2027 00:00',
    'en-US':
      '4/1/2027|Thursday, April 1, 2027|2027-04-01|1-Apr|1-Apr-27|Apr-27|April 2027|April 1, 2027|1/4/2027|01.04.2027|4/1/2027 0:00',
  };
  for (const [locale, shown] of Object.entries(regions)) {
    const codes = listedCodes('date', locale)!;
    // 46478 is the day number of 1 April 2027; it has no fraction, so the time shows as midnight.
    const texts = codes.map(code =>
      formatNumberValueWithFill(46478, code, {
        locale,
        builtinDateLocale: locale,
        builtinNumberFormat: builtInFormatId(code),
      }),
    );
    assert.equal(texts.join('|'), shown, locale);
    // The code with date and time is listed under time as well; it is found as a date because that
    // category comes first.
    for (const code of codes) assert.equal(choiceOf(code, locale).category, 'date', code);
  }
});
