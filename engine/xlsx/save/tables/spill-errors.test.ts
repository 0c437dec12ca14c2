/*
 * Saves an array formula whose way is blocked, checks the error markup in the cell and its rich
 * value, then reopens the file and clears the way. The reopened workbook must show the spill
 * error, not the stored `#VALUE!`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

test('an array without room is an error that older programs know, and spills once there is room', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // B3 lies within A1:B4, which the array needs. Once it is cleared, B4 shows the last number, 4 ×
  // 2 = 8, and A9 becomes 1 + 1 = 2.
  setInput(editor, 1, 3, 2, 'here');
  setInput(editor, 1, 1, 1, '=SEQUENCE(4,2)');
  setInput(editor, 1, 9, 1, '=A1+1');
  const file = saveWorkbook(editor.book, editor.saved);
  const again = new WorkbookEditor(parseXlsx(file));
  const text = (part: string) => new TextDecoder().decode(again.book.package.bytes(part));
  assert.match(text(again.book.sheets[0]!.part), /<c r="A1" t="e" cm="1" vm="1">.*?<v>#VALUE!<\/v>/);
  // One column and two rows on, something is filled.
  assert.match(text('xl/richData/rdrichvalue.xml'), /<rv s="0"><v>1<\/v><v>8<\/v><v>2<\/v><v>1<\/v><\/rv>/);
  const shown = () => ['A1', 'B4', 'A9'].map(at => again.book.sheets[0]!.cells.get(at)?.value ?? null);
  assert.deepEqual(shown(), ['#SPILL!', null, '#SPILL!']);
  setInput(again, 1, 3, 2, '');
  assert.deepEqual(shown(), [1, 8, 2]);
});
