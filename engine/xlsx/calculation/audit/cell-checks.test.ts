/*
 * Enters cells in an empty sheet and compares the marks that failedCheck gives them with the
 * expected ones. The checking helper returns the editor together with a function that lists marked
 * cells in the order they were given. Some tests edit between two such lists, to see marks go. The
 * last one reads its texts from sheet XML instead of entering them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { convertToNumbers, ignoreCheck, includeNumbers } from '#xlsx/edit/cells/checked-cells.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { failedCheck } from './cell-checks.ts';

function checking(cells: Readonly<Record<string, string>>, locale = 'en-US') {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale });
  for (const [address, text] of Object.entries(cells)) {
    const { row, column } = position(address);
    setInput(editor, 1, row, column, text);
  }
  // Takes the book from the editor at every call, so that a list made after an edit or an undo
  // shows the new state. Every address given must still hold a cell.
  const found = () => {
    const { book } = editor;
    const [sheet] = book.sheets;
    return Object.keys(cells).flatMap(address => {
      const { row, column } = position(address);
      const check = failedCheck({ book, sheet, locale }, sheet.cells.at(row, column)!);
      return check ? [`${address} ${check}`] : [];
    });
  };
  return { editor, found };
}

test('texts that were meant as numbers or dates are found in the writing of the region', () => {
  const texts = { A1: "'007", A2: "'1,234.5", A3: "'3.75", A4: "'1/2/25", A5: "'1/2/2025", A6: "'25-Jan-99" };
  // None of these is marked in en-US: a month and number without a third part, a sign without
  // digits, a date with dots, a real number, a number with a unit, and a group of two digits.
  const others = { B1: "'Jan 25", B2: "'-", B3: "'14.03.25", B4: '12', B5: "'12 kg", B6: "'1,23,4" };
  assert.deepEqual(checking({ ...texts, ...others }).found(), [
    'A1 numberStoredAsText',
    'A2 numberStoredAsText',
    'A3 numberStoredAsText',
    'A4 twoDigitTextYear',
    'A6 twoDigitTextYear',
  ]);
  assert.deepEqual(checking({ A1: "'3,75", A2: "'14.03.25" }, 'de-DE').found(), [
    'A1 numberStoredAsText',
    'A2 twoDigitTextYear',
  ]);
});

test('formulas are compared with what stands around them and around what they read', () => {
  // A3 is marked because A2 and A4 are copies of each other and it is not; the small b in A4 makes
  // no difference. A6 has nothing below it, so it isn't between two copies.
  const column = { A1: '=B1*2', A2: '=B2*2', A3: '=B3*3', A4: '=b4*2', A5: '=B5*2', A6: '=B6*9' };
  assert.deepEqual(checking(column).found(), ['A3 formula']);
  const whole = {
    E1: '=SUM($A:$A,1:1)',
    E2: '=SUM($A:$A,2:2)',
    E3: '=SUM($A:$A,2:2)',
    E4: '=SUM($A:$A,4:4)',
  };
  assert.deepEqual(checking({ ...whole, F1: '=MAX(B:B)', G1: '=MAX(B:B)', H1: '=MAX(D:D)' }).found(), [
    'E3 formula',
    'G1 formula',
  ]);
  // D9 stops at C3 although C4 holds a 3. F9 names no rows, so there is no line to extend.
  const sums = { C2: '1', C3: '2', C4: '3', D9: '=SUM(C2:C3)', E9: '=SUM(C2:C4)', F9: '=SUM(C:C)' };
  assert.deepEqual(checking(sums).found(), ['D9 formulaRange']);
  assert.deepEqual(checking({ A1: '=1/0', A2: '=NA()' }).found(), ['A1 evalError']);
});

test('numbers that a formula leaves out can be included; a date or one of several years above them is their heading', () => {
  // A5 misses the 7 in A4, but the dates in A1 and B1 end the search upwards. The 2025 in D1
  // counts as a heading because 2026 stands beside it.
  const month = {
    A1: '1/31/2025',
    A2: '5',
    A3: '6',
    A4: '7',
    A5: '=SUM($A$2:A3)',
    B1: '1/31/2025',
    B2: '5',
    B3: '6',
    B4: '=SUM(B2:B3)',
    D1: '2025',
    E1: '2026',
    D2: '5',
    D3: '6',
    D4: '=SUM(D2:D3)',
  };
  const { editor, found } = checking(month);
  assert.deepEqual(found(), ['A5 formulaRange']);
  includeNumbers(editor, 1, { row: 5, column: 1 });
  const total = editor.book.sheets[0].cells.at(5, 1);
  assert.deepEqual([total?.formula, total?.value, found()], ['SUM($A$2:A4)', 18, []]);
});

test('what is right so is marked no more, and texts become numbers', () => {
  const { editor, found } = checking({ A1: "'5", A2: "'x", A3: "'6" });
  ignoreCheck(editor, 1, [parseRange('A1:A2')], 'numberStoredAsText');
  assert.deepEqual(found(), ['A3 numberStoredAsText']);
  // Brings the mark of A1 back, so that the empty list at the end comes from the conversion and
  // not from the ignored area.
  editor.undo();
  convertToNumbers(editor, 1, [parseRange('A1:A3')]);
  const { cells } = editor.book.sheets[0];
  assert.deepEqual(
    [1, 2, 3].map(row => cells.valueAt(row, 1)),
    [5, 'x', 6],
  );
  assert.deepEqual(found(), []);
});

test('a text with a decimal point is a number in every region, and becomes that one', () => {
  const cells = ['3.75', '-12.5', '1.1.2026'].map(
    (text, at) => `<c r="A${at + 1}" t="str"><v>${text}</v></c>`,
  );
  const rows = cells.map((cell, at) => `<row r="${at + 1}">${cell}</row>`).join('');
  const book = parseXlsx(sheetFile({ One: `<sheetData>${rows}</sheetData>` }));
  const editor = new WorkbookEditor(book, { locale: 'de-DE' });
  const place = { book, sheet: book.sheets[0], locale: 'de-DE' };
  const failed = ['A1', 'A2', 'A3'].map(at => failedCheck(place, book.sheets[0].cells.get(at)!));
  // 3.75 fails the German pattern, where a point must precede three digits, but passes as digits
  // around one point. 1.1.2026 has two points and a year of four digits, so neither text check
  // applies.
  assert.deepEqual(failed, ['numberStoredAsText', 'numberStoredAsText', undefined]);
  convertToNumbers(editor, 1, [parseRange('A1:A3')]);
  const { cells: now } = editor.book.sheets[0];
  assert.deepEqual(
    ['A1', 'A2', 'A3'].map(at => now.get(at)?.value),
    [3.75, -12.5, '1.1.2026'],
  );
});
