/*
 * Runs the criteria functions through `checkFormulas` on small sheets and compares each formula's
 * result with an expected value. The first two tests share one set of cells, whose column A mixes
 * a number, a text that reads as that number, words, a truth value, an error, a blank and an empty
 * text. The last test calls `criteriaHits` directly, since what is kept of a range shows in no
 * result.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';
import { Arr } from '#xlsx/formula/values/arr.ts';
import { criteriaHits } from './matching-cells.ts';

/**
 * A7 has no entry and is blank, while A9 holds an empty text: "" finds both, "=" only A7.
 */
const cells = {
  A1: '1',
  A2: "'1",
  A3: 'Apple',
  A4: 'apricot',
  A5: 'TRUE',
  A6: '#N/A',
  A8: '5',
  A9: '=""',
  B1: '10',
  B2: '20',
  B3: '30',
  B4: 'text',
  B5: '50',
  B6: '60',
  B7: '70',
  B8: '#DIV/0!',
};

// Equality with 1 finds A1 and the text in A2, but ">=1" finds the numbers A1 and A8. In the whole
// column seven cells are filled otherwise, which leaves 1,048,576 - 7 = 1,048,569 for "".
test('criteria choose cells by value, order, pattern and blankness', () => {
  checkFormulas(
    [
      ['COUNTIF(A1:A9,1)', 2],
      ['COUNTIF(A1:A9,"=1")', 2],
      ['COUNTIF(A1:A9,">=1")', 2],
      ['COUNTIF(A1:A9,"<>1")', 7],
      ['COUNTIF(A1:A9,"ap*")', 2],
      ['COUNTIF(A1:A9,"<>ap*")', 7],
      ['COUNTIF(A1:A9,">apple")', 1],
      ['COUNTIF(A1:A9,"APPLE")', 1],
      ['COUNTIF(A1:A9,TRUE)', 1],
      ['COUNTIF(A1:A9,"#N/A")', 1],
      ['COUNTIF(A1:A9,"")', 2],
      ['COUNTIF(A1:A9,"=")', 1],
      ['COUNTIF(A1:A9,"<>")', 8],
      ['COUNTIF(A1:A9,Z1)', 0],
      ['COUNTIF(A:A,"")', 1_048_569],
      ['COUNTIF(A1:A9,{1;5})', [[2], [1]]],
    ],
    { cells },
  );
});

test('values of matching cells are added, averaged and compared', () => {
  checkFormulas(
    [
      ['SUMIF(A1:A9,1,B1)', 30],
      ['SUMIF(A1:A9,">4")', 5],
      ['SUMIF(A1:A9,5,B1:B9)', '#DIV/0!'],
      ['SUMIF(A1:A9,"apricot",B1:B9)', 0],
      ['SUMIFS(B:B,A:A,"a*",B:B,">10")', 30],
      ['SUMIFS(B1:B9,A1:A8,1)', '#VALUE!'],
      ['COUNTIFS(A1:A3,1,B1:B4,1)', '#VALUE!'],
      ['COUNTIFS(A1:A9,1,B1:B9)', '#VALUE!'],
      ['AVERAGEIF(A1:A9,"zebra",B1:B9)', '#DIV/0!'],
      ['AVERAGEIFS(B1:B9,A1:A9,1)', 15],
      ['MAXIFS(B1:B9,A1:A9,1)', 20],
      ['MINIFS(B1:B9,A1:A9,"zebra")', 0],
    ],
    { cells },
  );
});

test('a range whose sheet is gone isn’t searched, but errors in cells are passed over', () => {
  const gone = ['#REF!', 'Nosuch!A1:A9'];
  const calls = [
    ['COUNTIF(?,1)', 2],
    ['COUNTIFS(A1:A4,1,?,1)', 2],
    ['SUMIF(?,1)', 2],
    ['SUMIF(A1:A4,1,?)', 2],
    ['SUMIFS(?,A1:A4,1)', 2],
    ['AVERAGEIF(?,1)', 1],
    ['MATCH(1,?,0)', 1],
    ['XMATCH(1,?)', 1],
    ['XLOOKUP(1,?,?,"not found")', 1],
    ['LOOKUP(1,?)', 1],
    ['VLOOKUP(1,?,1,FALSE)', 1],
  ] as const;
  const cells = { A1: '1', A2: '=NA()', A3: '1', A4: 'x' };
  for (const [call, result] of calls) {
    const cases = gone.map(range => [call.replaceAll('?', range), '#REF!'] as const);
    checkFormulas([[call.replaceAll('?', 'A1:A4'), result], ...cases], { cells });
  }
  // A range of one cell arrives as its bare value, here an error, and must still be told from a
  // range that is gone.
  checkFormulas([['COUNTIF(A2,1)', 0]], { cells });
});

// Both lists have 400 cells because ranges under 256 are never kept.
test('what a range keeps of earlier criteria gives the same cells', () => {
  const texts = Arr.column(Array.from({ length: 400 }, (_, at) => ['red', 'Green', at][at % 3]));
  const numbers = Arr.column(Array.from({ length: 400 }, (_, at) => at % 7));
  const ask = (first: Arr, second: Arr) =>
    [
      [first, 'green', second, '>3'],
      [first, 'red', second, '<2'],
      [second, 3],
    ].map(args =>
      Array.from(
        criteriaHits(
          args.map(value => ({ value, fromRef: value instanceof Arr })),
          0,
        ).places,
      ),
    );
  // The copies have data arrays of their own, and kept answers hang on the data array, so nothing
  // is shared with the originals.
  const fresh = ask(Arr.column([...texts.data]), Arr.column([...numbers.data]));
  // Several rounds are needed: an order such as ">3" gets its mask only when a kept range is asked
  // it a second time, and a later round reads that mask.
  for (let round = 0; round < 4; round++) assert.deepEqual(ask(texts, numbers), fresh);
});
