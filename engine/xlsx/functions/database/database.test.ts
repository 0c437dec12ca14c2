/*
 * Checks the database functions on one small table, with criteria ranges that stand beside it on
 * the same sheet.
 */
import { test } from 'node:test';
import { checkFormulas } from '#test-support/formula-results.ts';

/**
 * C1 is the text 2024, not a number, and is found as a heading. The text in C4 sets the two counts
 * apart: DCOUNT gives 2, DCOUNTA 3.
 */
const table = {
  A1: 'Name',
  B1: 'Age',
  C1: "'2024",
  A2: 'Smith',
  B2: '40',
  C2: '10',
  A3: 'smooth',
  B3: '20',
  C3: '20',
  A4: 'Sm',
  B4: '30',
  C4: 'none',
  A5: 'Jones',
  B5: '50',
  C5: '40',
};

// Conditions in one row must all hold, while rows are alternatives. "Sm" finds what begins with
// it, 40 + 20 + 30 = 90, and the row "J*" adds 50 to make 140.
test('records are chosen by alternatives of conditions', () => {
  checkFormulas(
    [
      ['DSUM(A1:C5,"age",E1:E2)', 90],
      ['DSUM(A1:C5,2,E1:E3)', 140],
      ['DCOUNT(A1:C5,C1,E1:E2)', 2],
      ['DCOUNTA(A1:C5,3,E1:E2)', 3],
      ['DCOUNT(A1:C5,,E1:E2)', 3],
      ['DGET(A1:C5,"Age",G1:G2)', 30],
      ['DGET(A1:C5,"Age",E1:E2)', '#NUM!'],
      ['DMAX(A1:C5,"2024",I1:J2)', 20],
      ['DAVERAGE(A1:C5,"Age",E1:E1)', 35],
      ['DSUM(A1:C5,"Age",K1:K2)', 90],
      ['DSUM(A1:C5,"Age",L1:L2)', 50],
      ['DSUM(A1:C5,"Size",E1:E2)', '#VALUE!'],
      ['DSUM(A1:C5,0,E1:E2)', '#VALUE!'],
      ['DSUM(A1:C5,TRUE,E1:E2)', '#VALUE!'],
    ],
    {
      cells: {
        ...table,
        E1: 'Name',
        E2: 'Sm',
        E3: 'J*',
        G1: 'Name',
        G2: '="=Sm"',
        I1: 'Age',
        I2: '<50',
        J1: '2024',
        J2: '>10',
        // Formulas speak of the first record and are asked for each.
        K1: 'older',
        K2: '=B2>35',
        L1: 'by name',
        L2: '=AND(B2>AVERAGE($B$2:$B$5),Name<>"Smith")',
      },
    },
  );
});
