/*
 * Runs edit records against workbooks in memory and reads the chart back to see what it shows.
 * Each test builds its own editor, fills cells from A1, makes a PivotTable at G3 and inserts a
 * chart there, which then has the object id 2. Steps within a test build on each other, so their
 * order matters. Covered are following the report through new layouts, names and numbers, keeping
 * colors through filters, and leaving the workbook as a plain chart.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carriedChart } from '#charts/create/carried-chart.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { chartPartOf, editCharts } from '#xlsx/edit/charts/chart-of-object.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { emptyWorkbook } from '#xlsx/embedded/empty-workbook.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/**
 * Some pairs are absent on purpose of the checks below: North has no Tea in year b, and South has
 * no Milk, so gaps and uneven groups occur.
 */
const sales = [
  ['Region', 'Item', 'Year', 'Sum'],
  ['North', 'Tea', 'a', 1],
  ['North', 'Milk', 'b', 2],
  ['South', 'Tea', 'a', 4],
  ['South', 'Tea', 'b', 8],
];

/** Names of series with their numbers, and the names of the categories from the innermost on. */
function shown(book: Workbook) {
  const [sheet] = book.sheets;
  const { chart } = readSheetChart(book, sheet!, chartPartOf(book, sheet!, '2')!);
  const all = chart!.groups.flatMap(({ series }) => series);
  const [first] = all;
  // Gaps become null so that they compare plainly; a chart without series has no `names`.
  return {
    series: all.map(({ name, values }) => [name, ...values.map(value => value ?? null)]),
    names: first && [first.categories, ...(first.outerCategories ?? [])],
  };
}

test('a PivotChart shows the details of its PivotTable, and follows it', () => {
  const opened = emptyWorkbook('Data');
  const editor = new WorkbookEditor(opened);
  const arrange = (rows: readonly string[], columns: readonly string[]) =>
    runRecord(editor, {
      op: 'arrange_pivot',
      at: 'G3',
      rows,
      columns,
      filters: [],
      values: [{ field: 'Sum' }],
    });
  runRecord(editor, { op: 'set_cells', at: 'A1', values: sales });
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:D5' });
  // The cell lies in the report, which makes this a PivotChart rather than a chart of a cell
  // range.
  runRecord(editor, { op: 'insert_chart', at: 'G3', form: 'column' });
  // The report has no value fields yet, so there is nothing to plot.
  assert.deepEqual(shown(editor.book).series, []);
  arrange(['Region'], []);
  // Without column fields there is one series, called Total: North is 1 + 2 = 3 and South 4 + 8 =
  // 12.
  assert.deepEqual(shown(editor.book), { series: [['Total', 3, 12]], names: [['North', 'South']] });
  arrange(['Region', 'Item'], ['Year']);
  // The points are North Milk, North Tea and South Tea. Year a has 1 and 4 for the two Teas, year
  // b has 2 and 8 for the first and last. North is named only where it begins, and sums of whole
  // regions don't appear.
  const expected = {
    series: [
      ['a', null, 1, 4],
      ['b', 2, null, 8],
    ],
    names: [
      ['Milk', 'Tea', 'Tea'],
      ['North', '', 'South'],
    ],
  };
  assert.deepEqual(shown(editor.book), expected);
  const [home] = editor.book.sheets;
  // The chart was inserted while it had no series, yet has a legend now that there are two.
  assert.ok(readSheetChart(editor.book, home!, chartPartOf(editor.book, home!, '2')!).chart?.legend);
  // After both renames the chart must still be found by the refresh below, which brings the 9 into
  // series b.
  runRecord(editor, { op: 'rename_sheet', name: 'Year 2026' });
  runRecord(editor, { op: 'change_pivot', at: 'G3', name: 'Sales' });
  runRecord(editor, { op: 'set_cells', at: 'D5', values: [[9]] });
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  // Saved and parsed again, so the check covers what the file holds, not just the state in memory.
  const book = parseXlsx(saveWorkbook(editor.book, opened));
  assert.deepEqual(shown(book).series[1], ['b', 2, null, 9]);
  // A negative sum sends a bar below the axis, where the category names would stand.
  runRecord(editor, { op: 'set_cells', at: 'D5', values: [[-9]] });
  runRecord(editor, { op: 'refresh_pivot', at: 'G3' });
  const [sheet] = editor.book.sheets;
  const { chart } = readSheetChart(editor.book, sheet!, chartPartOf(editor.book, sheet!, '2')!);
  assert.equal(chart!.axes[0]!.labels, 'low', 'no bar covers the names');
  assert.throws(() => runRecord(editor, { op: 'insert_chart', at: 'G3', form: 'scatter' }), /another one/);
  assert.throws(
    () => editCharts(editor, editor.book.sheets[0]!, ['2'], { switched: true }),
    /PivotTable/,
    'it would lose its numbers',
  );
});

test('series and points of a PivotChart keep their colors while others are filtered out and come back', () => {
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [...sales, ['West', 'Tea', 'c', 5]] });
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:D6' });
  runRecord(editor, {
    op: 'arrange_pivot',
    at: 'G3',
    rows: ['Region'],
    columns: ['Year'],
    filters: [],
    values: [{ field: 'Sum' }],
  });
  runRecord(editor, { op: 'insert_chart', at: 'G3', form: 'column' });
  const fill = (color: string) => ({ fill: { type: 'solid', color } }) as const;
  // Both count from zero: series 1 is b, and point 2 of series 2 is West in series c.
  editCharts(editor, editor.book.sheets[0]!, ['2'], {
    elements: { 'series:1': fill('#ff0000'), 'series:2/point:2': fill('#00ff00') },
  });
  // Gives name, position, solid fill and the categories of points with a look of their own. An
  // empty fill leaves two spaces, as in `c 2  West`.
  const looks = () => {
    const [sheet] = editor.book.sheets;
    const { chart } = readSheetChart(editor.book, sheet!, chartPartOf(editor.book, sheet!, '2')!);
    return chart!.groups.flatMap(({ series }) =>
      series.map(({ name, position, categories, look, points }) =>
        [
          name,
          position,
          look.fill?.type === 'solid' ? look.fill.color : '',
          ...Object.entries(points).map(([at]) => categories[Number(at)]),
        ]
          .join(' ')
          .trim(),
      ),
    );
  };
  const all = looks();
  const filter = (field: string, items: readonly string[]) =>
    runRecord(editor, { op: 'filter_pivot', at: 'G3', field, items });
  assert.deepEqual(all, ['a 0', 'b 1 #ff0000', 'c 2  West']);
  // With a gone, b and c keep positions 1 and 2 instead of moving up.
  filter('Year', ['b', 'c']);
  assert.deepEqual(looks(), ['b 1 #ff0000', 'c 2  West']);
  // West moves from point 2 to point 1, and its look has to move along.
  filter('Region', ['South', 'West']);
  assert.deepEqual(looks(), ['b 1 #ff0000', 'c 2  West']);
  // Series a is new to the chart here and takes 0, the lowest number that b and c leave free.
  runRecord(editor, { op: 'clear_pivot_filters', at: 'G3' });
  assert.deepEqual(looks(), all);
  // The colored ones themselves come back with their colors.
  filter('Year', ['a']);
  // Now b, c and West are all out of the chart, so their looks can only return from what was
  // remembered with the report.
  filter('Region', ['North']);
  assert.deepEqual(looks(), ['a 0']);
  runRecord(editor, { op: 'clear_pivot_filters', at: 'G3' });
  assert.deepEqual(looks(), all);
});

test('a PivotChart that leaves its workbook is a plain chart with what it shows', () => {
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  runRecord(editor, { op: 'set_cells', at: 'A1', values: sales });
  runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:D5' });
  runRecord(editor, { op: 'insert_chart', at: 'G3', form: 'column' });
  const carried = (rows: readonly string[]) => {
    // Shares of a row are shown as percentages, so the number format must reach the carried chart
    // too.
    const values = [{ field: 'Sum', showAs: 'percentOfRow' }];
    runRecord(editor, { op: 'arrange_pivot', at: 'G3', rows, columns: ['Year'], filters: [], values });
    const { book } = editor;
    const [home] = book.sheets;
    const root = first(new StagedParts(book.package).read(chartPartOf(book, home!, '2')!))!;
    const { xml, table } = carriedChart(root, { width: 9, height: 9 }, chartCells(book, { home: home! }));
    // Texts within `tx` are the names of the series.
    const names = walk(parseElement(xml), 'tx').flatMap(name => walk(name, 'v').map(textContent));
    return [names.join(), /pivot/i.test(xml), /<c:formatCode>0.00%</.test(xml), table !== undefined];
  };
  assert.deepEqual(carried(['Region']), ['a,b', false, true, true]);
  // The second row field gives the categories two levels, and then no table is expected beside the
  // chart.
  assert.deepEqual(carried(['Region', 'Item']), ['a,b', false, true, false]);
});
