/*
 * Checks which numbers `sheetValues` turns into date texts, and that its output can be entered
 * again without changing a value.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { sheetValues } from './sheet-values.ts';

test('dates are told as dates, and stay what they are when they are entered again', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const values = () => sheetValues(editor.book, editor.book.sheets[0]!);
  runRecord(editor, { op: 'set_cells', at: 'B1', values: [[46112, 46112.5, 46112, 0.5, 'x', true]] });
  const formats = { B1: 'dd.mm.yyyy', C1: 'd/m/yy h:mm', E1: 'h:mm' };
  for (const [at, numberFormat] of Object.entries(formats))
    runRecord(editor, { op: 'format_cells', at, numberFormat });
  // Only formats with a day count: D1 has no date format and E1 only a time, so both stay numbers.
  // A1 is null because rows start at column A.
  const row = [null, '2026-03-31', '2026-03-31 12:00:00', 46112, 0.5, 'x', true];
  assert.deepEqual(values(), [row]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [row] });
  assert.deepEqual(values(), [row]);
  const { cells } = editor.book.sheets[0]!;
  // Noon is half a day, so the text in C1 must come back as 46112.5.
  assert.equal(cells.valueAt(1, 3), 46112.5);
  assert.equal(cells.at(1, 2)?.style.numberFormat, 'dd.mm.yyyy');
});
