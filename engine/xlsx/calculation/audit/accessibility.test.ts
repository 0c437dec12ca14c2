/*
 * Edits workbooks through records and checks that hard-to-read text is reported as long as it is
 * there, and that a chart without alternative text is found. The contrast tests keep one search
 * over several edits, so they also cover what it remembers between runs: unchanged cells, an
 * earlier find, and a changed list of tables.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { HardTextSearch, structuralIssues } from './accessibility.ts';

test('text that is hard to read is found wherever it comes, and no longer once it is gone', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const search = new HardTextSearch(tableLooks);
  const isFound = () => finished(search.looking(editor.book));
  // On white this grey has a contrast of about 1.2, below the 3 asked of large text and the 4.5 of
  // other text.
  const pale = { op: 'format_cells', font: { color: '#EEEEEE' } } as const;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['a', 'b']] });
  runRecord(editor, { ...pale, at: 'C1' });
  assert.equal(isFound(), false, 'an empty cell shows nothing');
  runRecord(editor, { op: 'set_cells', sheet: 'Two', at: 'B5000', values: [['far below']] });
  runRecord(editor, { ...pale, sheet: 'Two', at: 'B5000' });
  assert.equal(isFound(), true);
  runRecord(editor, { op: 'set_cells', at: 'C1', values: [['c']] });
  runRecord(editor, { op: 'delete_lines', sheet: 'Two', at: 'A5000', axis: 'row' });
  // The hit on the second sheet is gone with its row, but C1 on the first now has text in the pale
  // font.
  assert.equal(isFound(), true);
  runRecord(editor, { op: 'set_cells', at: 'C1', values: [['']] });
  // Both remembered places no longer hold hard text, so each sheet is searched again from its
  // first row.
  assert.equal(isFound(), false);
});

test('white letters are easy to read on the dark fill that a table gives them', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const search = new HardTextSearch(tableLooks);
  const isFound = () => finished(search.looking(editor.book));
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Name'], ['Ann']] });
  runRecord(editor, { op: 'format_cells', at: 'A1', font: { color: '#FFFFFF' } });
  assert.equal(isFound(), true);
  runRecord(editor, { op: 'create_table', at: 'A1:A2', name: 'People' });
  // The table's header fill now lies behind the white letters. A new list of tables makes the
  // search drop its earlier find.
  assert.equal(isFound(), false);
  runRecord(editor, { op: 'format_cells', at: 'A1', fill: '#EEEEEE' });
  // The cell's own fill wins over the table's, and white on light grey is hard to read again.
  assert.equal(isFound(), true);
});

test('charts on chart sheets need an alternative text, too', () => {
  const samples = join(import.meta.dirname, '../../../../../shared/samples/by-feature/xlsx');
  const file = join(samples, 'ChartsheetAndPivotTable.xlsx');
  // Without the sample file the test passes and checks nothing.
  if (!existsSync(file)) return;
  const book = parseXlsx(new Uint8Array(readFileSync(file)));
  const [chartSheet] = book.chartSheets;
  const found = structuralIssues(book).filter(({ sheet }) => sheet === chartSheet!.id);
  assert.deepEqual(
    found.map(({ rule }) => rule),
    ['altText'],
  );
});
