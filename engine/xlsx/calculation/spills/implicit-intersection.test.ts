/*
 * Checks both directions between a stored plain formula and its text with "@": inputText has to
 * show the mark where one cell is taken of several, and typing that text has to store the plain
 * formula again. The tests put a formula in place without typing it, read its text, clear the cell
 * and enter the text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('formulas of before arrays could spill show what they do, and entered so anywhere they stay plain', () => {
  const values = [1, 2, 3, 4].map(row => `<row r="${row}"><c r="A${row}"><v>${row * 10}</v></c></row>`);
  const editor = new WorkbookEditor(
    parseXlsx(sheetFile({ One: `<sheetData>${values.join('')}</sheetData>` })),
  );
  const sheet = editor.book.sheets[0].id;
  // All are calculated in C2, so a range in column A gives its cell in row 2: A1:A4*2 is 20*2,
  // while SUM(A1:A4) still adds up to 100.
  const cases: [stored: string, shown: string, value: number][] = [
    ['A1:A4*2', '=@A1:A4*2', 40],
    ['SUM(A1:A4*2)', '=SUM(@A1:A4*2)', 40],
    ['SUM(A1:A4)', '=SUM(A1:A4)', 100],
    ['SUMPRODUCT(A1:A4*2)', '=SUMPRODUCT(A1:A4*2)', 200],
    ['IF(A:A>15,A:A,0)', '=IF(@A:A>15,@A:A,0)', 20],
    ['INDEX(A1:A4,3)', '=INDEX(A1:A4,3)', 30],
    ['INDEX(A1:A4,A1/5)+1', '=@INDEX(A1:A4,A1/5)+1', 21],
    ['A1:INDEX(A:A,4)+1', '=@A1:INDEX(A:A,4)+1', 21],
    ['ABS(ROW(A2:A3))', '=ABS(@ROW(A2:A3))', 2],
    ['_xlfn.XLOOKUP(20,A1:A4,A1:A4)', '=XLOOKUP(20,A1:A4,A1:A4)', 20],
    ['SUM(IFERROR(A1:A4,0))', '=SUM(IFERROR(@A1:A4,0))', 20],
    // Within a total, all values of an array count, but an IF that stands for one value decides by the first of them.
    [
      'SUM(ABS(IF(FREQUENCY(A1:A4,A1:A2)>1,5,7))+FREQUENCY(A1:A4,A1:A2))',
      '=SUM(ABS(IF(@FREQUENCY(A1:A4,A1:A2)>1,5,7))+FREQUENCY(A1:A4,A1:A2))',
      25,
    ],
    ['MyMacro(A1:A4)+[0]!Other', '=@MyMacro(A1:A4)+[0]!Other', Number.NaN],
  ];
  for (const [stored, shown, value] of cases) {
    const put = () => {
      // Typing "=1" only makes a cell to copy; putCell then swaps in the stored formula, which
      // typing would have interpreted first.
      setInput(editor, sheet, 2, 3, '=1');
      const cell = editor.sheet(sheet).cells.at(2, 3)!;
      editor.transact('', () => editor.putCell(sheet, { ...cell, formula: stored, uncached: true }));
      return editor.sheet(sheet).cells.at(2, 3)!;
    };
    const text = inputText(editor, put(), editor.sheet(sheet));
    assert.equal(text, shown);
    // Emptied first, so that what is checked below comes from the typed text alone.
    setInput(editor, sheet, 2, 3, '');
    setInput(editor, sheet, 2, 3, text);
    const cell = editor.sheet(sheet).cells.at(2, 3)!;
    // An array mark here would mean that the text was taken for a formula that spills.
    assert.deepEqual([cell.formula, cell.array], [stored, undefined]);
    // NaN stands for a case without an expected result, where only the text and the stored form
    // count.
    if (!Number.isNaN(value)) assert.equal(cell.value, value, stored);
  }
});

test('a total over an array shows no "@", since it means the same typed today', () => {
  const editor = new WorkbookEditor(
    parseXlsx(
      sheetFile({
        One: `<sheetData><row r="1"><c r="A1"><v>3</v></c><c r="B1"><v>3</v></c>
          <c r="C1"><f>SUM(IF(FREQUENCY(A1:B1,A1:B1)&gt;0,1))</f></c></row></sheetData>`,
      }),
    ),
  );
  const sheet = editor.book.sheets[0].id;
  const cell = () => editor.sheet(sheet).cells.at(1, 3)!;
  const text = inputText(editor, cell(), editor.sheet(sheet));
  // SUM makes one value of the whole array, so nothing is cut down to a single cell.
  assert.equal(text, '=SUM(IF(FREQUENCY(A1:B1,A1:B1)>0,1))');
  editor.calculate();
  // Both values are 3, so FREQUENCY counts 2, 0 and 0, and only the first adds a 1.
  assert.equal(cell().value, 1);
  setInput(editor, sheet, 1, 3, '');
  setInput(editor, sheet, 1, 3, text);
  assert.equal(cell().value, 1);
});
