/*
 * Runs one table of pictures, numbers and expected texts through `pictureText`, among them signs,
 * sections after semicolons, quoted words and rounding.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pictureText } from './number-picture.ts';

test('pictures of fields show numbers, and all other signs as they are', () => {
  // With `xx`, digits beyond the places are dropped, so 1234 gives 34; a first `0` or `#` would
  // take them all. -0.04 under `0.0` rounds to zero and loses its minus.
  const cases: readonly (readonly [picture: string, value: number, text: string])[] = [
    ['$,0.00', 1234.5, '$1,234.50'],
    ['$,0.00', -1234.5, '-$1,234.50'],
    ['#,##0.00', 1234567.891, '1,234,567.89'],
    ['#,##0.00', -5, '-5.00'],
    ['# EUR', 15, '15 EUR'],
    ["0 'days'", 12, '12 days'],
    ["0 'days'", -12, '-12 days'],
    ['0%', 5, '5%'],
    ['0.00', 1.005, '1.01'],
    ['0.##', 2.5, '2.5'],
    ['0.##', 2, '2'],
    ['000', 7, '007'],
    ['xx', 1234, '34'],
    ['000-00-0000', 123456789, '123-45-6789'],
    ['+0;(0);none', 3, '+3'],
    ['+0;(0);none', -3, '(3)'],
    ['+0;(0);none', 0, 'none'],
    ['.00', 0.5, '.50'],
    ['0.0', -0.04, '0.0'],
    ['No. 0.', 3, 'No. 3.'],
  ];
  for (const [picture, value, text] of cases)
    assert.equal(pictureText(value, picture), text, `${picture} ${value}`);
});
