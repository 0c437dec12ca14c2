/*
 * Checks formulas such as [Count]*[Price], which name columns but no table and so mean the table
 * that their own cell lies in. Two tables on one sheet hold formulas with the same text, and a
 * value entered in one must reach that table's results and leave the other's alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

test('formulas that name no table follow the table around them, however many say the same', () => {
  const columns =
    '<tableColumns count="3"><tableColumn id="1" name="Count"/><tableColumn id="2" name="Price"/><tableColumn id="3" name="Amount"/></tableColumns>';
  // A table takes three rows from top on: headers, a single row of data and a totals row.
  const table = (number: number, top: number) =>
    `<table ${sheetNamespaces} id="${number}" name="T${number}" displayName="T${number}" ref="A${top}:C${top + 2}" totalsRowCount="1">${columns}</table>`;
  const text = (at: string, value: string) => `<c r="${at}" t="str"><v>${value}</v></c>`;
  const formula = (at: string, value: string) => `<c r="${at}"><f>${value}</f><v>0</v></c>`;
  // The tables lie in A1:C3 and A5:C7, with row 4 free between them. Their formulas differ in
  // nothing but their place, so what was worked out for one can't simply serve the other.
  const rows = [1, 5].map(
    top =>
      `<row r="${top}">${text(`A${top}`, 'Count')}${text(`B${top}`, 'Price')}${text(`C${top}`, 'Amount')}</row>` +
      `<row r="${top + 1}">${formula(`C${top + 1}`, '[Count]*[Price]')}</row>` +
      `<row r="${top + 2}">${formula(`C${top + 2}`, 'SUBTOTAL(109,[Amount])')}</row>`,
  );
  const file = sheetFile(
    {
      A: `<sheetData>${rows.join('')}</sheetData><tableParts count="2"><tablePart r:id="rId1"/><tablePart r:id="rId2"/></tableParts>`,
    },
    {
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/tables/table1.xml': 'spreadsheetml.table',
        'xl/tables/table2.xml': 'spreadsheetml.table',
      }),
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['table', '../tables/table1.xml'],
        rId2: ['table', '../tables/table2.xml'],
      }),
      'xl/tables/table1.xml': table(1, 1),
      'xl/tables/table2.xml': table(2, 5),
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  // The totals cells, which depend on the entered numbers only through the product in the row
  // above.
  const totals = () => ['C3', 'C7'].map(address => editor.book.sheets[0].cells.get(address)?.value);
  runRecord(editor, { op: 'set_cells', at: 'A6', values: [[3, 4]] });
  // 3*4 reaches C7 by way of C6. The first table has no numbers yet and stays at 0.
  assert.deepEqual(totals(), [0, 12]);
  runRecord(editor, { op: 'set_cells', at: 'A2', values: [[5, 6]] });
  assert.deepEqual(totals(), [30, 12]);
  // The row goes in between the tables, so the second one now starts in row 6, with its data in
  // row 7 and its total in C8.
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A4' });
  runRecord(editor, { op: 'set_cells', at: 'A7', values: [[2]] });
  // The 4 in B7 moved along with the table, and 2*4 gives 8.
  assert.equal(editor.book.sheets[0].cells.get('C8')?.value, 8, 'also after it moved');
});
