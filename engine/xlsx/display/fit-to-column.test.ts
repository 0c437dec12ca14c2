/*
 * Fits cells into columns with made-up character widths, so the expected texts can be checked by
 * counting. A cell from cellOf goes through formatCellText, and its text then goes with a width to
 * fitCellText or expandFill.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Cell } from '#xlsx/model/cell.ts';
import { formatCellText } from './cell-text.ts';
import { expandFill, fitCellText } from './fit-to-column.ts';

const cellOf = (value: number | string, numberFormat: string) =>
  ({ value, valueType: typeof value === 'number' ? 'n' : 's', style: { numberFormat } }) as unknown as Cell;
/** Every character is one wide. */
const measure = (text: string) => text.length;

test('numbers are shortened or hidden, never cut', () => {
  // Width 5 leaves -0.333333 room for five digits: the try with six characters gives -0.333, which
  // is too wide, so the one with five gives -0.33. At width 1, 0.2 has no decimals left and
  // becomes 0.
  const cases: [number | string, string, number, string][] = [
    [123456.789, 'General', 6, '123457'],
    [123456.789, 'General', 3, '###'],
    [0.2, 'General', 1, '0'],
    [-0.333333, 'General', 5, '-0.33'],
    [1234.5, '0.00', 7, '1234.50'],
    [1234.5, '0.00', 6, '######'],
    ['a long text', 'General', 3, 'a long text'],
    [-1, 'm/d/yyyy', 12, '############'],
  ];
  for (const [value, code, width, shown] of cases) {
    const cell = cellOf(value, code);
    assert.equal(fitCellText(cell, formatCellText(cell), width, measure), shown, `${value} by ${code}`);
  }
});

test('a General number keeps all decimals that fit, since points are narrower than digits', () => {
  const narrow = (text: string) => [...text].reduce((sum, each) => sum + (/\d/.test(each) ? 1 : 0.5), 0);
  const cell = cellOf(-54420.22, 'General');
  assert.equal(fitCellText(cell, formatCellText(cell), 8, narrow), '-54420.22');
  // The whole text measures 7 digits and two halves, 8 in all. At 7.9 there is room for seven
  // digits, and the try with one character more, -54420.2, measures only 7.
  assert.equal(fitCellText(cell, formatCellText(cell), 7.9, narrow), '-54420.2');
  assert.equal(fitCellText(cell, formatCellText(cell), 6.9, narrow), '-54420');
});

test('a fill takes the room that the text leaves', () => {
  const text = formatCellText(cellOf(12, '$*-0'));
  assert.deepEqual(expandFill(text, 8, measure), { lead: '$-----', tail: '12' });
  assert.deepEqual(expandFill(text, 2, measure), { lead: '##', tail: '' });
});
