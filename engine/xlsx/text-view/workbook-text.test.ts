/*
 * Builds small workbooks through edit records and compares the lines that `workbookText` makes of
 * them. Each test starts with its own editor on empty sheets, and reads `editor.book` anew after
 * its edits, since an earlier book stays as it was.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { moveToOwnSheet } from '#xlsx/edit/charts/own-sheet.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { workbookText } from './workbook-text.ts';

test('a number is told as it is shown where that says something else', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const formats = ['General', '0%', '#,##0.0', '"€"0.00', ';;'];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: formats.map(() => [1050.26]) });
  for (const [row, numberFormat] of formats.entries())
    runRecord(editor, { op: 'format_cells', at: `A${row + 1}`, numberFormat });
  // `0%` and the euro sign leave a text that is no plain number, so it is told. `#,##0.0` shows
  // 1,050.3, which without its comma is 0.04 away from the value, within half of the last place
  // shown, so nothing is added.
  assert.deepEqual(
    workbookText(editor.book)
      .slice(1)
      .map(line => line.replace(/^A\d = 1050.26/, '')),
    ['', ' (shown as 105026%)', '', ' (shown as €1050.26)', ' (shown as nothing)'],
  );
});

test('a chart that has a sheet to itself is told, and changed there', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Jan', 5]] });
  runRecord(editor, { op: 'insert_chart', at: 'A1:B1', form: 'pie' });
  moveToOwnSheet(editor, 1, '2');
  // Without the `s` flag the dot stops at a line's end, so the chart must stand on the line right
  // below the heading.
  assert.match(workbookText(editor.book).join('\n'), /# Chart sheet "Chart1"\n.*pie chart of ='One'!\$B\$1/);
  runRecord(editor, { op: 'edit_chart', sheet: 'Chart1', chart: 'Chart 1', change: { form: 'bar' } });
  // The sheet is called "Chart1": names are found whatever their case.
  runRecord(editor, { op: 'rename_sheet', sheet: 'chart1', name: 'Months' });
  // Here the `s` flag lets the match run over lines, which shows that chart sheets come after the
  // ordinary ones.
  assert.match(workbookText(editor.book).join('\n'), /# Sheet "One".*# Chart sheet "Months"\n.*bar chart/s);
});

test('a filter that leaves rows out is told, since another condition goes on top of it', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const rows = [
    ['Name', 'Town'],
    ['Ann', 'Rome'],
    ['Bob', 'Oslo'],
    ['Ann', 'Oslo'],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: rows });
  // `null` for the texts takes the condition off that column again.
  const told = (column: string, texts: string[] | null) => {
    runRecord(editor, { op: 'filter_rows', at: 'A1:B4', column, texts });
    return workbookText(editor.book).find(line => line.startsWith('Filtered'));
  };
  assert.equal(told('A', ['Ann']), 'Filtered by A: 2 of the rows 2 to 4 are shown');
  // Ann is in rows 2 and 4, Rome in row 2 alone, so both conditions together leave one row. The
  // heading in row 1 isn't counted.
  assert.equal(told('B', ['Rome']), 'Filtered by A, B: 1 of the rows 2 to 4 are shown');
  assert.equal(told('A', null), 'Filtered by B: 1 of the rows 2 to 4 are shown');
  assert.equal(told('B', null), undefined);
});

test('tables, PivotTables, names and hidden sheets are told by what edits call them', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const rows = [
    ['Region', 'Sum'],
    ['North', 1],
  ];
  runRecord(editor, { op: 'set_cells', at: 'One!A1', values: rows });
  runRecord(editor, { op: 'create_table', at: 'One!A1:B2', name: 'Sales' });
  runRecord(editor, { op: 'create_pivot', at: 'Two!A1', source: 'Sales', fields: { rows: ['Region'] } });
  runRecord(editor, { op: 'define_name', name: 'Total', refersTo: '=One!$B$2' });
  runRecord(editor, { op: 'hide_sheet', sheet: 'Two', hidden: true });
  // Drops the cell lines and headings, so that only the lines about areas and names are compared.
  const lines = workbookText(editor.book).filter(line => !/^(?:[A-Z]+\d+ = |#)/.test(line));
  assert.deepEqual(lines, [
    'The sheet is in front',
    'Tables: "Sales" A1:B2',
    'The sheet is hidden',
    'PivotTables: "PivotTable1" A1:A3',
    'Names: Total = One!$B$2',
  ]);
});

test('dates are told so that every region reads the same day', () => {
  const sheets = { One: '<sheetData/>' };
  // With the 1904 date system 44656 is 1462 days later than it would be counting from 1900, hence
  // a day in April 2026.
  const editor = new WorkbookEditor({ ...parseXlsx(sheetFile(sheets)), date1904: true });
  const formats = ['d/m/yyyy', 'mmm yy', 'h:mm'];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: formats.map(() => [44656.5]) });
  for (const [row, numberFormat] of formats.entries())
    runRecord(editor, { op: 'format_cells', at: `A${row + 1}`, numberFormat });
  // Only a shown date with letters in it is repeated. `h:mm` holds no day, so its time is told
  // alone.
  assert.deepEqual(workbookText(editor.book).slice(1), [
    'A1 = 2026-04-06 12:00:00',
    'A2 = 2026-04-06 12:00:00 (shown as Apr 26)',
    'A3 = 12:00',
  ]);
});

test('a workbook is told cell by cell, in order, and long sheets in part', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const set = (at: string, values: (string | number | boolean)[][]) =>
    runRecord(editor, { op: 'set_cells', sheet: 'One', at, values });
  // Row 9 is filled first, so the order of the lines can't come from the order of the edits. The
  // empty text in C9 isn't counted, which leaves five cells.
  set('B9', [['=1>2', '=""']]);
  set('A1', [['two\nlines', 0]]);
  set('A2', [['2026-12-31', 0.125]]);
  const [first, ...cells] = workbookText(editor.book);
  assert.equal(first, '# Sheet "One" (5 non-empty cells)');
  assert.deepEqual(
    [cells[0], cells[1], cells[3], cells[4]],
    ['A1 = two\\nlines', 'B1 = 0', 'B2 = 0.125', 'B9 = FALSE  [=1>2]'],
  );
  assert.equal(cells[2], 'A2 = 2026-12-31');
  assert.equal(cells.at(-1), '# Sheet "Two" (0 non-empty cells)');
  assert.deepEqual(workbookText(editor.book, 2).slice(1, 4), [
    'A1 = two\\nlines',
    'B1 = 0',
    '… 3 more cells',
  ]);
  // Kept to compare with: the edits below give the editor another workbook.
  const before = editor.book;
  set('B10', [['=B2*8']]);
  set('A2', [['']]);
  // Five cells hold something and two may be told, so only changed ones are listed. A2 changed too
  // but is empty now, which leaves B10 and 5 - 1 = 4 others.
  assert.deepEqual(workbookText(editor.book, 2, before).slice(1, 3), ['B10 = 1  [=B2*8]', '… 4 other cells']);
  set('A1', [['x'.repeat(30_000)]]);
  // The text is cut at 1000 characters; the address and the count of the 29000 left out bring the
  // line to 1030.
  assert.ok(workbookText(editor.book)[1]!.length < 1100, 'a long text leaves room for the others');
});
