/*
 * Builds token streams by hand and checks the text that formulaText makes of them, or the error
 * that it throws. One shared context supplies the sheets, linked books and names, and the tokens
 * point into its lists by number, so reordering those lists changes what the cases mean. The cases
 * cover ordinary formulas, references that count from a cell, and input that has to be refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { double, joined } from '#test-support/documents/old-workbook.ts';
import { type FormulaContext, relativeTo } from './context.ts';
import { formulaText } from './formula-text.ts';

/**
 * Entries of xtis are used by position: 3 carries the mark of a deleted sheet and reads as #REF!,
 * 4 leads to the add-in, 5 to the second sheet of the linked book, and 6 to a kind of link that is
 * refused. Defined names count from 1 in tokens, so long(3) means Local.
 */
const context: FormulaContext = {
  xtis: [
    { supBook: 0, first: 0, last: 0 },
    { supBook: 0, first: 0, last: 2 },
    { supBook: 0, first: 2, last: 3 },
    { supBook: 0, first: 0xffff, last: 0xffff },
    { supBook: 1, first: 0xfffe, last: 0xfffe },
    { supBook: 2, first: 1, last: 1 },
    { supBook: 3, first: 0, last: 0 },
  ],
  supBooks: [
    { kind: 'self', names: [] },
    { kind: 'addIn', names: [{ name: 'EOMONTH' }] },
    { kind: 'book', names: [], sheets: ['Old', 'Q1 data'], link: 1 },
    { kind: 'other', names: [] },
  ],
  sheetNames: ['Jan', 'Feb', 'Mar', 'Q1 data'],
  names: [{ name: 'Rate' }, { name: '_xlfn.IFERROR' }, { name: 'Local', sheet: 3 }],
  sheet: 0,
};

/**
 * The row comes before the column. Without flag bits in the column both are absolute, so cell(1,
 * 1) reads as $B$2.
 */
const cell = (row: number, col: number) => joined(word(row), word(col));
const area = (top: number, bottom: number, left: number, right: number) =>
  joined(word(top), word(bottom), word(left), word(right));
/**
 * Both flag bits of a column field at once: 0x8000 makes the row relative, 0x4000 the column.
 */
const relative = 0xc000;
const none = new Uint8Array();

test('old formulas read as new workbooks write them', () => {
  // Side data for the array case. Its four values stand row by row, as the wanted text shows them,
  // and the quote inside a"b has to come out doubled.
  const values = joined(
    1,
    word(1),
    1,
    double(1.5),
    2,
    word(3),
    0,
    'a"b',
    4,
    1,
    0,
    0,
    0,
    0,
    0,
    0,
    0,
    16,
    0x2a,
    0,
    0,
    0,
    0,
    0,
    0,
    0,
  );
  // In the first case 0x44 pushes A1 and then $B$2, 3 joins them with a plus sign, 0x15 adds the
  // parentheses, 0x14 turns 2 into 2%, and 5 multiplies.
  const cases: readonly (readonly [wanted: string, rgce: Uint8Array, rgcb?: Uint8Array])[] = [
    ['(A1+$B$2)*2%', joined(0x44, cell(0, relative), 0x44, cell(1, 1), 3, 0x15, 0x1e, word(2), 0x14, 5)],
    ['SUM($1:$5)', joined(0x25, area(0, 4, 0, 255), 0x19, 0x10, word(0))],
    ['SUM(A:C,)', joined(0x25, area(0, 65_535, relative, relative + 2), 0x16, 0x22, 2, word(4))],
    [
      'IF(Rate>=0.5,"yes",#N/A)',
      joined(
        0x43,
        long(1),
        0x1f,
        double(0.5),
        0x0c,
        0x19,
        2,
        word(0),
        0x17,
        3,
        0,
        'yes',
        0x1c,
        0x2a,
        0x22,
        3,
        word(1),
      ),
    ],
    [
      "Jan!$A$1&Jan:Mar!$A$1&'Mar:Q1 data'!$A$1",
      joined(0x3a, word(0), cell(0, 0), 0x3a, word(1), cell(0, 0), 8, 0x3a, word(2), cell(0, 0), 8),
    ],
    ["#REF!$A$1+'[1]Q1 data'!$A$1", joined(0x3a, word(3), cell(0, 0), 0x3a, word(5), cell(0, 0), 3)],
    ['EOMONTH(1,2)', joined(0x39, word(4), long(1), 0x1e, word(1), 0x1e, word(2), 0x42, 3, word(255))],
    ["'Q1 data'!Local", joined(0x43, long(3))],
    ['IFERROR(TRUE,1)', joined(0x43, long(2), 0x1d, 1, 0x1e, word(1), 0x42, 3, word(255))],
    ['{1.5,"a""b";TRUE,#N/A}', joined(0x60, new Uint8Array(7)), values],
  ];
  for (const [wanted, rgce, rgcb = none] of cases) assert.equal(formulaText(rgce, rgcb, context), wanted);
});

test('references that count from a cell go round the old sheet', () => {
  // Row field 0xffff and column byte 0xff both mean one step back. From row 4 and column 2 that is
  // B4; from the first cell it goes round to the last one, IV65536.
  const text = (row: number, col: number) =>
    formulaText(joined(0x4c, word(0xffff), word(relative | 0xff)), none, context, relativeTo(row, col));
  assert.deepEqual([text(4, 2), text(0, 0)], ['B4', 'IV65536']);
});

test('what new workbooks can’t say fails, and names what stopped it', () => {
  // The last case gives a plus sign only one operand, so the second pop finds the stack empty.
  const cases: readonly (readonly [Uint8Array, Uint8Array, RegExp])[] = [
    [joined(0x3a, word(6), cell(0, 0)), none, /external reference/],
    [joined(0x60, new Uint8Array(7)), joined(0, word(0), 9, double(0)), /array constant type 9/],
    [joined(0x60, new Uint8Array(7)), joined(3, word(0), 1, double(0)), /truncated array constant/],
    [joined(0x1e, word(1), 3), none, /damaged formula/],
  ];
  for (const [rgce, rgcb, wanted] of cases) assert.throws(() => formulaText(rgce, rgcb, context), wanted);
});
