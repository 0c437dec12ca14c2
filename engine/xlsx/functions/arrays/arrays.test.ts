/*
 * Runs formulas over one small table of cells and compares each result with the one listed beside
 * it. A nested array stands for the rows of an array result, a text such as '#CALC!' for an error.
 * The first test covers lines that are chosen or ordered, the second arrays that are generated or
 * change their shape. Both read the same `cells`, so a changed cell changes expected results in
 * both.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

/**
 * "b" and "B" differ only in case, A3 is left blank, and B1 equals B4: this gives ties, blanks and
 * duplicates to the cases below.
 */
const cells = { A1: 'b', A2: 'a', A4: 'B', B1: '1', B2: '2', B3: '3', B4: '1' };

// The large sum shows that columns are filtered even with more rows than a sheet has columns: row
// r keeps 3r-2 and 3r, which add up to 1,200,020,000 over 20,000 rows.
test('lines are filtered, sorted and made unique', () => {
  checkFormulas(
    [
      [
        'FILTER(A1:B4,B1:B4>1)',
        [
          ['a', 2],
          [null, 3],
        ],
      ],
      ['FILTER({1,2,3},{1,0,1})', [[1, 3]]],
      ['SUM(FILTER(SEQUENCE(20000,3),{1,0,1}))', 1_200_020_000],
      ['FILTER(A1:B4,B1:B4>9,"none")', 'none'],
      ['FILTER(A1:B4,B1:B4>9)', '#CALC!'],
      ['FILTER(A1:B4,B1:B3>9)', '#VALUE!'],
      ['SORT(A1:A4)', [['a'], ['b'], ['B'], [null]]],
      ['SORT(A1:A4,,-1)', [['b'], ['B'], ['a'], [null]]],
      [
        'SORT(A1:B4,{2,1},{-1,1})',
        [
          [null, 3],
          ['a', 2],
          ['b', 1],
          ['B', 1],
        ],
      ],
      ['SORT(A1:B4,{1,2},{1,-1,1})', '#VALUE!'],
      ['SORT({3,1,2},,,TRUE)', [[1, 2, 3]]],
      ['SORTBY(A1:A4,B1:B4,-1)', [[null], ['a'], ['b'], ['B']]],
      ['UNIQUE(A1:A4)', [['b'], ['a'], [null]]],
      ['UNIQUE(A1:A4,,TRUE)', [['a'], [null]]],
      ['UNIQUE(B:B,,TRUE)', [[2], [3]]],
    ],
    { cells },
  );
});

// Random results can be compared here because the lowest and highest number are both 1.
test('arrays are made, joined, cut and laid out anew', () => {
  checkFormulas(
    [
      [
        'SEQUENCE(2,2,5,-1)',
        [
          [5, 4],
          [3, 2],
        ],
      ],
      ['SEQUENCE(0)', '#CALC!'],
      ['SEQUENCE(-1)', '#VALUE!'],
      ['RANDARRAY(1,2,1,1,TRUE)', [[1, 1]]],
      ['RANDARRAY(1,1,1.2,1.8,TRUE)', '#VALUE!'],
      [
        'HSTACK({1;2},3)',
        [
          [1, 3],
          [2, '#N/A'],
        ],
      ],
      [
        'VSTACK({1,2},3)',
        [
          [1, 2],
          [3, '#N/A'],
        ],
      ],
      ['TOCOL({1,2;3,4},,TRUE)', [[1], [3], [2], [4]]],
      ['TOROW(A1:A4,1)', [['b', 'a', 'B']]],
      ['TOCOL({1,#N/A},4)', '#VALUE!'],
      [
        'WRAPROWS({1,2,3},2,0)',
        [
          [1, 2],
          [3, 0],
        ],
      ],
      ['WRAPROWS({1,2,3},5)', [[1, 2, 3]]],
      [
        'WRAPCOLS({1,2,3},2)',
        [
          [1, 3],
          [2, '#N/A'],
        ],
      ],
      ['CHOOSEROWS(B1:B4,-1,2)', [[1], [2]]],
      ['CHOOSECOLS({1,2,3},{3,1})', [[3, 1]]],
      ['CHOOSEROWS(B1:B4,0)', '#VALUE!'],
      ['TAKE(B1:B4,-2)', [[3], [1]]],
      ['DROP({1,2;3,4},1,1)', [[4]]],
      ['DROP({1,2},1)', '#CALC!'],
      [
        'EXPAND({1,2},2,,"-")',
        [
          [1, 2],
          ['-', '-'],
        ],
      ],
      [
        'TRANSPOSE({1,2;3,4})',
        [
          [1, 3],
          [2, 4],
        ],
      ],
    ],
    { cells },
  );
});
