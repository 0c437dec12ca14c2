/*
 * Checks that charts follow their cells when lines are inserted, deleted or moved, and when a
 * sheet gets another name. The tests start from the same small table or a few prices, insert a
 * chart, run editing records and read the stored chart again from the package. Points are compared
 * by number, counted from 0 within the range of the series, so an expected number changes when
 * cells before the point come or go. The last test has no chart in the workbook: it hands over
 * references with followSeries, edits, and asks followedSeries where they are now.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type StoredSeries, seriesOf } from '#charts/data/series-sources.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { ownPoints } from '#charts/edit/series/own-points.ts';
import { finished } from '#core/bytes/paced.ts';
import { elements, first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { renameSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { chartSources } from './chart-of-object.ts';
import { followedSeries, followSeries } from './outer-chart.ts';

/** Months in A2:A5, with numbers in B and C. */
function months() {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
  // Jan gets 1 and 5, Apr gets 4 and 8. Point 0 of a series is therefore row 2, and point 2 is Mar
  // in row 4.
  const lines = ['Jan', 'Feb', 'Mar', 'Apr'].map((month, at) => [month, at + 1, at + 5]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[null, 'North', 'South'], ...lines] });
  return editor;
}

test('a point keeps its color and label when lines come or go', () => {
  for (const form of ['column', 'waterfall'] as const) {
    const editor = months();
    runRecord(editor, { op: 'insert_chart', at: 'A1:B5', form });
    // The pattern fits names that begin with chartEx as well as plain chart parts, so both forms
    // of the loop are found.
    const part = editor.book.package.partNames().find(name => /charts\/chart[^/]*\.xml$/.test(name))!;
    const own = () => ownPoints(first(new WorkbookParts(editor.book.package).read(part))!)[0];
    const elements = { 'series:0/point:2': { fill: { type: 'solid', color: '#FF0000' } } } as const;
    runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change: { elements } });
    // Follows Mar, at first in row 4. Without Feb it is point 1 in row 3; two rows above the table
    // move it to row 5 but leave it point 1; a row put in at 5 makes it point 2 in row 6; deleting
    // row 6 removes it together with its look.
    const steps = [
      [{ op: 'delete_lines', axis: 'row', at: 'A3' }, [1]],
      [{ op: 'insert_lines', axis: 'row', at: 'A1:A2' }, [1]],
      [{ op: 'insert_lines', axis: 'row', at: 'A5' }, [2]],
      [{ op: 'delete_lines', axis: 'row', at: 'A6' }, []],
    ] as const;
    assert.deepEqual(own(), [2], form);
    for (const [record, expected] of steps) {
      runRecord(editor, record);
      assert.deepEqual(own(), expected, `${form}: ${JSON.stringify(record)}`);
    }
    // One undo for each record. The look of the point must return with the cells, although the
    // last step had dropped it.
    for (const _ of steps) editor.undo();
    assert.deepEqual(own(), [2]);
  }
});

test('a point keeps its color when its row is cut and put between others', () => {
  const editor = months();
  runRecord(editor, { op: 'insert_chart', at: 'A1:C5', form: 'column' });
  const part = editor.book.package.partNames().find(name => /charts\/chart[^/]*\.xml$/.test(name))!;
  const red = { fill: { type: 'solid', color: '#FF0000' } } as const;
  const elements = { 'series:0/point:0': red, 'series:0/point:2': red };
  runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change: { elements } });
  const own = () => ownPoints(first(new WorkbookParts(editor.book.package).read(part))!)[0];
  // Points 0 and 2 are Jan and Mar. Putting Jan before row 5 gives Feb, Mar, Jan, Apr, so they
  // become 2 and 1. The second move takes Jan from row 4 back to the top, which restores 0 and 2.
  const steps = [
    ['A2:C2', 'A5', [1, 2]],
    ['A4:C4', 'A2', [0, 2]],
  ] as const;
  for (const [range, to, expected] of steps) {
    // The last argument marks the cells as cut, so the row moves instead of being doubled.
    const copied = copiedCells(editor.book, editor.book.sheets[0]!, [parseRange(range)], true);
    editor.transact('Move', () => finished(insertingCopied(editor, 1, position(to), copied, 'down')));
    assert.deepEqual(own(), expected, `${range} to ${to}`);
  }
});

test('points of a series that is hidden in its chart keep their colors, too, when lines come', () => {
  const editor = months();
  runRecord(editor, { op: 'insert_chart', at: 'A1:C5', form: 'column' });
  const part = editor.book.package.partNames().find(name => /charts\/chart[^/]*\.xml$/.test(name))!;
  const change = (change: ChartEdit) => runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change });
  change({ elements: { 'series:0/point:2': { fill: { type: 'solid', color: '#FF0000' } } } });
  // The series is out of sight while the row is inserted, so its points have to be followed where
  // the chart keeps hidden series.
  change({ filter: { series: 0, shows: false } });
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A3' });
  change({ filter: { series: 0, shows: true } });
  // The order is now Jan, an empty row, Feb, Mar, Apr, so Mar went from 2 to 3. The second series
  // has no points of its own and gets none.
  assert.deepEqual(ownPoints(first(new WorkbookParts(editor.book.package).read(part))!), [[3], []]);
});

test('a series whose column is deleted leaves its chart; the last one keeps what it shows', () => {
  const editor = months();
  runRecord(editor, { op: 'insert_chart', at: 'A1:C5', form: 'column' });
  const values = () => chartSources(editor.book, editor.book.sheets[0]!, '2').map(source => source.values);
  // After the first delete, the numbers of South have moved from C to B, and its series is the one
  // left. The second delete takes these, too, but a chart isn't emptied: the last series stays
  // with a broken reference.
  const steps = ['=Data!$B$2:$B$5', '=Data!#REF!'];
  for (const expected of steps) {
    runRecord(editor, { op: 'delete_lines', axis: 'column', at: 'B1' });
    assert.deepEqual(values(), [expected]);
  }
  // Undoing both deletes must bring back the dropped series as well as the references.
  for (const _ of steps) editor.undo();
  assert.deepEqual(values(), ['=Data!$B$2:$B$5', '=Data!$C$2:$C$5']);
});

test('the prices of a few days make a stock chart, though they lie wider than high', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
  // Two days with three prices each. Taking rows as series would give two, Mon and Tue, while the
  // chart needs High, Low and Close.
  const days = [
    ['Mon', 5, 1, 3],
    ['Tue', 6, 2, 4],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['', 'High', 'Low', 'Close'], ...days] });
  runRecord(editor, { op: 'insert_chart', at: 'A1:D3', form: 'stock' });
  // The names come from the header cells B1 to D1, which shows that the columns became the series.
  assert.deepEqual(
    chartSources(editor.book, editor.book.sheets[0]!, '2').map(({ name }) => name),
    ['=Data!$B$1', '=Data!$C$1', '=Data!$D$1'],
  );
});

test('a slice that comes between others has a color of its own, which no bar takes over', () => {
  const editor = months();
  runRecord(editor, { op: 'insert_chart', at: 'A1:B5', form: 'pie' });
  // The empty row between Feb and Mar makes a fifth slice.
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A4' });
  const part = editor.book.package.partNames().find(name => /charts\/chart[^/]*\.xml$/.test(name))!;
  const points = () => {
    const [{ series }] = seriesOf(first(new WorkbookParts(editor.book.package).read(part))!) as [
      StoredSeries,
    ];
    return elements(series, 'dPt');
  };
  const colors = points().map(point => serialize(first(first(point, 'spPr'), 'solidFill')!));
  // Equal fills would fall together in the set, so a size of 5 proves both that there are five
  // slices and that no two share a color.
  assert.equal(new Set(colors).size, 5);
  // The slice colors belong to the pie. As columns, the points must have no stored look left.
  runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change: { form: 'column' } });
  assert.deepEqual(points(), []);
});

test('the chart around a workbook hears where its cells are, and which are gone', () => {
  const source = (column: string) => ({
    name: `=Data!$${column}$1`,
    categories: '=Data!$A$2:$A$5',
    values: `=Data!$${column}$2:$${column}$5`,
  });
  // The second series has looks of its own at points 0 and 2, which are the cells C2 and C4.
  const series = { sources: [source('B'), source('C')], ownPoints: [[], [0, 2]] };
  // Uses a new workbook for each case. followSeries must come before the change, because
  // references are followed from that call on.
  const after = (change: (editor: WorkbookEditor) => void) => {
    const editor = months();
    followSeries(editor, series);
    change(editor);
    return followedSeries(editor.book, series);
  };
  // A new value in a cell moves nothing, and undefined tells the outer chart that there is nothing
  // to take over.
  assert.equal(
    after(editor => runRecord(editor, { op: 'set_cells', at: 'B2', values: [[9]] })),
    undefined,
  );
  assert.deepEqual(
    after(editor => renameSheet(editor, editor.book.sheets[0], 'My data'))?.map(({ values }) => values),
    ["='My data'!$B$2:$B$5", "='My data'!$C$2:$C$5"],
  );
  // Without column B the first series is gone and South moves there. Deleting rows 1 and 2 then
  // takes the name in the header and the cell of point 0.
  const moved = after(editor => {
    runRecord(editor, { op: 'delete_lines', axis: 'column', at: 'B1' });
    runRecord(editor, { op: 'delete_lines', axis: 'row', at: 'A1:A2' });
  });
  // The one series left is number 1 of those handed over. Its name is absent because that cell is
  // gone. Old point 2 was C4, is now B2, and so is point 1 of B1:B3; old point 0 has no entry.
  assert.deepEqual(moved, [
    { from: 1, categories: '=Data!$A$1:$A$3', values: '=Data!$B$1:$B$3', points: [[2, 1]] },
  ]);
});
