/*
 * Runs one workbook of two sheets through filling, copying, cutting and inserting, and after each
 * step compares the sparkline groups in the sheet's markup with what is expected. Every step
 * builds on the cells that the earlier ones left, so their order matters. The groups are read from
 * the stored part as text, one string for each group, which shows both where a sparkline lies and
 * which group it belongs to.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('sparklines go along with filled, copied and cut cells, and show the numbers there', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const [one, two] = editor.book.sheets;
  /** Of each group: its cells, with what they show. */
  const groups = (sheet: 1 | 2) =>
    new TextDecoder()
      .decode(editor.book.package.partPeek(`xl/worksheets/sheet${sheet}.xml`))
      .split('<x14:sparklineGroup ')
      .slice(1)
      .map(group =>
        [...group.matchAll(/<xm:f>(.*?)<\/xm:f><xm:sqref>(.*?)</g)].map(([, f, at]) => `${at} ${f}`).join(),
      );
  // The cells always come from the first sheet; only the target sheet varies.
  const paste = (sheet: typeof one, to: string, from: string, cut = false) => {
    const copied = copiedCells(editor.book, editor.sheet(one!), [parseRange(from)], cut);
    pasteCells(editor, sheet!, parseRange(to), copied);
  };
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[1], [2], [3]] });
  runRecord(editor, { op: 'insert_sparklines', at: 'B1', kind: 'column', source: 'A1' });
  runRecord(editor, { op: 'fill_cells', at: 'B1:B2', to: 'down' });
  // B1 lands on E9, 8 rows down and 3 columns across, so One!A1 becomes One!D9. It joins the group
  // of its source.
  paste(one, 'D9', 'A1:B1');
  assert.deepEqual(groups(1), ['B1 One!A1,B2 One!A2,E9 One!D9']);
  paste(two, 'A5', 'A1:B2');
  assert.deepEqual(groups(2), ['B5 Two!A5,B6 Two!A6']);
  // A cut sparkline still shows One!A1, and leaves its old group for one of its own.
  paste(one, 'C1', 'B1', true);
  assert.deepEqual(groups(1), ['B2 One!A2,E9 One!D9', 'C1 One!A1']);
  const row = { top: 9, left: 1, bottom: 9, right: lastColumn };
  const copied = copiedCells(editor.book, editor.sheet(one!), [row], true);
  // Row 9 moves to row 2 and pushes the old row 2 down, so B2 becomes B3 and shows A3, while E9
  // becomes E2 and shows D2.
  editor.transact('Insert', () =>
    finished(insertingCopied(editor, one!, { row: 2, column: 1 }, copied, 'down')),
  );
  assert.deepEqual(groups(1), ['B3 One!A3,E2 One!D2', 'C1 One!A1']);
  // G1 has no sparkline, and pasting it takes away the one in E2.
  paste(one, 'E2', 'G1');
  assert.deepEqual(groups(1), ['B3 One!A3', 'C1 One!A1']);
});
