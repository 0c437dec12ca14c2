import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('rows with links to the sources never reach over these', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(editor, { op: 'set_cells', at: 'A5', values: [[1], [2]] });
  const into = (at: string, links: boolean) =>
    runRecord(editor, { op: 'consolidate', at, sources: ['A5:A6'], links });
  assert.throws(() => into('A2', true), /would cover its own sources/);
  into('A2', false);
  assert.equal(editor.book.sheets[0]!.cells.valueAt(3, 1), 2);
});
