/*
 * Checks which typed formulas spillsArray takes for dynamic arrays, with pairs that differ in
 * little but fall on different sides.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { spillsArray } from './returns-array.ts';

test('a typed formula may spill where it calculates with more than one cell', () => {
  const book = parseXlsx(sheetFile({ Data: '<sheetData/>' }));
  // I20 lies outside the ranges in the formulas, and the sheet is empty: the answer comes from how
  // a formula is built, not from cell values.
  const place = { book, sheet: book.sheets[0].id, row: 20, column: 9 };
  const spilling = [
    'A1:A3',
    'LEN(A1:A3)',
    'SORT(A1:A3)',
    'SUM(A1:A3*2)',
    'VLOOKUP(A1:A2,A1:D3,2,0)',
    'XLOOKUP(2,A1:A3,B1:D3)',
    'XLOOKUP(2,A:A,B:D)',
    'XLOOKUP(A1:A2,A1:A3,B1:B3)',
    'XMATCH(A1:A2,A1:A3)',
    'INDEX(A1:D3,2,0)',
    'LET(x,A1:A3,x*2)',
    'ROW(1:3)',
    'SUM(ROW(A1:A3))',
    'COLUMN(A1:C1)',
    'OFFSET(A1,0,0,3)',
    'SUM(OFFSET(A1,A1:A3,0))',
    'SUM(INDIRECT(A1:A3))',
  ];
  const plain = [
    'A1',
    'SUM(A1:A3)',
    'SUMPRODUCT(A1:A3*2)',
    'XLOOKUP(2,A1:A3,B1:B3)',
    'XLOOKUP(2,A:A,B:B)',
    'SUM(XLOOKUP(2,A1:A3,B1:D3))',
    'INDEX(A1:D3,MATCH(1,A1:A3,0),2)',
    'COUNTIF(A1:A3,A1)',
    'ROW(A1:C1)',
    'COLUMN()',
    'SUM(OFFSET(A1:A3,1,0))',
    'SUM(INDIRECT("A1:A3"))',
  ];
  // One comparison covers both lists: a spilling formula that is missed leaves a gap, and a plain
  // one that is taken for an array appears at the end.
  const found = [...spilling, ...plain].filter(formula => spillsArray(formula, place));
  assert.deepEqual(found, spilling);
});
