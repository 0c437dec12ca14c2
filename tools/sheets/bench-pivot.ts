// `node tools/sheets/bench-pivot.ts`: a PivotTable over a million records refreshed, beside one pass over the same values.
import { seededRandom } from '#test-support/documents/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { report, time } from './measure.ts';

/**
 * Fills a sheet with a million records in memory, then times a PivotTable over them being made,
 * refreshed and filtered, each beside one summing loop over the same numbers. The two typed arrays
 * feed both sides: the cells are written from them and the floor reads them directly. Everything
 * runs at the top level in order, and the later steps address the PivotTable at A3 of `Report`, so
 * it has to be made first.
 */
const count = 1_000_000;
const random = seededRandom(5);
const [places, amounts] = [new Uint8Array(count), new Float64Array(count)];
for (let record = 0; record < count; record++) {
  places[record] = Math.floor(random() * 40);
  amounts[record] = Math.round(random() * 1000);
}

const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>', Report: '<sheetData/>' })));
const [sheet] = editor.book.sheets;
editor.changeAsOpened(() => {
  // One blank cell serves as the pattern: each spread copies it and replaces only what differs.
  // The headings take row 1, so record 0 lands in row 2.
  const plain = blankCell(sheet, 1, 1);
  editor.putCell(sheet, { ...plain, value: 'Place', valueType: 's' });
  editor.putCell(sheet, { ...plain, column: 2, value: 'Amount', valueType: 's' });
  for (let record = 0; record < count; record++) {
    editor.putCell(sheet, { ...plain, row: record + 2, value: `Place ${places[record]}`, valueType: 's' });
    editor.putCell(sheet, { ...plain, row: record + 2, column: 2, value: amounts[record]!, valueType: 'n' });
  }
});

const sums = new Float64Array(40);
const floor = time(() => {
  for (let record = 0; record < count; record++) sums[places[record]!]! += amounts[record]!;
});
const fields = { rows: ['Place'], columns: [], filters: [], values: [{ field: 'Amount' }] };
/**
 * The heading adds a row: 1,000,000 records end in row 1,000,001.
 */
const source = `Data!A1:B${count + 1}`;
const made = time(
  () => runRecord(editor, { op: 'create_pivot', sheet: 'Report', at: 'A3', source, fields }),
  1,
);
report('a PivotTable over a million records made', made, floor, 'one pass');
const again = time(() => runRecord(editor, { op: 'refresh_pivot', sheet: 'Report', at: 'A3' }), 3);
report('the same refreshed', again, floor, 'one pass');
const filtered = time(
  () =>
    runRecord(editor, { op: 'filter_pivot', sheet: 'Report', at: 'A3', field: 'Place', items: ['Place 7'] }),
  3,
);
report('the same filtered', filtered, floor, 'one pass');
