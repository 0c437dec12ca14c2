/*
 * Sets a typed date and a DATE formula side by side, switches the workbook to 1904, and compares
 * their numbers in the saved file and after undo and redo.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { setDate1904 } from './date-system.ts';

test('dates that are counted from 1904 keep their numbers, those of formulas their day', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const chart = (content: string) =>
    new TextEncoder().encode(`<c:chartSpace xmlns:c="c">${content}</c:chartSpace>`);
  // The default is evaluated at each call, so a bare `numbers()` reads the editor's present book
  // and not the one from the start.
  const numbers = ({ sheets: [{ cells }] } = editor.book) => [cells.valueAt(1, 1), cells.valueAt(2, 1)];
  setInput(editor, 1, 1, 1, '1/1/2020');
  setInput(editor, 1, 2, 1, '=DATE(2020,1,1)');
  editor.transact('Chart', () => editor.replacePart('xl/charts/chart1.xml', chart('<c:lang val="en-US"/>')));
  assert.deepEqual(numbers(), [43831, 43831]);
  editor.transact('Count', () => setDate1904(editor, true));
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  assert.equal(saved.date1904, true);
  // The typed date stays 43831 and so shows a later day; DATE is calculated anew for the same day,
  // 43831 − 1462 = 42369.
  assert.deepEqual(numbers(saved), [43831, 42369]);
  const text = new TextDecoder().decode(editor.book.package.bytes('xl/charts/chart1.xml'));
  assert.match(text, /<c:date1904 val="1"\/><c:lang/);
  editor.undo();
  assert.deepEqual(numbers(), [43831, 43831]);
  editor.redo();
  assert.deepEqual(numbers(), [43831, 42369]);
});
