/*
 * Evaluates a table of formulas against one small sheet and compares each result with the value
 * beside it. A2 is left out of the cells and so is blank, which the rows about blanks rely on.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

test('truth values are combined, and kinds of values told apart', () => {
  // Joining results with & lets one row check several at once, as each becomes text.
  checkFormulas(
    [
      ['AND(1,0)', false],
      ['XOR(TRUE,TRUE,TRUE)', true],
      ['AND(A1:A2)', '#VALUE!'],
      ['OR(A1:A4)', '#N/A'],
      ['AND("x",TRUE)', '#VALUE!'],
      ['SWITCH(A2,FALSE,"no",0,"zero")&SWITCH(A2,"","empty")&SWITCH("a","A",1)', 'zeroempty1'],
      ['ISBLANK(A2)&ISBLANK("")', 'TRUEFALSE'],
      ['ISERR(A4)&ISNA(A4)&ISERROR(1/0)', 'FALSETRUETRUE'],
      ['ISEVEN(-2.9)&ISODD("3")', 'TRUETRUE'],
      ['ISEVEN(TRUE)', '#VALUE!'],
      ['N("5")&N(TRUE)&T(5)&T("a")', '01a'],
      // Of cells the first one counts, of an array each element.
      ['N(A3:A4)&SUM(N(A3:A3={1,2}),N({1,2}))', '14'],
      ['TYPE({1,2})&TYPE("a")&TYPE(A4)', '64216'],
      ['ERROR.TYPE(A4)&ERROR.TYPE(#NULL!)', '71'],
      ['ERROR.TYPE(1)', '#N/A'],
    ],
    { cells: { A1: 'text', A3: '1', A4: '#N/A' } },
  );
});
