/*
 * Pins down, as exact text, what formulas become when lines shift, sheets are renamed, deleted or
 * moved, or a block is turned. Nearly all tests run a table of cases through one rewriting
 * function and compare strings, so quotes and dollar signs count as much as the cells meant. The
 * tests share no state and can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { position } from '#xlsx/model/address.ts';
import { deleteSheetInFormula, moveSheetInFormula, renameSheetInFormula } from './rename-sheet.ts';
import { shiftFormula } from './shift-formula.ts';
import type { Shift } from './shift-range.ts';
import { formulaInRow, formulaTranslator } from './translate.ts';
import { turnedFormula } from './turn-formula.ts';

test('formulas follow inserted and deleted lines and cells', () => {
  // A negative `count` deletes from `at` on: with rows 5 to 7 gone, A4:A8 ends at 8 - 3 = 5. A
  // single cell pushed past the last row is lost, but a range is cut off there. A `band` moves a
  // range only if it spans its whole width.
  const cases: [Shift, string, string][] = [
    [{ axis: 'row', at: 5, count: -3 }, 'A5:A7', '#REF!'],
    [{ axis: 'row', at: 5, count: -3 }, 'A4:A8', 'A4:A5'],
    [{ axis: 'row', at: 5, count: -3 }, 'A6:A9', 'A5:A6'],
    [{ axis: 'row', at: 5, count: -3 }, '$A$9+A:A+Data!B6', '$A$6+A:A+Data!#REF!'],
    [{ axis: 'row', at: 3, count: 2 }, 'A3+SUM(A1:A3)+A2', 'A5+SUM(A1:A5)+A2'],
    [{ axis: 'row', at: 3, count: 2 }, 'A1048576', '#REF!'],
    [{ axis: 'row', at: 3, count: 2 }, 'A1:A1048576', 'A1:A1048576'],
    [{ axis: 'row', at: 3, count: 2 }, 'Other!A9+[1]Data!A9+"A9"', 'Other!A9+[1]Data!A9+"A9"'],
    [{ axis: 'column', at: 2, count: 1 }, 'A1:C1+1:1+B:B', 'A1:D1+1:1+C:C'],
    [{ axis: 'row', at: 1, count: 1, band: { start: 1, end: 4 } }, 'A1:D10', 'A2:D11'],
    [{ axis: 'row', at: 1, count: 1, band: { start: 2, end: 3 } }, 'A1:D10', 'A1:D10'],
    [{ axis: 'column', at: 1, count: -3, band: { start: 1, end: 10 } }, 'A:C', 'A11:C1048576'],
  ];
  for (const [shift, formula, shifted] of cases) {
    assert.equal(shiftFormula(formula, 'Data', 'data', shift), shifted, formula);
  }
  // A reference without a sheet belongs to the formula's own, here Other, so only the one with the
  // prefix moves.
  const shift: Shift = { axis: 'row', at: 1, count: 1 };
  assert.equal(shiftFormula('A1+Data!A1', 'Other', 'Data', shift), 'A1+Data!A2');
});

test('a formula reads the same in another row, whether it is taken apart or not', () => {
  const formulas = [
    'A5+$B$5*C$7',
    'SUM(A4:$A9,D:E)',
    'LOG10(a8)&"A8"',
    'Other!A9+A9',
    'A4#+1',
    'T_5+A10',
    '$4:5*A6',
    'A1',
  ];
  for (const formula of formulas) {
    // 2 ** 20 rows push every relative row off the sheet, and -3 takes A1 above it, so both ways
    // must agree on lost cells too.
    const inRows = [-3, 0, 1, 2 ** 20].map(rows => formulaInRow(formula, rows).toUpperCase());
    const apart = formulaTranslator(formula);
    assert.deepEqual(
      inRows,
      [-3, 0, 1, 2 ** 20].map(rows => apart(rows, 0).toUpperCase()),
      formula,
    );
  }
  // The loop only compares the two ways with each other; this fixes a result that both could get
  // wrong alike.
  assert.equal(formulaInRow('A5+$B$5*C$7', 2), 'A7+$B$5*C$7');
});

test('formulas follow renamed and deleted sheets', () => {
  const renamed: [string, string][] = [
    ["Jan!A1+'Jan'!B2", "'Quarter end'!A1+'Quarter end'!B2"],
    ['SUM(Jan:Mar!A1)', "SUM('Quarter end:Mar'!A1)"],
    ['Jan!Rate*[1]Jan!A1', "'Quarter end'!Rate*[1]Jan!A1"],
    ['A1&"Jan!"', 'A1&"Jan!"'],
  ];
  for (const [formula, result] of renamed) {
    assert.equal(renameSheetInFormula(formula, 'jan', 'Quarter end'), result);
  }
  // The order still holds the deleted sheet: its place, 0, is where the span steps on from, to
  // Feb.
  const order = ['Jan', 'Feb', 'Mar'];
  assert.equal(deleteSheetInFormula('Jan!A1+Feb!A1+Jan!Rate', 'Jan', order), '#REF!+Feb!A1+#REF!');
  assert.equal(deleteSheetInFormula('SUM(Jan:Mar!A1)', 'Jan', order), 'SUM(Feb:Mar!A1)');
});

test('a sum over sheets keeps to them when one of its ends moves past the other', () => {
  const tabs = ['In', 'Jan', 'Feb', 'Mar'];
  // Mar goes from behind Jan to before it, so the span ends at Feb, beside Mar's old place. In the
  // last case Jan still comes before Mar, and the span stays as written.
  const cases = [
    [
      'Mar',
      ['Mar', 'In', 'Jan', 'Feb'],
      "SUM(Jan:Mar!A1)+'Mar'!A1+Mar!Rate",
      "SUM(Jan:Feb!A1)+'Mar'!A1+Mar!Rate",
    ],
    ['Jan', ['In', 'Feb', 'Mar', 'Jan'], 'SUM(Jan:Mar!A1)', 'SUM(Feb:Mar!A1)'],
    ['Feb', ['Feb', 'In', 'Jan', 'Mar'], 'SUM(Jan:Feb!A1)', 'SUM(Jan!A1)'],
    ['Jan', ['Jan', 'In', 'Feb', 'Mar'], 'SUM(Jan:Mar!A1)', 'SUM(Jan:Mar!A1)'],
  ] as const;
  for (const [moved, after, formula, expected] of cases)
    assert.equal(moveSheetInFormula(formula, moved, tabs, after), expected);
});

test('formulas whose rows become columns keep their results', () => {
  // G1:J3, turned, begins at B20.
  const block = { top: 1, left: 7, bottom: 3, right: 10 };
  // Rows and columns swap their distance from the corner: H1, one column along, becomes B21, one
  // row down. A dollar sign goes with its line, so $G2 becomes C$20.
  const cases = [
    ['I1', 'B22', 'G1+H1', 'B20+B21'],
    ['I2', 'C22', 'SUM(G2:H2)', 'SUM(C20:C21)'],
    ['H2', 'C21', '$G2*H$1', 'C$20*$B21'],
    // What isn't turned along stays where it is, and so do fixed references.
    ['H2', 'C21', 'A2+$G$1+SUM(H2:H9)+SUM(H:H)+Data!H2', 'A2+$G$1+SUM(H2:H9)+SUM(H:H)+Data!H2'],
  ] as const;
  for (const [from, to, formula, turned] of cases) {
    assert.equal(turnedFormula(formula, { block, from: position(from), to: position(to) }), turned);
  }
  // With `oldSheet`, references that stay behind get its prefix, while G2, inside the block, needs
  // none.
  const elsewhere = { block, from: position('H2'), to: position('C21'), oldSheet: "'My list'" };
  assert.equal(turnedFormula('G2+A2', elsewhere), "C20+'My list'!A2");
});
