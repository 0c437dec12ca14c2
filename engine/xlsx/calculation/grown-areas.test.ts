/*
 * Checks sums and counts over ranges that share a fixed corner and get longer or shorter by a row
 * from one formula to the next. The results are compared with totals worked out apart from the
 * engine, after single edits and again after a full calculation.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('ranges that grow from row to row hold what plain ranges hold', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
  const [sheet] = editor.book.sheets;
  const count = 12;
  for (let row = 1; row <= count; row++) {
    setInput(editor, sheet, row, 1, String(row));
    // A column of formulas, so that the values are calculated while they are read.
    setInput(editor, sheet, row, 2, `=A${row}*2`);
    setInput(editor, sheet, row, 3, `=SUM($A$1:B${row})`);
    // The sum shrinks from row to row while the count beside it grows.
    setInput(editor, sheet, row, 4, `=SUM($A$1:B$${count - row + 1})+COUNTIF($B$1:B${row},">4")`);
  }
  // Row n adds n and 2n, so the first two rows give 3+6 = 9, which is 2*3*3/2.
  const total = (row: number) => (row * (row + 1) * 3) / 2;
  const check = (added: number) => {
    for (let row = 1; row <= count; row++) {
      const cells = editor.book.sheets[0].cells;
      const last = count - row + 1;
      assert.equal(cells.at(row, 3)?.value, total(row) + added, `C${row}`);
      // Column B passes 4 from row 3 on, hence row - 2. With 11 in A1, B1 is 22 and counts as
      // well, and the sums grow by 10+20.
      assert.equal(cells.at(row, 4)?.value, total(last) + added + Math.max(row - 2, 0) + (added ? 1 : 0));
    }
  };
  check(0);
  setInput(editor, sheet, 1, 1, '11');
  check(30);
  editor.calculate();
  check(30);
});

test('how often a value stood above is counted on from row to row', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
  const [sheet] = editor.book.sheets;
  const texts = ['a', '5', 'A', "'5", '', '0', 'b', '5', 'a', '', 'TRUE', 'a*', 'b', 'TRUE'];
  for (const [index, text] of texts.entries()) {
    const row = index + 1;
    setInput(editor, sheet, row, 1, text);
    setInput(editor, sheet, row, 2, `=COUNTIF($A$1:A${row},A${row})`);
  }
  const counted = () => texts.map((_, index) => editor.book.sheets[0].cells.at(index + 1, 2)?.value);
  // Case doesn't matter, the text 5 counts with the number, and an empty criterion counts zeros:
  // none by row 5, one by row 10. The a* is a pattern, which finds a, A, a and itself.
  const expected = [1, 1, 2, 2, 0, 1, 1, 3, 3, 1, 1, 4, 2, 2];
  assert.deepEqual(counted(), expected);
  editor.calculate();
  assert.deepEqual(counted(), expected);
  setInput(editor, sheet, 1, 1, 'b');
  assert.deepEqual(counted(), [1, 1, 1, 2, 0, 1, 2, 3, 2, 1, 1, 3, 3, 2]);
});
