/*
 * Checks entries against stored validation rules, and the items that list rules offer. Both tests
 * start from the same small workbook, built as file text and parsed, so the reading of rules is
 * covered along with the judging. Sheet One carries the rules and two limits in H1 and H3, and
 * sheet Two holds the source of a list. The first test enters a text and asks which rule it
 * breaks; the second only reads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { brokenRule, listItems } from './check-input.ts';

/**
 * Formulas are numbered by position, so the first becomes formula1 and the second formula2.
 */
const rule = (sqref: string, attributes: string, ...formulas: readonly string[]) =>
  `<dataValidation sqref="${sqref}" showErrorMessage="1" ${attributes}>${formulas
    .map((formula, at) => `<formula${at + 1}>${formula}</formula${at + 1}>`)
    .join('')}</dataValidation>`;

/**
 * The first rule names no operator and so means between: whole numbers from 1 to the 10 in H1. Its
 * limit is absolute, while the custom rule's D1 and H1 move with the cell.
 */
const rules = [
  rule('A1:A9', 'type="whole"', '1', '$H$1'),
  rule('B1', 'type="list" allowBlank="1"', '"Yes, No,7,10%"'),
  rule('C1', 'type="list"', 'Two!$A$1:$A$5'),
  rule('D1:D9', 'type="custom"', 'D1&gt;H1'),
  rule('E1', 'type="textLength" operator="lessThanOrEqual"', '3'),
  rule('F1', 'type="decimal" operator="notBetween"', '1', '2'),
  rule('G1', 'type="decimal" operator="greaterThan"', '"no number"'),
];

function opened() {
  const cells =
    '<sheetData><row r="1"><c r="H1"><v>10</v></c></row><row r="3"><c r="H3"><v>5</v></c></row></sheetData>';
  const editor = new WorkbookEditor(
    parseXlsx(
      sheetFile({
        One: `${cells}<dataValidations>${rules.join('')}</dataValidations>`,
        Two: '<sheetData><row r="1"><c r="A1" t="str"><v>Red</v></c></row><row r="3"><c r="A3"><v>4</v></c></row></sheetData>',
      }),
    ),
  );
  return editor;
}

test('entries that break their rule are found', () => {
  // In row 3 the custom rule reads as D3>H3, and H3 holds 5, so 6 is taken and 4 is not. An empty
  // entry passes in B1, which allows blanks, but not in A1. H1 lies under no rule and takes
  // anything.
  const cases: readonly (readonly [row: number, column: number, text: string, isTaken: boolean])[] = [
    [1, 1, '10', true],
    [1, 1, '2.5', false],
    [5, 1, '11', false],
    [1, 1, '', false],
    [1, 2, '', true],
    [1, 2, 'yes', true],
    [1, 2, '7', true],
    [1, 2, '10%', true],
    [1, 2, 'maybe', false],
    [1, 3, 'RED', true],
    [1, 3, '4', true],
    [1, 3, '5', false],
    [1, 4, '11', true],
    [3, 4, '6', true],
    [3, 4, '4', false],
    [1, 5, 'abcd', false],
    [1, 6, '1.5', false],
    [1, 6, '3', true],
    [1, 7, '3', false],
    [1, 8, 'anything', true],
  ];
  for (const [row, column, text, isTaken] of cases) {
    // A new workbook for each case keeps earlier entries from influencing later ones.
    const editor = opened();
    // The text is entered before the check because the custom rule's formula refers to the very
    // cell being judged.
    setInput(editor, 1, row, column, text);
    const broken = brokenRule(editor.book, editor.book.sheets[0], row, column, text, 'en-US');
    assert.equal(broken === undefined, isTaken, `${text} in row ${row}, column ${column}`);
  }
});

test('lists offer what is written down or stands in cells', () => {
  const { book } = opened();
  const labels = (column: number) => listItems(book, book.sheets[0], 1, column)?.map(item => item.label);
  // Column 1 has a rule but no list, hence undefined. The source A1:A5 on sheet Two has only A1
  // and A3 filled, and the blanks between and after them offer nothing.
  assert.deepEqual([labels(1), labels(2), labels(3)], [undefined, ['Yes', 'No', '7', '10%'], ['Red', '4']]);
});
