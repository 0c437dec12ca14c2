/*
 * Runs edit records against small workbooks made in memory and checks the cells that PivotTables
 * write into them. Most tests get their editor from withReport, which makes a list from seeded
 * random numbers with a report at G3, or from listed, which enters given rows from A1 on. They
 * then change source or report and read cells back by row and column, both counted from 1. Changed
 * source cells don't reach a report by themselves, so a test has to run refresh_pivot before it
 * looks at the result. Some tests also save the workbook and parse it again, to see what the file
 * holds.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { comparedReports } from '#tools/sheets/compare-reports.ts';
import { UserFacingError } from '#types/errors.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { CoveredCellsError } from '#xlsx/edit/pivots/report/write-report.ts';
import { protectSheet, unprotectSheet } from '#xlsx/edit/protection/protect.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import { askForPivotValue } from '#xlsx/pivots/data/ask-for-value.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/**
 * A multiplicative generator whose results lie between 0 and 1. The same seed gives the same list
 * in each run, and a seed of 0 would stay 0 for good. The product stays far below 2 ** 53, so no
 * digits are lost.
 */
const random = (seed: number) => () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};

const places = ['North', 'South', 'West', 'East'];
/**
 * The empty text is entered as no value at all and shows in the report as the item "(blank)".
 */
const fruit = ['pear', 'apple', 'Plum', ''];

/** A list, and a report of it from G3 on. */
function withReport(next: () => number, summary: 'sum' | 'count' | 'average', count = 60) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const pick = (from: readonly string[]) => from[Math.floor(next() * from.length)]!;
  // Amounts are eighths from 0 to 125, which binary numbers hold exactly, so sums can be compared
  // without a tolerance; about one in ten is missing. The order and number of calls of next()
  // decide what a seed yields, so one more call here changes the data of the tests below.
  const rows = Array.from({ length: count }, () => [
    pick(places),
    pick(fruit) || null,
    next() < 0.1 ? null : Math.round(next() * 1000) / 8,
  ]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Place', 'Fruit', 'Amount'], ...rows] });
  const fields = { rows: ['Place'], columns: ['Fruit'], filters: [], values: [{ field: 'Amount', summary }] };
  // The source is the heading and 60 rows, whatever the count. With the places as rows and the
  // fruit as columns, the headings of the columns stand in row 4, the first place in G5 and the
  // first results in H5.
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:C61', fields });
  return { editor, fields };
}

/**
 * Looks the sheet up anew on each call, since an edit may put another book into the editor. It
 * reads the first sheet, which is no longer the one with the report once a new sheet is put before
 * it.
 */
const valueAt = (editor: WorkbookEditor, row: number, column: number) =>
  editor.book.sheets[0]!.cells.valueAt(row, column);

test('each result is what a worksheet function gives over the source', () => {
  // Each text is the beginning of a call without its closing bracket, as the criteria follow. The
  // sum of pears in the north becomes =IFERROR(SUMIFS(C2:C61,A2:A61,"North",B2:B61,"pear"),0).
  const functions = { sum: 'SUMIFS(C2:C61', count: 'COUNTIFS(C2:C61,"<>"', average: 'AVERAGEIFS(C2:C61' };
  for (const [seed, summary] of (['sum', 'count', 'average'] as const).entries()) {
    const { editor } = withReport(random(seed + 7), summary);
    // The rows end at the first label that is no text and the columns at the first empty heading,
    // so both grand totals are compared as well.
    for (let row = 5; typeof valueAt(editor, row, 7) === 'string'; row++) {
      for (let column = 8; valueAt(editor, 4, column) !== null; column++) {
        const [place, kind] = [valueAt(editor, row, 7), valueAt(editor, 4, column)];
        // A grand total puts no condition on its axis. The item "(blank)" is asked for with an
        // empty criterion, which empty cells fulfil.
        const asked = [
          ...(place === 'Grand Total' ? [] : [`A2:A61,"${place}"`]),
          ...(kind === 'Grand Total' ? [] : [`B2:B61,"${kind === '(blank)' ? '' : kind}"`]),
        ];
        // In the corner of both grand totals no condition is left, but these functions need at
        // least one. Each row has a place, so "*" matches them all.
        const all = asked.length > 0 ? asked : ['A2:A61,"*"'];
        runRecord(editor, {
          op: 'set_cells',
          at: 'Z1',
          values: [[`=IFERROR(${[functions[summary], ...all].join()}),0)`]],
        });
        const expected = Number(valueAt(editor, 1, 26));
        // A result without records is an empty cell in the report and counts as 0 here, to match
        // the 0 that IFERROR gives for an average of nothing.
        const found = Number(valueAt(editor, row, column) ?? 0);
        assert.ok(
          Math.abs(found - expected) < 1e-9,
          `${summary} of ${place}, ${kind}: ${found}, not ${expected}`,
        );
      }
    }
  }
});

test('looks that people give cells go with what these show, and others are as the report says', () => {
  const { editor, fields } = withReport(random(5), 'sum');
  const run = (edit: Readonly<Record<string, unknown>>) =>
    runRecord(editor, { at: 'G3', ...edit } as unknown as SheetEditRecord);
  // Rows are looked up by label each time, since sorting, refreshing and filtering move the items
  // between the calls.
  const rowOf = (label: string) => [5, 6, 7, 8, 9].find(row => valueAt(editor, row, 7) === label)!;
  const lookAt = (row: number, column: number) => editor.book.sheets[0]!.cells.at(row, column)?.style;
  const filled = () => [5, 6, 7, 8, 9].filter(row => lookAt(row, 8)?.fill);
  run({ op: 'format_cells', at: `G${rowOf('North')}:L${rowOf('North')}`, fill: '#FFFF00' });
  // The range takes in the column of grand totals, L, which is column 12 in the checks below.
  run({ op: 'format_cells', at: 'H5:L9', numberFormat: '0.0' });
  run({ op: 'sort_pivot', field: 'Place', descending: true });
  assert.deepEqual(filled(), [rowOf('North')]);
  // This puts a new place into the first record. Its row has never been formatted by hand, but its
  // total still has to get the number format that was given to the whole block of results.
  run({ op: 'set_cells', at: 'A2', values: [['Center', 'pear', 1000]] });
  run({ op: 'refresh_pivot' });
  assert.deepEqual(filled(), [rowOf('North')]);
  assert.equal(lookAt(rowOf('Center'), 12)?.numberFormat, '0.0');
  // East leaves the report and comes back, and its number format has to come back with it, while
  // the fill stays with North.
  run({ op: 'filter_pivot', field: 'Place', items: ['North'] });
  run({ op: 'filter_pivot', field: 'Place', items: null });
  assert.deepEqual([filled(), lookAt(rowOf('East'), 12)?.numberFormat], [[rowOf('North')], '0.0']);
  // Now amounts are the rows and places are counted, so none of the cells shows what was formatted
  // before. The fills have to go, and the labels and results fall back to the plain format.
  run({ op: 'arrange_pivot', ...fields, rows: ['Amount'], columns: [], values: [{ field: 'Place' }] });
  assert.deepEqual(filled(), []);
  const { numberFormat, horizontal, indent } = lookAt(6, 7)!;
  assert.deepEqual(
    [numberFormat, horizontal, indent, lookAt(6, 8)!.numberFormat],
    ['General', 'left', 0, 'General'],
  );
});

test('looks of closed items and of those that a filter left out come back with them, also from a file', () => {
  let { editor, fields } = withReport(random(5), 'sum');
  const run = (edit: Readonly<Record<string, unknown>>) =>
    runRecord(editor, { at: 'G3', ...edit } as unknown as SheetEditRecord);
  /** Which rows are filled in the columns of labels and results, by the labels that lead to them. */
  const filled = () => {
    // Fruit names recur under each place, so the last place seen on the way down goes before each
    // label. An entry such as "West Plum -x" means that the label has no fill and the result has
    // one.
    const found: string[] = [];
    let place = '';
    for (let row = 4; row < 40; row++) {
      const label = String(valueAt(editor, row, 7) ?? '');
      if (places.includes(label)) place = label;
      const fills = [7, 8].map(column => editor.book.sheets[0]!.cells.at(row, column)?.style.fill);
      if (fills.some(Boolean))
        found.push(`${place} ${label} ${fills.map(fill => (fill ? 'x' : '-')).join('')}`);
    }
    // Sorted, so that the expected list holds however the report orders its items.
    return found.sort();
  };
  // Searches for the place first and for the label from there on. The second loop starts in the
  // row of the place, so asking for South under South gives the heading of that group.
  const rowOf = (place: string, label: string) => {
    let row = 4;
    while (valueAt(editor, row, 7) !== place) row++;
    while (valueAt(editor, row, 7) !== label) row++;
    return row;
  };
  const open = (isOpen: boolean) => run({ op: 'expand_pivot', field: 'Place', open: isOpen });
  run({ op: 'arrange_pivot', ...fields, rows: ['Place', 'Fruit'], columns: [] });
  // The three fills differ in what they cover: label and result of an inner item, the result
  // alone, and the label of an outer item alone.
  run({ op: 'format_cells', at: `G${rowOf('North', 'pear')}:H${rowOf('North', 'pear')}`, fill: '#FFFF00' });
  run({ op: 'format_cells', at: `H${rowOf('West', 'Plum')}`, fill: '#00FF00' });
  run({ op: 'format_cells', at: `G${rowOf('South', 'South')}`, fill: '#00FF00' });
  const all = ['North pear xx', 'South South x-', 'West Plum -x'];
  assert.deepEqual(filled(), all);
  open(false);
  // With the places closed, the rows of the fruit are gone, and just the fill on the label of an
  // outer item can still be seen.
  assert.deepEqual(filled(), ['South South x-']);
  // New items come to stand before and among the others.
  run({
    op: 'set_cells',
    at: 'A2',
    values: [
      ['Center', 'kiwi', 1000],
      ['North', 'fig', 5],
    ],
  });
  run({ op: 'refresh_pivot' });
  run({ op: 'sort_pivot', field: 'Place', descending: true });
  // Saving and parsing drops whatever the editor kept in memory, so the fills of the closed items
  // can come back below only if the file holds them.
  editor = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)), { locale: 'en-US' });
  open(true);
  assert.deepEqual(filled(), all);
  // A fill that was cleared by hand must not return when its item is filtered out and shown again.
  // "North pear" is the first entry of the sorted list, so slice(1) is what has to remain.
  run({ op: 'clear_cells', what: 'formats', at: `G${rowOf('North', 'pear')}:H${rowOf('North', 'pear')}` });
  run({ op: 'filter_pivot', field: 'Place', items: ['East'] });
  run({ op: 'filter_pivot', field: 'Place', items: null });
  assert.deepEqual(filled(), all.slice(1));
});

test('signs that open and close items stand before their texts, in reports without a style, too', () => {
  const { editor } = withReport(random(5), 'sum');
  // With two fields one inside the other, the places can be opened and closed. There are no column
  // fields, so the first place stands in G4, right below the heading.
  const fields = { rows: ['Place', 'Fruit'], columns: [], filters: [], values: [{ field: 'Amount' }] };
  runRecord(editor, { op: 'arrange_pivot', at: 'G3', ...fields });
  for (const style of ['PivotStyleLight16', 'None']) {
    runRecord(editor, { op: 'change_pivot', at: 'G3', style });
    const { book } = editor;
    const [sheet] = book.sheets;
    // Asks CellSource for the look of the cell instead of reading the style that the sheet has for
    // it. The indent of 1 has to be there for the style "None", too.
    assert.equal(
      new CellSource(book, sheet!, new RuleKeeper().of(book, sheet!)).style(4, 7).indent,
      1,
      style,
    );
  }
});

test('groups of a field show in all reports on the same data, and none covers cells unasked', () => {
  const { editor } = withReport(random(5), 'sum');
  const run = (edit: Readonly<Record<string, unknown>>) =>
    runRecord(editor, edit as unknown as SheetEditRecord);
  const fields = { rows: ['Amount'], columns: [], filters: [], values: [{ field: 'Amount' }] };
  run({ op: 'arrange_pivot', at: 'G3', ...fields });
  // The second report stands at M3, so its labels are in column 13. It reads the same cells as the
  // first one and is never grouped itself.
  run({ op: 'create_pivot', at: 'M3', source: 'A1:C61', fields });
  run({ op: 'group_pivot', at: 'G3', field: 'Amount', start: 0, end: 150, interval: 50 });
  const labels = (column: number) => [4, 5, 6].map(row => valueAt(editor, row, column));
  assert.deepEqual([labels(7), labels(13)], [labels(7), labels(7)]);
  // Guards the comparison above, which would also hold if neither report had been grouped: the
  // label has to begin a range at 0.
  assert.match(String(valueAt(editor, 5, 13)), /^0-/);
  // While the amounts are in ranges, the report ends above G20. Ungrouped, it needs a row for each
  // different amount and would run over this cell.
  run({ op: 'set_cells', at: 'G20', values: [['mine']] });
  const ungroup = { op: 'ungroup_pivot', at: 'G3', field: 'Amount' };
  assert.throws(() => run(ungroup), CoveredCellsError);
  // The refused edit must leave no half-done work: the typed text is still there, and both reports
  // still show the same labels.
  assert.deepEqual([valueAt(editor, 20, 7), labels(7)], ['mine', labels(13)]);
  run({ ...ungroup, cover: true });
  // With cover, the label of a single amount replaces the typed text, hence a number.
  assert.equal(typeof valueAt(editor, 20, 7), 'number');
});

test('a report filter shows the name of its only item, and keeps it however the items come to stand', () => {
  const { editor, fields } = withReport(random(5), 'sum');
  const run = (edit: Readonly<Record<string, unknown>>) =>
    runRecord(editor, { at: 'G3', ...edit } as unknown as SheetEditRecord);
  // The filter stands two rows above the report, with its name in G1 and the chosen item in H1.
  const filter = () => valueAt(editor, 1, 8);
  const filtered = { ...fields, rows: ['Fruit'], columns: [], filters: ['Place'] };
  run({ op: 'arrange_pivot', ...filtered });
  run({ op: 'filter_pivot', field: 'Place', items: ['North'] });
  assert.equal(filter(), 'North');
  // Sorting and a new place both change where North stands among the items. A filter that held on
  // to a position would show another name after the refresh.
  run({ op: 'sort_pivot', field: 'Place', descending: true });
  run({ op: 'set_cells', at: 'A2', values: [['Center', 'pear', 1000]] });
  run({ op: 'refresh_pivot' });
  assert.equal(filter(), 'North');
  run({ op: 'arrange_pivot', ...fields });
  // As a row field, Place keeps the choice made while it was a report filter: North is the one row
  // before the total. Moved back, the filter shows North again.
  assert.deepEqual([valueAt(editor, 5, 7), valueAt(editor, 6, 7)], ['North', 'Grand Total']);
  run({ op: 'arrange_pivot', ...filtered });
  assert.equal(filter(), 'North');
  run({ op: 'filter_pivot', field: 'Place', items: ['North', 'South'] });
  assert.equal(filter(), '(Multiple Items)');
});

test('formulas find the values of months and years by their numbers, wherever the report has them', () => {
  const { editor } = withReport(random(5), 'sum', 1);
  // The days are 1 and 15 January and 2 February 2025, then 8 January and 7 February 2026. The
  // amounts are 1, 2, 4, 8 and 16, so a sum tells which records are in it.
  const sales = [45_658, 45_672, 45_690, 46_030, 46_060].map((day, at) => [day, 'pear', 2 ** at]);
  const set = (at: string, values: readonly (readonly (string | number)[])[]) =>
    runRecord(editor, { op: 'set_cells', at, values });
  set('N1', [['Day', 'Fruit', 'Amount'], ...sales]);
  runRecord(editor, { op: 'format_cells', at: 'N2:N6', numberFormat: 'm/d/yyyy' });
  const fields = { rows: ['Day'], columns: ['Fruit'], filters: [], values: [{ field: 'Amount' }] };
  runRecord(editor, { op: 'create_pivot', at: 'R3', source: 'N1:P6', fields });
  runRecord(editor, { op: 'group_pivot', at: 'R3', field: 'Day', levels: ['months', 'years'] });
  // Grouped by months and years, the field Day holds the months and Years is a field of its own. A
  // month may be given by number or by name: January 2025 gives 1 + 2 = 3, February 2026 gives 16.
  set('X1', [['=GETPIVOTDATA("Amount",$R$3,"Day",1,"Years",2025,"Fruit","pear")']]);
  set('X2', [['=GETPIVOTDATA("Amount",$R$3,"Day","Feb","Years",2026)']]);
  // Formulas must find their items by what these are and not by where they stand, so the results
  // have to be the same in both orders.
  for (const descending of [false, true]) {
    runRecord(editor, { op: 'sort_pivot', at: 'R3', field: 'Day', descending });
    assert.deepEqual([valueAt(editor, 1, 24), valueAt(editor, 2, 24)], [3, 16]);
  }
  const [sheet] = editor.book.sheets;
  // There is a February in each year; the first from the top is that of 2025.
  const row = [5, 6, 7, 8].find(each => valueAt(editor, each, 18) === 'Feb')!;
  const formula = askForPivotValue(editor.book, sheet!, { row, column: 19 }, false);
  // The other way round, the formula made for a cell names the month by its number, 2, and not by
  // the label "Feb" that the cell beside it shows.
  assert.equal(formula, 'GETPIVOTDATA("Sum of Amount",$R$3,"Years",2025,"Day",2,"Fruit","pear")');
});

test('texts are replaced in the source of a report and not in the report', () => {
  const { editor } = withReport(random(3), 'sum');
  // The range spans both the list and the report, but the labels of the report must stay until a
  // refresh brings in the new text.
  const replaced = { op: 'replace_texts', at: 'A1:Z70', find: 'North', text: 'Nord' } as const;
  runRecord(editor, replaced);
  const labels = () => [5, 6, 7, 8].map(row => valueAt(editor, row, 7));
  assert.deepEqual(labels(), ['East', 'North', 'South', 'West']);
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  assert.ok(labels().includes('Nord') && !labels().includes('North'));
});

test('a refresh finds new items, leaves them out where somebody chose others, and takes back what a report would cover', () => {
  const { editor } = withReport(random(3), 'sum');
  // West is left out by choice. From here on the filter is a list of chosen items, so the new
  // place Center must stay hidden after the refresh as well.
  runRecord(editor, { op: 'filter_pivot', at: 'G3', field: 'Place', items: ['North', 'South', 'East'] });
  runRecord(editor, { op: 'set_cells', at: 'A2', values: [['Center', 'pear', 1000]] });
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  const labels = () => [5, 6, 7, 8, 9].map(row => valueAt(editor, row, 7));
  assert.deepEqual(labels().slice(0, 4), ['East', 'North', 'South', 'Grand Total']);
  runRecord(editor, {
    op: 'filter_pivot',
    at: 'G3',
    field: 'Place',
    items: ['North', 'South', 'East', 'Center'],
  });
  // Center comes after the places that were there before, not in alphabetical order, since the
  // refresh adds new items at the end.
  assert.deepEqual(labels(), ['East', 'North', 'South', 'Center', 'Grand Total']);
  runRecord(editor, { op: 'filter_pivot', at: 'G3', field: 'Place', items: null });
  runRecord(editor, { op: 'filter_pivot', at: 'G3', field: 'Fruit', items: null });
  // With five places the grand total stands in G10. One more place, entered into A3, pushes it to
  // G11, where this text is.
  runRecord(editor, { op: 'set_cells', at: 'G11', values: [['mine']] });
  runRecord(editor, { op: 'set_cells', at: 'A3', values: [['Far away']] });
  const before = editor.book;
  assert.throws(() => runRecord(editor, { op: 'refresh_pivot', at: 'G3' }), /already data/);
  // The strict comparison asks for the very same book, so the refused refresh can't have left any
  // change behind.
  assert.equal(editor.book, before);
  runRecord(editor, { op: 'refresh_pivot', at: 'G3', cover: true });
  assert.equal(valueAt(editor, 11, 7), 'Grand Total');
});

test('dates look in a report as they do in its source', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const values = [
    ['Day', 'Amount'],
    [46_296, 5],
    [46_297, 7],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  // The label in G4 has to take over this format from the source, or it would show the day in some
  // other way.
  runRecord(editor, { op: 'format_cells', at: 'A2:A3', numberFormat: 'yyyy"/"mm' });
  const fields = { rows: ['Day'], columns: [], filters: [], values: [{ field: 'Amount' }] };
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:B3', fields });
  assert.equal(editor.book.sheets[0]!.cells.at(4, 7)?.style.numberFormat, 'yyyy"/"mm');
});

const listed = (values: readonly (readonly (string | number)[])[]) => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  return editor;
};

test('a report goes on with the columns of its table when these get other names', () => {
  const editor = listed([
    ['Town', 'Q1'],
    ['Bonn', 2],
    ['Rome', 5],
  ]);
  runRecord(editor, { op: 'create_table', at: 'A1:B3', name: 'Answers' });
  const fields = { rows: ['Town'], columns: [], filters: [], values: [{ field: 'Q1' }] };
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'Answers', fields });
  // The calculated field refers to Q1, whose heading changes below. Its results of 8 and 10 after
  // the refresh show that the formula still finds the column.
  runRecord(editor, { op: 'calculate_pivot', at: 'G3', name: 'Twice', formula: '=Q1*2' });
  runRecord(editor, { op: 'insert_slicer', at: 'G3', field: 'Town' });
  const asking = '=GETPIVOTDATA("Sum of Q1",$G$3,"Town","Rome")';
  runRecord(editor, { op: 'set_cells', at: 'M1', values: [[asking]] });
  // Renames both columns of the table at once. The report, the formula in M1 and the slicer were
  // made with the old names.
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['City', "How's it?"]] });
  runRecord(editor, { op: 'set_cells', at: 'B2', values: [[4]] });
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  const rows = [4, 5, 6].map(row => [7, 8, 9].map(column => valueAt(editor, row, column)));
  assert.deepEqual(rows, [
    ['Bonn', 4, 8],
    ['Rome', 5, 10],
    ['Grand Total', 9, 18],
  ]);
  // The formula still asks for "Sum of Q1" and "Town" and gets the 5 of Rome, so the report goes
  // on answering to the names it was made with.
  assert.equal(valueAt(editor, 1, 13), 5);
  runRecord(editor, { op: 'choose_slicer', slicer: 'Town', items: ['Rome'] });
  // With Rome alone, the grand total moves up to row 5, and its doubled value is 5 * 2 = 10.
  assert.equal(valueAt(editor, 5, 9), 10);
});

test('fields are called as their headings read, and hours add up to hours', () => {
  const editor = listed([
    ['Who', 46_388, 46_419],
    ['a', 7.05, 1],
    ['a', 0.25, 2],
  ]);
  runRecord(editor, { op: 'format_cells', at: 'B1:C1', numberFormat: 'mmm yyyy' });
  runRecord(editor, { op: 'format_cells', at: 'B2:B3', numberFormat: '[h]:mm' });
  const arranged = (summary: 'sum' | 'count') => ({
    rows: ['Who'],
    columns: [],
    filters: [],
    values: [{ field: 'Jan 2027', summary }, { field: 'Feb 2027' }],
  });
  const shown = (row: number, column: number) => formatCell(editor.book.sheets[0]!.cells.at(row, column)!);
  runRecord(editor, { op: 'create_pivot', at: 'F3', source: 'A1:C3', fields: arranged('sum') });
  // 7.05 and 0.25 days are 7.3 days, or 175.2 hours, shown as 175:12. The second field has no
  // format of its own and shows a plain 3.
  assert.deepEqual([shown(3, 7), shown(5, 7), shown(5, 8)], ['Sum of Jan 2027', '175:12', '3']);
  runRecord(editor, { op: 'arrange_pivot', at: 'F3', ...arranged('count') });
  // A count of hours is no time, so the format of the source must not be applied to it; 2 days
  // would otherwise read as 48:00.
  assert.equal(shown(5, 7), '2');
});

test('a field that is called by a date stays in its report when a colleague of another region refreshes it', () => {
  const editor = listed([
    ['Who', 46_388],
    ['a', 1],
  ]);
  runRecord(editor, { op: 'format_cells', at: 'B1', numberFormat: 'm/d/yyyy' });
  const fields = { rows: ['Who'], columns: [], filters: [], values: [{ field: '1/1/2027' }] };
  runRecord(editor, { op: 'create_pivot', at: 'F3', source: 'A1:B2', fields });
  // In this region the heading would be written with dots and the day first. The field has to be
  // found nonetheless, and its results must keep the name they had.
  const elsewhere = new WorkbookEditor(editor.book, { locale: 'de-DE' });
  runRecord(elsewhere, { op: 'set_cells', at: 'B2', values: [[5]] });
  runRecord(elsewhere, { op: 'refresh_pivot', at: 'F3' });
  assert.deepEqual([valueAt(elsewhere, 3, 7), valueAt(elsewhere, 4, 7)], ['Sum of 1/1/2027', 5]);
});

test('a new report shows what its cells hold now, and so do older ones on the same cells', () => {
  const report = (field: string) => ({
    source: 'A1:B3',
    fields: { rows: ['Who'], columns: [], filters: [], values: [{ field }] },
  });
  const editor = listed([
    ['Who', 'Sum'],
    ['a', 5],
    ['b', 6],
  ]);
  runRecord(editor, { op: 'create_pivot', at: 'F3', ...report('Sum') });
  runRecord(editor, { op: 'set_cells', at: 'B3', values: [[100]] });
  runRecord(editor, { op: 'create_pivot', at: 'J3', ...report('Sum') });
  // Both totals are 5 + 100, although the first report was never refreshed: creating a second one
  // on the same cells brings it up to date, too.
  assert.deepEqual([valueAt(editor, 6, 7), valueAt(editor, 6, 11)], [105, 105]);
  runRecord(editor, { op: 'set_cells', at: 'B1', values: [['Amount']] });
  runRecord(editor, { op: 'create_pivot', at: 'N3', ...report('Amount') });
  // The older report still uses the field "Sum", which the source no longer has, so it must keep
  // its heading while the new one takes the new name.
  assert.deepEqual([valueAt(editor, 3, 7), valueAt(editor, 3, 15)], ['Sum of Sum', 'Sum of Amount']);
});

test('whole columns are read as far as they hold something, however they are written', () => {
  for (const source of ['A:B', '=One!$A:$B', 'One!$A$1:$B$3']) {
    const editor = listed([
      ['Who', 'Sum'],
      ['a', 5],
      ['b', 6],
    ]);
    const fields = { rows: ['Who'], columns: [], filters: [], values: [{ field: 'Sum' }] };
    runRecord(editor, { op: 'create_pivot', at: 'F1', source, fields });
    // The source has three rows, so the total has to come in row 4. If the empty rows below were
    // read as records, an item "(blank)" would stand before it.
    assert.deepEqual([valueAt(editor, 4, 6), valueAt(editor, 4, 7)], ['Grand Total', 11], source);
  }
});

test('groups of dates reach over what a refresh finds, unless somebody chose where they end', () => {
  const groups = (chosen: { readonly end?: number }) => {
    const editor = listed([
      ['Day', 'Sum'],
      ['1/5/2026', 5],
      ['2/8/2027', 7],
      ['', 9],
    ]);
    const fields = { rows: ['Day'], columns: [], filters: [], values: [{ field: 'Sum' }] };
    runRecord(editor, { op: 'create_pivot', at: 'F3', source: 'A1:B4', fields });
    runRecord(editor, { op: 'group_pivot', at: 'F4', field: 'Day', levels: ['years'], ...chosen });
    // Replaces the one day in 2026 by one in 2028, after the groups were made for 2026 and 2027.
    // The group of 2026 is then empty and no longer shown.
    runRecord(editor, { op: 'set_cells', at: 'A2', values: [['3/3/2028']] });
    runRecord(editor, { op: 'refresh_pivot', at: 'F3' });
    return [4, 5, 6].map(row => [valueAt(editor, row, 6), valueAt(editor, row, 7)]);
  };
  assert.deepEqual(groups({}), [
    ['(blank)', 9],
    ['2027', 7],
    ['2028', 5],
  ]);
  // 46,752 is 31 December 2027. An end that was chosen stays as it is, so the day in 2028 falls
  // into the outer group behind it.
  const chosen = groups({ end: 46_752 });
  assert.deepEqual(chosen.at(-1), ['>12/31/2027', 5]);
});

test('fields follow the columns of their source by name', () => {
  const { editor } = withReport(random(5), 'sum');
  const { row, column } = position('K9');
  const total = valueAt(editor, row, column);
  // A new column between Place and Fruit moves the other two and pushes the report from G3 to H3.
  // Fields found by position would now take Note for Fruit, and Fruit for Amount.
  runRecord(editor, { op: 'insert_lines', at: 'B1', axis: 'column' });
  runRecord(editor, { op: 'set_cells', at: 'B1', values: [['Note']] });
  runRecord(editor, { op: 'refresh_pivot', at: 'H3' });
  assert.equal(valueAt(editor, 3, 8), 'Sum of Amount');
  assert.equal(valueAt(editor, row, column + 1), total);
});

test('names of fields are marked as such, wherever the report has them: others show arrows only there', () => {
  const { editor, fields } = withReport(random(2), 'sum');
  const marked = () => {
    const found: string[] = [];
    // Looks at the marks as they are read back from a saved file, not at those in the editor.
    const { sheets } = parseXlsx(saveWorkbook(editor.book, parseXlsx(sheetFile({ One: '<sheetData/>' }))));
    sheets[0]!.cells.forEach(({ address, style }) => {
      if (style.pivotButton) found.push(address);
    });
    return found;
  };
  assert.deepEqual(marked(), ['G3', 'H3', 'G4']);
  // Formatting by hand touches cells with and without a mark. After the next arrangement, H3 and
  // G4 are no longer names of fields, and their kept looks must not carry the old mark along.
  runRecord(editor, { op: 'format_cells', at: 'G3:M4', font: { bold: true } });
  runRecord(editor, { op: 'arrange_pivot', at: 'G3', ...fields, columns: [], filters: ['Fruit'] });
  assert.deepEqual(marked(), ['G1', 'G3']);
  const [sheet] = editor.book.sheets;
  // The copy of the report at P1 is just cells, so the mark of G1 and G3 must not travel with the
  // look that is pasted.
  pasteCells(editor, sheet!, parseRange('P1'), copiedCells(editor.book, sheet!, [parseRange('G1:H4')]));
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  assert.deepEqual(marked(), ['G1', 'G3']);
});

test('real reports are laid out as they are stored', () => {
  const folder = join(import.meta.dirname, '../../../../shared/samples/xlsx');
  for (const [name, compared] of [
    ['ExcelPivotTableSample', 26],
    ['54436', 8],
  ] as const) {
    const file = join(folder, `${name}.xlsx`);
    // A sample that isn't in the folder is passed over.
    if (!existsSync(file)) continue;
    const reports = comparedReports(parseXlsx(new Uint8Array(readFileSync(file))));
    assert.deepEqual(
      reports.flatMap(({ differences }) => differences),
      [],
    );
    // The list of differences would also be empty if nothing had been compared, so the number of
    // equal results is checked, too.
    assert.equal(
      reports.reduce((sum, { equal }) => sum + equal, 0),
      compared,
    );
  }
});

test('data of a deleted PivotTable leaves the file, unless another one shows it', () => {
  const { editor, fields } = withReport(random(9), 'sum');
  runRecord(editor, { op: 'create_pivot', at: 'P3', source: 'A1:C61', fields });
  const empty = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const opened = parseXlsx(saveWorkbook(editor.book, empty));
  // Starts from a saved file, so that the data to be removed are parts that came with the file and
  // not just some that this editor made.
  const again = new WorkbookEditor(opened);
  const caches = () => {
    const { package: source } = parseXlsx(saveWorkbook(again.book, opened));
    const holds = new TextDecoder().decode(source.partPeek('xl/workbook.xml')).includes('<pivotCache ');
    // Counts the parts directly in the folder of the caches and looks whether the workbook still
    // refers to one. Both have to go together, as a reference without its part would leave a
    // broken file.
    return [source.partNames().filter(name => name.includes('pivotCache/pivot')).length, holds];
  };
  runRecord(again, { op: 'clear_cells', at: 'G1:N20', what: 'all' });
  // The report at P3 still shows the same data, so the definition and the records have to stay.
  assert.deepEqual(caches(), [2, true]);
  runRecord(again, { op: 'clear_cells', at: 'P1:X20', what: 'all' });
  assert.deepEqual(caches(), [0, false]);
});

test('results are set against those of other items', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const sales = [
    ['Place', 'Amount'],
    ['East', 12],
    ['North', 1],
    ['West', 4],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: sales });
  const shown = (showAs: string, baseItem?: string) => {
    const compared = { showAs, baseField: 'Place', ...(baseItem && { baseItem }) };
    const values = [{ field: 'Amount', name: 'Result', ...compared }];
    runRecord(editor, { op: 'arrange_pivot', at: 'G3', rows: ['Place'], columns: [], filters: [], values });
    return [4, 5, 6, 7].map(row => valueAt(editor, row, 8));
  };
  const toWest = { field: 'Amount', showAs: 'difference', baseField: 'Place', baseItem: 'West' };
  const fields = { rows: ['Place'], columns: [], filters: [], values: [toWest] };
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:B4', fields });
  // West has 4, so East shows 12 - 4 = 8 as soon as the report is created, without a later
  // arrangement.
  assert.equal(valueAt(editor, 4, 8), 8, 'from the beginning');
  // The items are 12, 1 and 4 with a total of 17. Against the previous item North gives 1 - 12 =
  // -11; as a percentage against the next, East gives (12 - 1) / 1 = 11. An item with no neighbour
  // on that side stays empty, and so does the total, except as a share of its parent.
  for (const [showAs, baseItem, expected] of [
    ['difference', '(previous)', [null, -11, 3, null]],
    ['percentDiff', '(next)', [11, -0.75, null, null]],
    ['percent', 'West', [3, 0.25, 1, null]],
    ['runTotal', undefined, [12, 13, 17, null]],
    ['percentOfRunningTotal', undefined, [12 / 17, 13 / 17, 1, null]],
    ['rankDescending', undefined, [1, 3, 2, null]],
    ['percentOfParentRow', undefined, [12 / 17, 1 / 17, 4 / 17, 1]],
  ] as const) {
    assert.deepEqual(shown(showAs, baseItem), expected, showAs);
    const stored = new TextDecoder().decode(editor.book.package.partPeek('xl/pivotTables/pivotTable1.xml'));
    // Some modes are stored in the attribute showDataAs and others in one whose name ends in
    // "howAs", so either of them will do.
    assert.ok(stored.includes(`howAs="${showAs}"`) || stored.includes(`showDataAs="${showAs}"`), showAs);
  }
});

test('a report that was stored without room waits for it, and shows itself once there is some', () => {
  const { editor } = withReport(random(5), 'sum');
  const part = 'xl/pivotTables/pivotTable1.xml';
  const sheet = editor.book.sheets[0]!;
  const refresh = () => runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  // Builds the state of a file whose report found no room: the definition stays, but its location
  // is the single cell G3, which shows #SPILL!. The definition is taken from a second editor with
  // the same seed, as clear_pivot removes the one here.
  editor.transact('As stored', () => {
    runRecord(editor, { op: 'clear_pivot', at: 'G3' });
    const { package: source } = withReport(random(5), 'sum').editor.book;
    const stored = new TextDecoder()
      .decode(source.partPeek(part))
      .replace(
        /<location[^>]*>/,
        '<location ref="G3" firstHeaderRow="0" firstDataRow="0" firstDataCol="0"/>',
      );
    editor.replacePart(part, new TextEncoder().encode(stored));
    editor.putCell(sheet, { ...blankCell(sheet, 3, 7), value: '#SPILL!', valueType: 'e' });
  });
  // H5 lies where the results would go. The refresh must neither overwrite it nor throw, but leave
  // the error in place.
  runRecord(editor, { op: 'set_cells', at: 'H5', values: [['mine']] });
  refresh();
  assert.deepEqual([valueAt(editor, 3, 7), valueAt(editor, 5, 8)], ['#SPILL!', 'mine']);
  runRecord(editor, { op: 'set_cells', at: 'H5', values: [['']] });
  refresh();
  assert.deepEqual([valueAt(editor, 3, 7), valueAt(editor, 5, 7)], ['Sum of Amount', 'East']);
});

test('formats that somebody gave cells of a report go with the next update where it says so', () => {
  for (const preserveFormatting of [true, false]) {
    const { editor } = withReport(random(5), 'sum');
    runRecord(editor, { op: 'option_pivot', at: 'G3', preserveFormatting });
    runRecord(editor, { op: 'format_cells', at: 'G5', font: { bold: true } });
    runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
    // Without the option, the refresh writes G5 anew and the bold type is lost, so the expected
    // value is the option itself.
    assert.equal(editor.book.sheets[0]!.cells.at(5, 7)!.style.font.bold ?? false, preserveFormatting);
  }
});

test('the details of a value are the records behind it, as the filters of the report leave them', () => {
  const { editor } = withReport(random(5), 'sum');
  runRecord(editor, { op: 'filter_pivot', at: 'G3', field: 'Fruit', items: ['apple', 'pear'] });
  // Column 10 holds the grand totals, since just two fruits are left. The total is read now
  // because the sheet with the details will become the first one, which valueAt reads.
  const total = valueAt(editor, 5, 10);
  runRecord(editor, { op: 'detail_pivot', at: 'J5' });
  const [made] = editor.book.sheets;
  // The records stand in a table below its headings, so the bottom row less one is their number,
  // and the first of them is in row 2.
  const rows = Array.from({ length: made!.tables[0]!.range.bottom - 1 }, (_, row) =>
    [1, 2, 3].map(column => made!.cells.valueAt(row + 2, column)),
  );
  assert.ok(
    rows.length > 0 && rows.every(([place, kind]) => place === 'East' && /apple|pear/.test(`${kind}`)),
  );
  // Amounts are eighths, so the sum over the details has to equal the total of the report exactly.
  assert.equal(
    rows.reduce((sum, [, , amount]) => sum + Number(amount), 0),
    total,
  );
});

test('labels say what cells show, texts are counted, and numbers with decimals get ranges that meet', () => {
  const editor = listed([
    ['Day', 'Place', 'Price', 'Start'],
    ['1/5/2026', 'North', 0.5, '8:30 AM'],
    ['1/5/2026', 'South', 1.7, '4:30 PM'],
  ]);
  const fields = { rows: ['Day', 'Place'], columns: [], filters: [], values: [{ field: 'Place' }] };
  runRecord(editor, { op: 'create_pivot', at: 'H3', source: 'A1:D3', fields });
  runRecord(editor, { op: 'change_pivot', at: 'H3', form: 'tabular' });
  const column = (number: number) => Array.from({ length: 4 }, (_, at) => valueAt(editor, at + 3, number));
  // 46,027 is 5 January 2026. The label of the day is a number that its format shows as a date,
  // and the second place leaves it empty, while the label of the total has to spell the date out
  // as text.
  assert.deepEqual(column(8), ['Day', 46_027, null, '1/5/2026 Total']);
  assert.deepEqual(column(10), ['Count of Place', 1, 1, 2]);

  const prices = { rows: ['Price'], columns: [], filters: [], values: [{ field: 'Price' }] };
  runRecord(editor, { op: 'create_pivot', at: 'H20', source: 'A1:D3', fields: prices });
  runRecord(editor, { op: 'group_pivot', at: 'H21', field: 'Price', start: 0, end: 2, interval: 1 });
  // Since the prices have decimals, neighbouring ranges share an end. For whole numbers the first
  // one would be called 0-0.
  assert.deepEqual([valueAt(editor, 21, 8), valueAt(editor, 22, 8)], ['0-1', '1-2']);

  const times = { rows: ['Start'], columns: [], filters: [], values: [{ field: 'Price' }] };
  runRecord(editor, { op: 'create_pivot', at: 'H40', source: 'A1:D3', fields: times });
  const part = 'xl/pivotCache/pivotCacheDefinition1.xml';
  // A time without a date is stored on 30 December 1899, the day that stands for serial 0.
  assert.match(new TextDecoder().decode(editor.book.package.bytes(part)), /<d v="1899-12-30T08:30:00"\/>/);
  runRecord(editor, { op: 'change_pivot', at: 'H40', totalRow: false });
  // The label has to come back as the bare time, 8.5 of 24 hours, without a day added to it.
  assert.ok(Math.abs(Number(valueAt(editor, 41, 8)) - 8.5 / 24) < 1e-9);
});

test('on a protected sheet reports stay as they are, unless PivotTables may be used', async () => {
  const { editor, fields } = withReport(random(3), 'sum');
  const [sheet] = editor.book.sheets;
  // With nothing allowed, each of the edits has to be refused. The same list runs again below,
  // once the protection lets PivotTables be used.
  await protectSheet(editor, sheet!, { allow: [] });
  const edits = [
    { op: 'arrange_pivot', at: 'G3', ...fields },
    { op: 'change_pivot', at: 'G3', name: 'Other' },
    { op: 'refresh_pivot', at: 'G3' },
  ] as const;
  for (const edit of edits) assert.throws(() => runRecord(editor, edit), /its sheet is protected/, edit.op);
  await unprotectSheet(editor, sheet!);
  await protectSheet(editor, sheet!, { allow: ['pivotTables'] });
  for (const edit of edits) runRecord(editor, edit);
});

test('columns that are gone show in the results that need them, and totals keep the words of the report', () => {
  const editor = listed([
    ['Region', 'Kind', 'Units', 'Price'],
    ['Ost', 'a', 2, 3],
    ['Ost', 'b', 4, 5],
  ]);
  const units = { field: 'Units' };
  const fields = { rows: ['Region', 'Kind'], columns: [], filters: [], values: [units] };
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:D3', fields });
  runRecord(editor, { op: 'change_pivot', at: 'G3', form: 'tabular' });
  // Types another name over the total of Ost in G6. The refresh writes this cell again and has to
  // keep the typed words, while the grand total keeps its own.
  editor.changeAsOpened(() => setInput(editor, editor.book.sheets[0]!, 6, 7, 'Ost Ergebnis'));
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  const column = (number: number, count = 5) =>
    Array.from({ length: count }, (_, at) => valueAt(editor, at + 3, number));
  assert.deepEqual(column(7), ['Region', 'Ost', null, 'Ost Ergebnis', 'Grand Total']);

  runRecord(editor, { op: 'calculate_pivot', at: 'G3', name: 'Revenue', formula: '=Units * Price' });
  // The first record has 2 units at a price of 3, hence 6.
  assert.deepEqual(column(10, 2), ['Sum of Revenue', 6]);
  const asRow = { op: 'arrange_pivot', at: 'G3', ...fields, rows: ['Revenue'] } as const;
  assert.throws(() => runRecord(editor, asRow), /only be placed in the Values area/);
  // Removes the prices, which the calculated field needs, and moves the report from G3 to F3, so
  // its results are now found in column 9.
  runRecord(editor, { op: 'delete_lines', at: 'D1', axis: 'column' });
  runRecord(editor, { op: 'refresh_pivot', at: 'F3' });
  assert.deepEqual(column(9, 2), ['Sum of Revenue', '#REF!']);

  const values = [units, { field: 'Units', name: 'Twice' }];
  // "Σ" places the names of the values among the rows, inside each kind. Both values are the
  // units, so kind "a" takes two rows with 2 in each.
  runRecord(editor, { op: 'arrange_pivot', at: 'F3', ...fields, rows: ['Kind', 'Σ'], values });
  // The word typed into the total of Ost is now used for the heading of the results, without the
  // name of the item.
  assert.deepEqual(column(8, 3), ['Ergebnis', 2, 2]);
});

test('dates are grouped from a typed day on, some days at a time, and reports move to a new sheet', () => {
  const editor = listed([
    ['Day', 'Sum'],
    ['1/5/2026', 1],
    ['1/9/2026', 2],
    ['1/20/2026', 4],
  ]);
  const fields = { rows: ['Day'], columns: [], filters: [], values: [{ field: 'Sum' }] };
  runRecord(editor, { op: 'create_pivot', at: 'F3', source: 'A1:B4', fields });
  const group = { op: 'group_pivot', at: 'F3', field: 'Day', levels: ['days'], interval: 7 } as const;
  // A text that is no date and a start behind the end are both mistakes of the person who typed
  // them, so they have to be reported as such.
  for (const limits of [{ start: 'soon' }, { start: '1/20/2026', end: '1/5/2026' }])
    assert.throws(() => runRecord(editor, { ...group, ...limits }), UserFacingError);
  runRecord(editor, { ...group, start: '1/5/2026' });
  const rows = (column: number) => [4, 5, 6].map(row => valueAt(editor, row, column));
  // Weeks are counted from the typed start: the 5th and the 9th fall into the first, with 1 + 2 =
  // 3, and the 20th into the third. The second week has no records and is left out.
  assert.deepEqual(rows(6), ['1/5/2026 - 1/11/2026', '1/19/2026 - 1/25/2026', 'Grand Total']);
  assert.deepEqual(rows(7), [3, 4, 7]);

  const before = editor.book;
  runRecord(editor, { op: 'arrange_pivot', at: 'F3', ...fields, filters: ['Sum'] });
  // Without a target the report goes to a sheet of its own. Its filter then stands in A1 and its
  // body starts in row 3.
  runRecord(editor, { op: 'move_pivot', at: 'F3' });
  // Sorted by tab, so that the new sheet is the first of the two.
  const [made, home] = editor.book.sheets.toSorted((one, other) => one.tab - other.tab);
  assert.deepEqual([made!.cells.valueAt(1, 1), made!.cells.valueAt(4, 2)], ['Sum', 3]);
  assert.equal(home!.cells.valueAt(3, 6), null);
  // Two steps back, for the move and for the arrangement, have to lead to the very same book, so
  // the new sheet must be part of a single step.
  editor.undo();
  editor.undo();
  assert.equal(editor.book, before);
});

test('values show the money of the region, fields with blanks are calculated with, and totals are called as their items', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened, { locale: 'de-DE', formulaLanguage: 'de' });
  const values = [
    ['Paid', 'Kind', 'Unit Price'],
    [false, 'a', 2],
    [true, 'b', 3],
  ];
  const fields = {
    rows: ['Paid', 'Kind'],
    columns: [],
    filters: [],
    values: [{ field: 'Unit Price', numberFormat: '$#,##0.00' }],
  };
  const place = { at: 'G3' } as const;
  for (const edit of [
    { op: 'set_cells', at: 'A1', values },
    { op: 'create_pivot', ...place, source: 'A1:C3', fields },
    { op: 'change_pivot', ...place, form: 'tabular' },
    { op: 'calculate_pivot', ...place, name: 'Double', formula: "=WENN('Unit Price'>1,5;'Unit Price'*2;0)" },
  ])
    runRecord(editor, edit as unknown as SheetEditRecord);
  const [{ cells }] = parseXlsx(saveWorkbook(editor.book, opened)).sheets;
  const { style } = cells.get('I4')!;
  assert.deepEqual(
    [style.numberFormat, cells.get('J4')?.value, cells.get('G5')?.value],
    ['#,##0.00\\ "€"', 4, 'FALSE Total'],
  );
});

test('a report isn’t moved to where it has no room', () => {
  const { editor } = withReport(random(3), 'sum');
  const { cells } = editor.book.sheets[0]!;
  // XFD is the last column of a sheet, and the report is several columns wide.
  assert.throws(() => runRecord(editor, { op: 'move_pivot', at: 'G3', to: 'XFD3' }), /no room/);
  // The cells have to be the same object as before, so the old report wasn't cleared before the
  // lack of room was noticed.
  assert.equal(editor.book.sheets[0]!.cells, cells);
});
