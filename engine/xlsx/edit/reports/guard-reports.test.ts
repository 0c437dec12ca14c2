/*
 * Builds a small workbook with a PivotTable and checks what the editor lets happen to it. Changes
 * to some of its cells must be refused and leave the book as it was, while formatting and cells
 * beside it stay free. Clearing all of it removes its part from the package, and undo brings that
 * back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { clearContents, setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('a PivotTable changes only as a whole', () => {
  const part = 'xl/pivotTables/pivotTable1.xml';
  const rows = [1, 2, 3, 4, 5].map(row => `<row r="${row}"><c r="A${row}"><v>${row}</v></c></row>`);
  // The report fills A3:B5. One row of page filters, with a blank row between, puts the filters at
  // A1:B1: top is 3 - 1 - 1 = 1 and right is 1 + 3 - 2 = 2.
  const file = sheetFile(
    { One: `<sheetData>${rows.join('')}</sheetData>` },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['pivotTable', `/${part}`] }),
      [part]: `<pivotTableDefinition ${sheetNamespaces}><location ref="A3:B5" rowPageCount="1" colPageCount="1"/></pivotTableDefinition>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  const { book } = editor;
  const range = (text: string) => parseRange(text) as Range;
  // In turn: a value in A4, the filter in A1, a clearing that leaves A5 filled, and B5, which is
  // empty but lies within the report.
  const refused: (() => void)[] = [
    () => setInput(editor, 1, 4, 1, '9'),
    () => setInput(editor, 1, 1, 1, 'filter'),
    () => clearContents(editor, 1, range('A3:A4')),
    () => setInput(editor, 1, 5, 2, 'beside'),
  ];
  for (const change of refused) assert.throws(change, /part of a PivotTable/);
  assert.equal(editor.book, book);
  formatRange(editor, 1, range('A3'), { font: { bold: true } });
  setInput(editor, 1, 4, 3, 'outside');
  // Covers the report and its filters, so no cell of A3:B5 keeps content and the report may go.
  clearContents(editor, 1, range('A1:C9'));
  assert.equal(editor.book.package.has(part), false);
  editor.undo();
  assert.equal(editor.book.package.has(part), true);
});
