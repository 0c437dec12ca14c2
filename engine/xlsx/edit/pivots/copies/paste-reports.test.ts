/*
 * Checks that whole PivotTables survive copying and cutting, first within one workbook and then on
 * the way to another. Both tests start from the same small table with a report and a slicer, act
 * through edit records and pasteCells, and compare each report by its sheet, name, top row and
 * grand total. The totals show which data a report really uses after filtering, refreshing and
 * changing its source. The second test also saves and reads the workbook again, so that its checks
 * rest on stored parts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { arrivedCells, carriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { allReports, definitionOf } from '#xlsx/pivots/reports.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const opened = () => new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
const run = (editor: WorkbookEditor, ...edits: readonly Readonly<Record<string, unknown>>[]) => {
  for (const edit of edits) runRecord(editor, edit as unknown as SheetEditRecord);
};

/** A table of amounts, and a report of it with a filter from F1 on, whose places a slicer chooses. */
function withReport() {
  const editor = opened();
  const values = [
    ['Place', 'Kind', 'Amount'],
    ['East', 'pen', 1],
    ['West', 'pen', 2],
    ['West', 'ink', 4],
  ];
  const fields = { rows: ['Place'], columns: [], filters: ['Kind'], values: [{ field: 'Amount' }] };
  // The order counts: the table needs its cells, the report names the table as its source, and the
  // slicer needs the report at F3. The filter stands in F1, so the whole report is F1:G6, with
  // East 1, West 6 and the total 7.
  run(
    editor,
    { op: 'set_cells', at: 'A1', values },
    { op: 'create_table', at: 'A1:C4', name: 'Stock' },
    { op: 'create_pivot', at: 'F3', source: 'Stock', fields },
    { op: 'format_cells', at: 'G4', numberFormat: '0.0000' },
    { op: 'insert_slicer', at: 'F3', field: 'Place' },
  );
  return editor;
}

/** Each report by its sheet and name, with the result in its last row. */
const reportsOf = ({ book }: WorkbookEditor) =>
  allReports(book).map(({ sheet, part }) => {
    const { name, range } = definitionOf(book, part);
    return `${sheet.name} ${name} ${range.top} ${sheet.cells.valueAt(range.bottom, range.right)}`;
  });

test('a PivotTable that is copied or cut as a whole is one where it is pasted, and slicers filter it, too', () => {
  const editor = withReport();
  // Copies anew for each paste, from the book as it is then: a report whose cache has changed
  // since the copy would be pasted as plain cells.
  const paste = (from: string, sheet: number, to: string, cut = false) =>
    pasteCells(
      editor,
      sheet,
      parseRange(to),
      copiedCells(editor.book, editor.book.sheets[0], [parseRange(from)], cut),
    );
  paste('F1:G6', 2, 'B1');
  // Without its filter it is no whole report.
  paste('F3:G6', 2, 'F3');
  // F1 goes to J11, ten rows down and four columns on, so the report's own range starts in row 13
  // instead of 3. A moved report keeps its name, while the copy got a new one.
  paste('F1:G6', 1, 'J11', true);
  assert.deepEqual(reportsOf(editor), ['One PivotTable1 13 7', 'Two PivotTable2 3 7']);
  run(editor, { op: 'choose_slicer', slicer: 'Place', items: ['West'] });
  assert.deepEqual(reportsOf(editor), ['One PivotTable1 13 6', 'Two PivotTable2 3 6']);
  // West is now 10 + 4. Only the report at J13 is refreshed, yet both show 14, because a copy
  // shares the cache of its original.
  run(editor, { op: 'set_cells', at: 'C3', values: [[10]] }, { op: 'refresh_pivot', at: 'J13' });
  assert.deepEqual(reportsOf(editor), ['One PivotTable1 13 14', 'Two PivotTable2 3 14']);
});

test('tables and PivotTables go to another workbook with their data', () => {
  const from = withReport();
  let other = opened();
  // Takes the name Stock beforehand, so that the arriving table has to become Stock2.
  run(
    other,
    { op: 'set_cells', at: 'A30', values: [['x'], [1]] },
    { op: 'create_table', at: 'A30:A31', name: 'Stock' },
  );
  const copied = copiedCells(from.book, from.book.sheets[0], [parseRange('A1:G9')]);
  const carried = {
    ...carriedCells(copied),
    from: { name: 'Old.xlsx', filePath: '/Old.xlsx', sheet: 'One' },
  };
  pasteCells(other, 1, parseRange('A1'), arrivedCells(other.book, structuredClone(carried)));
  other = new WorkbookEditor(parseXlsx(saveWorkbook(other.book, other.saved)));
  const [sheet] = other.book.sheets;
  assert.deepEqual(sheet.tables.map(({ name }) => name).sort(), ['Stock', 'Stock2']);
  assert.equal(sheet.cells.at(4, 7)?.style.numberFormat, '0.0000');
  // Only the row with 4 is ink. The filter works before any link to a source here, from the
  // records that came along.
  run(other, { op: 'filter_pivot', at: 'F3', field: 'Kind', items: ['ink'] });
  assert.deepEqual(reportsOf(other), ['One PivotTable1 3 4']);
  assert.throws(() => run(other, { op: 'refresh_pivot', at: 'F3' }), /in another workbook/);
  run(other, { op: 'source_pivot', at: 'F3', source: 'Stock2' });
  assert.deepEqual(reportsOf(other), ['One PivotTable1 3 4']);
});
