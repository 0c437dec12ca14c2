/*
 * Checks the texts that values show by their format codes, from tables of cases. Most cases go
 * through the whole path of parsing, choosing a section and rendering, and are compared once the
 * marks for painting are out. The last test calls the General and formula texts directly, because
 * their width and their 15 digits can't be set by a code.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type DisplayOptions, formatNumberValueWithFill } from './display-text.ts';
import { formatGeneralFit, numberToText } from './general-text.ts';
import { withoutMarks } from './marks.ts';

type Case = [value: number | string | boolean, code: string, shown: string, options?: DisplayOptions];

function check(cases: readonly Case[]): void {
  for (const [value, code, shown, options] of cases) {
    // Fills vanish and blanks as wide as digits become plain spaces, so the four spaces behind "3"
    // by "# ?/?" are the separator and the hidden fraction.
    const text = withoutMarks(formatNumberValueWithFill(value, code, options));
    assert.equal(text, shown, `${value} by ${code}`);
  }
}

// Rounding works on 15 decimal digits, not on the binary value: 2.675 is stored slightly below the
// tie, yet its digits 2.67500000000000 round up to 2.68. A negative number that rounds to zero
// loses its minus.
test('numbers are rounded and punctuated as their code says', () => {
  check([
    [2.675, '0.00', '2.68'],
    [1.005, '0.00', '1.01'],
    [99.995, '0.00', '100.00'],
    [-0.001, '0.00', '0.00'],
    [1234567890123455, '0', '1234567890123450'],
    [1234567.891, '#,##0.00', '1,234,567.89'],
    [1234567.891, '#,##0.00', '1.234.567,89', { locale: 'de-DE' }],
    [1234.5, '0"."0', '123.5', { locale: 'de-DE' }],
    [12345678, '0.00,,"M"', '12.35M'],
    [0.256, '0.0%', '25.6%'],
    [123456789, '000-00-0000', '123-45-6789'],
    [0.5, '#.##', '.5'],
    [12.3, '.00', '12.30'],
    [1234.567, '_($* #,##0.00_);_($* (#,##0.00);_($* "-"??_);_(@_)', ' $1,234.57 '],
    [0, '_($* #,##0.00_);_($* (#,##0.00);_($* "-"??_);_(@_)', ' $-   '],
    [5, 'General" km"', '5 km'],
    [1, `0.${'0'.repeat(300)}`, `1.${'0'.repeat(300)}`],
    [true, '0.00', 'TRUE'],
  ]);
});

// Rounding may carry into the exponent, as 9.996 does, or into the whole number, as 0.999 does. A
// fixed denominator isn't reduced: 0.26 of 16 is about 4, so 12.26 shows 4/16.
test('exponents and fractions take their places', () => {
  check([
    [12345, '0.00E+00', '1.23E+04'],
    [1234.5, '00E+00', '12E+02'],
    [12345, '0E-0', '1E4'],
    [123456.789, '##0.0E+0', '123.5E+3'],
    [9.996, '0.00E+00', '1.00E+01'],
    [0, '0.0E+0', '0.0E+0'],
    [0, '##.#|e+|#', '00.|e|+0'],
    [123456.789, '#,%e-"x"#', '1%ex5'],
    [3, '# ?/?', '3    '],
    [3.5, '# ?/?', '3 1/2'],
    [0.75, '#\\x#/#', '3/4'],
    [1, '#\\x#/#', '1'],
    [1, '#\\x0/#', '1x0/1'],
    [0.75, '?\\x?/?', '  3/4'],
    [3.75, '#_#/#', '15 /4'],
    [0.333, '?/?', '1/3'],
    [Math.PI, '?/??', '311/99'],
    [0.999, '# ?/?', '1    '],
    [12.26, '# ??/16', '12  4/16'],
  ]);
});

// The minus goes only where the conditions leave a section nothing but negative numbers. After
// "[>0]" that holds, but after "[>=1000]" positive numbers remain, so -5 keeps its sign.
test('the section follows sign and conditions, and texts have their own', () => {
  check([
    [-5, '0;(0)', '(5)'],
    [0, '0;(0);"zero"', 'zero'],
    [50, '[<10]0;[>=100]0.0;0.00', '50.00'],
    [-5, '[>=1000]0.0,"K";0', '-5'],
    [-5, '[<0]0;[>5]0.0;0', '5'],
    [-5, '[>0]0;0', '5'],
    [7, '"a;b"0;0', 'a;b7'],
    ['abc', '0.00', 'abc'],
    ['abc', '0;0;0;"x"@', 'xabc'],
    ['abc', '_(@_)', 'abc'],
    [5, '@', '5'],
    [5, '[x;0', '[x'],
    [1, '0;0;0;@;0', '1'],
  ]);
});

/**
 * The locale gives names and punctuation; the other tag changes codes only along with a built-in
 * id. Without the id, "d-mmm-yy" stays "1-Mai-23".
 */
const german = { locale: 'de-DE', builtinDateLocale: 'de-DE' };

// Serial 60 is a February 29 that the year 1900 didn't have. 45000.999999 moves to the next day
// only when its time is shown and rounds up to midnight.
test('dates and times follow date system, language and region', () => {
  check([
    [60, 'm/d/yyyy', '2/29/1900'],
    [0, 'm/d/yyyy', '1/0/1900'],
    [45000.5, 'm/d/yyyy h:mm', '3/15/2023 12:00'],
    [45000.75, 'h:mm AM/PM', '6:00 PM'],
    [45000.75, 'h:mm am/pm', '6:00 PM'],
    [45000.75, 'h a/p', '6 p'],
    [1234567, ',0', ',1234567'],
    [23.75, '#\\:#=/=#', '23:3=/=4'],
    [45000, 'ddd d-mmm-yy', 'Wed 15-Mar-23'],
    [45000, '[$-407]mmmm', 'März'],
    [45000, '[$-407]d. mmm', '15. Mrz'],
    [45000, 'd-mmm', '15-Mar', { locale: 'ja-JP' }],
    [45002, 'm/d/yyyy', '17/03/2023', { builtinNumberFormat: 14, builtinDateLocale: 'en-GB' }],
    [45017, 'd-mmm', '01. Apr', { ...german, builtinNumberFormat: 16 }],
    [45047, 'd-mmm-yy', '01. Mai 23', { ...german, builtinNumberFormat: 15 }],
    [45047, 'd-mmm-yy', '1-Mai-23', german],
    [45047, '[$-F800]dddd, mmmm dd, yyyy', 'Montag, 1. Mai 2023', german],
    [45047, '[$-F800]dddd, mmmm dd, yyyy', 'lundi 1 mai 2023', { locale: 'fr-FR' }],
    [45047, '[$-F800]dddd, mmmm dd, yyyy', 'Monday, May 1, 2023'],
    [45017, 'd-mmm', '01-Apr', { builtinNumberFormat: 16, builtinDateLocale: 'en-GB' }],
    [45000.123456, 'mm:ss.00', '57:46.60'],
    [45000.123456, 'mm:ss.00', '57:46,60', german],
    [0.999999, 'h:mm:ss', '0:00:00'],
    [45000.999999, 'm/d/yyyy h:mm', '3/16/2023 0:00'],
    [45000.999999, 'm/d/yyyy', '3/15/2023'],
    [1.5, '[h]:mm:ss', '36:00:00'],
    [-0.5, '[h]:mm', '-12:00'],
    [Math.PI, '[h] "h" h mm', '75 h 75 23'],
    [0.5, 's:m', '0:0'],
    [-1, 'm/d/yyyy', '########'],
    [-1, 'm/d/yyyy', '-1/2/1904', { date1904: true }],
    [2958466, 'm/d/yyyy', '########'],
    [45000, 'd/m', '15.3', { dateSeparator: '.' }],
  ]);
});

test('General gives up digits before it gives up the number', () => {
  // 1.5E-09 wins over the fixed form, which nine decimals would round to 0.000000002; for 1e-9
  // both are exact, and a tie goes to the fixed form.
  const fitted: [number, number, string | undefined][] = [
    [1 / 3, 11, '0.333333333'],
    [123456789012, 11, '1.23457E+11'],
    [-0.5, 2, '-1'],
    [-0.5, 4, '-0.5'],
    [0.00001234, 11, '0.00001234'],
    [1e-9, 11, '0.000000001'],
    [1.5e-9, 11, '1.5E-09'],
    [0, 0, undefined],
  ];
  for (const [value, width, text] of fitted) assert.equal(formatGeneralFit(value, width), text);
  const whole: [number, string][] = [
    [1 / 3, '0.333333333333333'],
    [1e15, '1E+15'],
    [123456789012345, '123456789012345'],
    [0.1 + 0.2, '0.3'],
    [-1 / 30000, '-3.33333333333333E-05'],
  ];
  for (const [value, text] of whole) assert.equal(numberToText(value), text);
});
