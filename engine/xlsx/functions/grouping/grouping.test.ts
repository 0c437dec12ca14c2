/*
 * Runs GROUPBY and PIVOTBY on one small table and compares whole results, headings and totals
 * included. The cases cover found, made and absent headers, the filter, sorting by a total, and
 * wrong arguments.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

/**
 * "pear" and "Pear" are there to fall into one group. The #N/A in the last row must come through a
 * sum, while COUNT passes over it.
 */
const cells = {
  A1: 'Fruit',
  B1: 'Year',
  C1: 'Sold',
  A2: 'pear',
  B2: '2024',
  C2: '5',
  A3: 'apple',
  B3: '2023',
  C3: '1',
  A4: 'Pear',
  B4: '2023',
  C4: '2',
  A5: 'apple',
  B5: '2023',
  C5: '#N/A',
};

test('rows are grouped with totals', () => {
  checkFormulas(
    [
      [
        'GROUPBY(A1:A4,C1:C4,SUM)',
        [
          ['Fruit', 'Sold'],
          ['apple', 1],
          ['pear', 7],
          ['Total', 8],
        ],
      ],
      [
        'GROUPBY(A2:A4,C2:C4,"_xlfn.sum",,-1,-2)',
        [
          ['Total', 8],
          ['pear', 7],
          ['apple', 1],
        ],
      ],
      [
        'GROUPBY(A2:B5,C2:C5,109,2,0,,{1;1;0;1})',
        [
          ['Field 1', 'Field 2', 'Value 1'],
          ['apple', 2023, '#N/A'],
          ['pear', 2024, 5],
        ],
      ],
      [
        'GROUPBY(A2:A5,C2:C5,COUNT,,0)',
        [
          ['apple', 1],
          ['pear', 2],
        ],
      ],
      ['GROUPBY(A2:A5,C2:C5,"x")', '#VALUE!'],
      ['GROUPBY(A2:A5,C2:C4,SUM)', '#VALUE!'],
      [
        'PIVOTBY(A2:A4,B2:B4,C2:C4,SUM)',
        [
          ['', 2023, 2024, 'Total'],
          ['apple', 1, '', 1],
          ['pear', 2, 5, 7],
          ['Total', 3, 5, 8],
        ],
      ],
    ],
    { cells },
  );
});
