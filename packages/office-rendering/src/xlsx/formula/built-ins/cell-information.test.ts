/*
 * Checks CELL and INFO by calculating small formulas over three input cells. Several calls are
 * joined with & so that one text shows them all: $B$2, row 2 and column 2 read $B$222.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

test('CELL tells of a cell what others see', () => {
  checkFormulas(
    [
      ['CELL("address",B2)&CELL("row",B2:C9)&CELL("col",B2)', '$B$222'],
      ['CELL("contents",A1)', 12.5],
      ['CELL("Format",A1)&CELL("format",A2)&CELL("format",Z9)', 'C2D1G'],
      ['CELL("type",A1)&CELL("type",A3)&CELL("type",Z9)', 'vlb'],
      ['CELL("prefix",A3)&CELL("protect",A3)', "'1"],
      ['CELL("row")', 500],
      ['CELL("colour",A1)', '#VALUE!'],
      ['INFO("numfile")', 1],
    ],
    { cells: { A1: '$12.50', A2: '1-Mar-24', A3: 'text' } },
  );
});
