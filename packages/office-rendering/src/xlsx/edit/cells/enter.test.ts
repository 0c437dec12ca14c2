/*
 * Types texts into cells of a small workbook made in memory and checks what is stored, what is
 * shown and what the cell offers for editing again. Each test opens its own editor, so no state
 * passes between them. Edits go through setInput, setArrayInput and formatRange, and results are
 * read back through the editor. Besides plain entry, the tests cover refusals: unreadable
 * formulas, parts of an array and protected cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { formatCell as shownText } from '#xlsx/display/cell-text.ts';
import { type EditorOptions, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { setArrayInput, setInput } from './enter.ts';
import { formatRange } from './format.ts';
import { inputText } from './input-text.ts';

function opened(content = '<sheetData/>', options: EditorOptions = {}) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content })), options);
  const sheet = editor.book.sheets[0];
  // Asks the editor for the sheet on every call, so that it sees the cells after the latest edit
  // and not those from when the workbook was opened.
  const at = (address: string) => editor.sheet(sheet).cells.get(address);
  const enter = (address: string, text: string) => {
    const { row, column } = position(address);
    setInput(editor, sheet, row, column, text);
  };
  const shown = (address: string) => {
    const cell = at(address);
    return cell ? shownText(cell) : '';
  };
  return { editor, sheet, at, enter, shown };
}

test('typed texts become what they look like, with the format that they imply', () => {
  const { editor, at, enter, shown } = opened();
  // Typed text, shown text, and the text offered for editing where it differs from the typed one.
  // The leading sign in "- see below" and "+2*3" doesn't make a formula of them.
  const cases: [string, string, string?][] = [
    ['12', '12'],
    ['12.5%', '12.50%', '12.5%'],
    ['3/4/2024', '3/4/2024'],
    ['$1,234.5', '$1,234.50', '1234.5'],
    ["'007", '007'],
    ['true', 'TRUE', 'TRUE'],
    ['#n/a', '#N/A', '#N/A'],
    ['- see below', '- see below'],
    ['=1+1', '2'],
    ['+2*3', '+2*3'],
  ];
  for (const [typed, text, again = typed] of cases) {
    // All cases share B2, and a cell keeps the format that an earlier entry implied. Without
    // emptying and resetting it, the percent format of one case would change how the next is read
    // and shown.
    enter('B2', '');
    formatRange(
      editor,
      1,
      { top: 2, left: 2, bottom: 2, right: 2 },
      { numberFormat: 'General', quotePrefix: false },
    );
    enter('B2', typed);
    assert.equal(shown('B2'), text, typed);
    assert.equal(inputText(editor, at('B2')), again, typed);
  }
});

test('cells keep their format, and formats decide what is text', () => {
  const { editor, sheet, at, enter, shown } = opened();
  formatRange(editor, sheet, { top: 1, left: 1, bottom: 1, right: 1 }, { numberFormat: '@' });
  enter('A1', '=1+1');
  assert.equal(at('A1')?.value, '=1+1');
  // Covers the column from its first row to its last, so the format is stored for the column and
  // B9 gets it without having existed before.
  formatRange(editor, sheet, { top: 1, left: 2, bottom: 1048576, right: 2 }, { numberFormat: '0%' });
  enter('B9', '5');
  // Typing 5 into a percent cell means 0.05; a stored 5 would show as 500%.
  assert.equal(shown('B9'), '5%');
  enter('C1', '1/2/2024');
  enter('C2', '=C1+1');
  // C2 has no format of its own and shows a date because its formula refers to one.
  assert.equal(shown('C2'), '1/3/2024');
});

test('a formula that can’t be read is refused in words, and nothing changes', () => {
  const { editor, enter } = opened();
  const before = editor.book;
  // Unfinished formulas, open brackets and quotes, and wrong numbers of arguments, also inside
  // another function.
  for (const text of ['=1+', '=SUM(1', '="a', '=(1,2', '=SUM()', '=1+IF(A2)', '=SUM(ABS(1,2))'])
    assert.throws(() => enter('A1', text), UserFacingError);
  // Compares identity: a refused entry must leave the very same book object, not an equal copy.
  assert.equal(editor.book, before);
  assert.equal(editor.undoLabel, undefined);
});

test('an array formula changes only as a whole', () => {
  const { editor, sheet, at, enter } = opened();
  enter('A1', '2');
  // Three rows take an array of two: 2*1 and 2*2 fill C1 and C2, and C3 has no counterpart, hence
  // #N/A.
  setArrayInput(editor, sheet, { top: 1, left: 3, bottom: 3, right: 3 }, '=A1*{1;2}');
  assert.deepEqual(
    ['C1', 'C2', 'C3'].map(address => at(address)?.value),
    [2, 4, '#N/A'],
  );
  assert.throws(() => enter('C2', '5'), /part of an array/);
  enter('A1', '3');
  // The array is calculated again as a whole when A1 changes: 3*2.
  assert.equal(at('C2')?.value, 6);
});

test('locked cells of a protected sheet are refused', () => {
  const protectedSheet =
    '<sheetData/><sheetProtection sheet="1"/><protectedRanges><protectedRange name="In" sqref="B1:B2"/></protectedRanges>';
  const { editor, sheet, at, enter } = opened(protectedSheet);
  assert.throws(() => enter('A1', '1'), /protected/);
  // Formatting is refused for the sheet as such, before any single cell is looked at.
  assert.throws(
    () => formatRange(editor, sheet, { top: 1, left: 1, bottom: 1, right: 1 }, { wrap: true }),
    /protected/,
  );
  enter('B1', '1');
  assert.equal(at('B1')?.value, 1);
});

test('formulas and numbers are typed as the region writes them', () => {
  const { editor, at, enter } = opened('<sheetData/>', { locale: 'de-DE' });
  enter('A1', '1,5');
  // In this region the comma marks decimals and the semicolon separates arguments, so this adds
  // 1.5 and 0.5.
  enter('A2', '=SUM(A1;0,5)');
  assert.equal(at('A2')?.value, 2);
  assert.equal(inputText(editor, at('A2')), '=SUM(A1;0,5)');
  assert.equal(inputText(editor, at('A1')), '1,5');
});
