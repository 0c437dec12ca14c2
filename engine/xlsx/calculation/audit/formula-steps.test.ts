/*
 * Steps through formulas on a small workbook and compares the text shown at each stage. The
 * stepping helper puts the formula under test in A9 of the first sheet, beside the cells that it
 * reads, and story evaluates until nothing is next. The second sheet holds one formula, which the
 * last test enters and leaves again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { FormulaSteps, marker } from './formula-steps.ts';

function stepping(cells: Readonly<Record<string, string>>) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', 'Q1 Plan': '<sheetData/>' })));
  setInput(editor, 2, 1, 1, '=3+4');
  for (const [address, text] of Object.entries(cells)) {
    // Takes addresses with a single capital letter only: B1 gives row 1 and column 66 - 64 = 2.
    setInput(editor, 1, Number(address.slice(1)), address.charCodeAt(0) - 64, text);
  }
  const [sheet] = editor.book.sheets;
  return new FormulaSteps(editor.book, sheet, sheet.cells.at(9, 1)!);
}

/** The formula before each step, with what is next in angle brackets. */
function story(steps: FormulaSteps): string[] {
  const lines: string[] = [];
  for (;;) {
    const { text, next } = steps.shown();
    // The marker shows where the next part stands, even when the same text occurs twice in the
    // formula.
    lines.push(text.replace(marker, `<${next}>`));
    if (next === undefined) return lines;
    steps.evaluate();
  }
}

test('a formula is calculated part by part, innermost first, and only the branch that was chosen', () => {
  const numbers = { A1: '5', B1: '2', A2: "'7", A3: '4' };
  // A chosen branch that is an operation keeps parentheses, hence (B1*2) and later a step from (4)
  // to 4. The empty C7 becomes 0 beside the plus sign.
  const cases: [string, string[]][] = [
    [
      '=IF(A1>0,B1*2,1/0)',
      [
        'IF(<A1>>0,B1*2,1/0)',
        'IF(<5>0>,B1*2,1/0)',
        '<IF(TRUE,B1*2,1/0)>',
        '(<B1>*2)',
        '(<2*2>)',
        '<(4)>',
        '4',
      ],
    ],
    ['=IF(FALSE,1)', ['<IF(FALSE,1)>', 'FALSE']],
    [
      '=(1+2)*LET(x,2,x*3)',
      ['(<1+2>)*LET(x,2,x*3)', '<(3)>*LET(x,2,x*3)', '3*<LET(x,2,x*3)>', '<3*6>', '18'],
    ],
    // Texts among numbers don't count in a range, so that it stays one until it is added up.
    [
      '=SUM(A1:A3,ROUND(B1,0))+C7',
      [
        'SUM(A1:A3,ROUND(<B1>,0))+C7',
        'SUM(A1:A3,<ROUND(2,0)>)+C7',
        '<SUM(A1:A3,2)>+C7',
        '11+<C7>',
        '<11+0>',
        '11',
      ],
    ],
    ['=SUM(OFFSET(A1,0,0,3))&"a""b"', ['<SUM(OFFSET(A1,0,0,3))>&"a""b"', '<9&"a""b">', '"9a""b"']],
  ];
  for (const [formula, expected] of cases)
    assert.deepEqual(story(stepping({ ...numbers, A9: formula })), expected);
});

test('the formula of a cell that is next can be looked into', () => {
  const steps = stepping({ A9: "=2*'Q1 Plan'!A1" });
  assert.equal(steps.shown().canStepIn, true);
  steps.stepIn();
  const { sheet, text, next, canStepIn, canStepOut } = steps.shown();
  // The text is the marker alone because 3+4 is the whole formula. It can't be entered further, as
  // it is no reference to a cell.
  assert.deepEqual([sheet, text, next, canStepIn, canStepOut], ['Q1 Plan', marker, '3+4', false, true]);
  // Calculates the waiting reference in A9 as well, so the story goes on from 2*7.
  steps.stepOut();
  assert.deepEqual(story(steps), ['<2*7>', '14']);
});
