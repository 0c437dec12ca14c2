/*
 * Feeds typed texts to parseNumeric and checks the value together with the implied format. The
 * first table covers numbers, fractions and times, the second dates in the order of several
 * regions, and a closing list holds texts that must not become dates.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialFromYmd } from '#formats/dates/serials.ts';
import { parseNumeric } from './typed-number.ts';

test('typed numbers are read with the format that they imply', () => {
  // Each row holds text, value, format and locale. An undefined value means that the text is no
  // number; an undefined format beside a value means General.
  const cases: [string, number | undefined, string?, string?][] = [
    ['1234.5', 1234.5],
    ['(1,234.50)', -1234.5, '#,##0.00'],
    ['12.5%', 0.125, '0.00%'],
    ['$-5', -5, '"$"#,##0'],
    ['1 1/2', 1.5, '# ?/?'],
    ['1 5/16', 1.3125, '# ??/??'],
    ['CHF 5.50', 5.5, '[$CHF] #,##0.00', 'de-CH'],
    ['1’234', 1234, '#,##0', 'de-CH'],
    ['12,50 zł', 12.5, '#,##0.00 "zł"', 'pl-PL'],
    ['1 1/0', undefined],
    ['1,23', undefined],
    ['1234,567', undefined],
    ['1.5e3', 1500, '0.00E+00'],
    ['4111111111111119', 4111111111111110],
    ['1.234,5', 1234.5, '#,##0.00', 'de-DE'],
    ['1 234,5', 1234.5, '#,##0.00', 'fr-FR'],
    ['1,5', 1.5, undefined, 'sv-SE'],
    ['1.5', undefined, undefined, 'fr-FR'],
    ['1.5', undefined, undefined, 'sv-SE'],
    ['12:30 am', 30 / 1440, 'h:mm AM/PM'],
    ['13:00 pm', undefined],
    ['25:00', 25 / 24, '[h]:mm:ss'],
    ['5 pm', 17 / 24, 'h:mm AM/PM'],
    ['1:30.5', 90.5 / 86_400, 'mm:ss.0'],
    ['1:30,25', 90.25 / 86_400, 'mm:ss.0', 'de-DE'],
    ['4 a', 4 / 24, 'h:mm AM/PM'],
    ['4A', undefined],
    ['11P', undefined],
    ['1.2.3', undefined],
    ['abc', undefined],
    ['', undefined],
  ];
  for (const [text, value, format, locale] of cases) {
    const read = parseNumeric(text, 1900, locale);
    // Exact equality holds for times because both sides divide once and the ratios are the same:
    // 1800 / 86 400 and 30 / 1440 round to one and the same double.
    assert.equal(read?.value, value, text);
    assert.equal(read?.format, format, text);
  }
});

test('typed dates follow the order of the region', () => {
  const cases: [string, string, number, number, number, string?][] = [
    ['1/2/25', 'en-US', 2025, 1, 2],
    ['1/2/25', 'en-GB', 2025, 2, 1],
    ['1.2.25', 'de-DE', 2025, 2, 1],
    ['2024-02-29', 'en-US', 2024, 2, 29],
    ['2/29/1900', 'en-US', 1900, 2, 29],
    ['5-Jan-24', 'en-US', 2024, 1, 5, 'd-mmm-yy'],
    ['5/Jan/2024', 'en-US', 2024, 1, 5, 'd-mmm-yy'],
    ['Jan 5, 2024', 'en-US', 2024, 1, 5, 'd-mmm-yy'],
    ['5. März 1931', 'de-DE', 1931, 3, 5, 'd-mmm-yy'],
    ['Jan-2024', 'en-US', 2024, 1, 1, 'mmm-yy'],
  ];
  // Dates typed in digits alone share one format, so only rows with a month's name or another form
  // give theirs.
  for (const [text, locale, year, month, day, format = 'm/d/yyyy'] of cases) {
    const read = parseNumeric(text, 1900, locale);
    // The parser builds its serials with the same function, so this checks which part was taken
    // for year, month and day, not the serials themselves.
    assert.equal(read?.value, serialFromYmd(1900, year, month, day), `${text} in ${locale}`);
    assert.equal(read?.format, format, text);
  }
  for (const text of ['2/30/2024', '13/13/2024', '1/2/3/4', 'Foo 5', '5 Marzipan']) {
    assert.equal(parseNumeric(text), undefined, text);
  }
});
