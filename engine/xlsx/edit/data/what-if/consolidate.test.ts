/*
 * Runs consolidation through edit records on small workbooks and reads the written cells back. One
 * test compares the room a result takes with and without links. The other runs the same
 * consolidation twice with a source value cleared in between, so that leftovers of the first run
 * would show.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { storedConsolidation } from './consolidate.ts';

test('rows with links to the sources never reach over these', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(editor, { op: 'set_cells', at: 'A5', values: [[1], [2]] });
  const into = (at: string, links: boolean) =>
    runRecord(editor, { op: 'consolidate', at, sources: ['A5:A6'], links });
  // Two results and two linked rows would fill A2:A5 and meet the source at A5; without links only
  // A2:A3 is filled.
  assert.throws(() => into('A2', true), /would cover its own sources/);
  into('A2', false);
  assert.equal(editor.book.sheets[0]!.cells.valueAt(3, 1), 2);
});

test('a place whose numbers are gone becomes empty, and details are grouped once, however often it runs', () => {
  for (const links of [false, true]) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
    runRecord(editor, {
      op: 'set_cells',
      at: 'A1',
      values: [
        [1, 2, 3],
        [null, 4, 7],
      ],
    });
    const run = () =>
      runRecord(editor, {
        op: 'consolidate',
        sheet: 'Two',
        at: 'A1',
        sources: ['One!A1:C1', 'One!A2:C2'],
        summary: 'average',
        links,
      });
    run();
    // Column A then has no number in either source, so its earlier average must go.
    runRecord(editor, { op: 'clear_cells', at: 'A1', what: 'contents' });
    run();
    assert.equal(storedConsolidation(editor.book, editor.book.sheets[1]!)!.links, links);
    const { cells, rowOutline } = editor.book.sheets[1]!;
    // With links, rows 1 and 2 hold the details and row 3 the averages: (2+4)/2 = 3 and (3+7)/2 =
    // 5.
    const last = links ? 3 : 1;
    assert.deepEqual(
      [1, 2, 3].map(column => cells.valueAt(last, column)),
      [null, 3, 5],
    );
    assert.deepEqual(
      [1, 2, 3].map(row => rowOutline.get(row)),
      links ? [1, 1, undefined] : [undefined, undefined, undefined],
    );
  }
});
