/*
 * Checks the lookups from two sides: formulas are evaluated over one small sheet, and findExact is
 * called directly on a longer list. The second test compares searches without an index to searches
 * with one, and for that it relies on the memory findExact keeps of the arrays it has met.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';
import { Arr } from '#xlsx/formula/values/arr.ts';
import { findExact } from './exact-search.ts';
import { vectorOf } from './vectors.ts';

test('values are looked up in tables, lists and whole columns', () => {
  // The text among the rising numbers of column A makes sorted searches step over it. Z1 isn't set
  // and serves as the blank key.
  const cells = {
    A1: '1',
    A2: '3',
    A3: 'x',
    A4: '7',
    B1: 'one',
    B2: 'three',
    B3: 'ex',
    B4: 'seven',
    D1: 'k1',
    D2: 'k2',
    E1: '10',
    E2: '20',
  };
  checkFormulas(
    [
      ['VLOOKUP(3,A1:B4,2,FALSE)', 'three'],
      ['VLOOKUP(5,A1:B4,2)', 'three'],
      ['VLOOKUP("X*",A1:B4,2,)', 'ex'],
      ['VLOOKUP(5,A1:B4,2,FALSE)', '#N/A'],
      ['VLOOKUP(3,A1:B4,2.99,0)', 'three'],
      ['VLOOKUP(3,A1:B4,3,0)', '#REF!'],
      ['VLOOKUP(3,A1:B4,0.9,0)', '#VALUE!'],
      ['VLOOKUP(3,A1:B4,"b",0)', '#REF!'],
      ['HLOOKUP("b",{"a","b";1,2},2,FALSE)', 2],
      ['LOOKUP(5,A1:A4,B1:B4)', 'three'],
      ['LOOKUP(2,{1,2,3;4,5,6})', 5],
      ['LOOKUP(0,A1:A4)', '#N/A'],
      ['MATCH(5,{1,3,"x",7},1)', 2],
      ['MATCH(5,{7,5,3},-1)', 2],
      ['MATCH("a~*",{"ab","A*"},0)', 2],
      ['MATCH(1,A1:B4,0)', '#N/A'],
      ['XMATCH(4,{1,3,5,3},-1)', 2],
      ['XMATCH(4,{1,3,5,3},-1,-1)', 4],
      ['XMATCH("a?c",{"x","ABC"},2)', 2],
      ['XMATCH("a?c",{"x","ABC"})', '#N/A'],
      ['XMATCH(5,{1,3,5,7},0,2)', 3],
      ['XMATCH(4,{7,5,3,1},1,-2)', 2],
      ['XMATCH(4,{7,5,3,1},-1,-2)', 3],
      ['XMATCH(1,{1,2},3)', '#VALUE!'],
      ['XLOOKUP("k2",D1:D2,E1:E2)', 20],
      ['XLOOKUP("k3",D1:D2,E1:E2,"none")', 'none'],
      ['XLOOKUP(3,A1:A4,A1:B4)', [[3, 'three']]],
      ['XMATCH(Z1,A:A)', 5],
      ['XLOOKUP(Z1,A:A,B:B)+0', 0],
      ['SUM(XLOOKUP(1,A1:A4,B1:B4):XLOOKUP(7,A1:A4,A1:A4))', 11],
      ['XMATCH(Z1,D:D)', 3],
      ['XMATCH(Z1,D:D,0,-1)', 1_048_576],
      ['MATCH(Z1,D:D,0)', '#N/A'],
      ['XLOOKUP(1,D1:D2,E1:E3)', '#VALUE!'],
      ['ADDRESS(1,16384)', '$XFD$1'],
      ['ADDRESS(2,3,4,FALSE)', 'R[2]C[3]'],
      ['ADDRESS(1,1,1,TRUE,"")', '!$A$1'],
      ['ADDRESS(1,1,1,TRUE,"My Sheet")', "'My Sheet'!$A$1"],
      ['ADDRESS(2,3,2,TRUE,"[Book1]Sheet1")', '[Book1]Sheet1!C$2'],
      ['ADDRESS(0,1)', '#VALUE!'],
    ],
    { cells },
  );
});

test('an index finds what a plain search finds', () => {
  // With 200 elements the list is above the 64 from which an index is considered. Texts and
  // numbers both repeat, so a last place can differ from the first.
  const values = Array.from({ length: 200 }, (_, at) => (at % 3 === 0 ? `k${at % 40}` : (at % 50) / 10));
  // K12 differs from its element by case and 0.1 + 0.2 from 0.3 by a rounding error; the text
  // none, true and 17 don't occur.
  const wanted = ['K12', 'k39', 'none', 0.3, 0.1 + 0.2, 4.9, true, 17];
  // Each search gets its own copy of the array, so no array is met twice and none gets an index.
  const plain = wanted.map(each => findExact(each, vectorOf(Arr.column([...values]))!, false, true));
  const list = vectorOf(Arr.column(values))!;
  // The first of these searches only makes the array known, and the second builds the index that
  // the compared searches then use.
  for (const each of wanted) findExact(each, list, false, true);
  assert.deepEqual(
    wanted.map(each => findExact(each, list, false, true)),
    plain,
  );
});
