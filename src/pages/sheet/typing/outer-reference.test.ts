/*
 * Pins the text that names cells of another workbook: quoted folder, bracketed file and sheet,
 * then absolute addresses.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { outerReference } from './outer-reference.ts';

// Only straight apostrophes are doubled, so the curly one in a folder stays; without a path, no
// folder precedes the brackets.
test('cells of another workbook are named with its file, for good', () => {
  const cases = [
    [
      { name: 'Prices.xlsx', filePath: '/home/ann/Prices.xlsx' },
      'One!B2',
      "'/home/ann/[Prices.xlsx]One'!$B$2",
    ],
    [
      { name: 'a.xlsx', filePath: 'C:\\Ann’s\\a.xlsx' },
      "'My Sheet'!A1:B9",
      "'C:\\Ann’s\\[a.xlsx]My Sheet'!$A$1:$B$9",
    ],
    [{ name: 'Book1' }, "'Ann''s'!C:C", "'[Book1]Ann''s'!$C:$C"],
  ] as const;
  for (const [book, reference, expected] of cases) assert.equal(outerReference(book, reference), expected);
});
