/*
 * Checks that charts stay in step with the cells behind them, on slides and in worksheets.
 * Typically a test inserts a chart, takes out its workbook, changes cells with `runRecord`, hands
 * the saved workbook back and reads the chart again as series, caches or markup. Tests of whole
 * presentations pass bytes on from edit to edit, so each step has to start from the file that the
 * last one returned. Others keep one `StagedParts` and change it in place. The fixed part names
 * hold because each file gets a single chart first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carriedChart, chartForSheet } from '#charts/create/carried-chart.ts';
import { addEmbeddedChart, editEmbeddedChart, workbookOfChart } from '#charts/create/embedded-chart.ts';
import { keptWorkbook } from '#charts/create/kept-workbook.ts';
import { linkedWorkbook } from '#charts/create/linked-workbook.ts';
import { checkCaches } from '#charts/data/caches.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { linkWorkbook } from '#charts/design/new-chart.ts';
import { ownPoints } from '#charts/edit/series/own-points.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, valueIn, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile } from '#test-support/office-file.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { followedSeries, followSeries } from '#xlsx/edit/charts/outer-chart.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { embeddedWorkbooks } from './chart-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

/**
 * A fixed time and name, so that what the edits sign doesn't depend on when the tests run.
 */
const stamp = { at: new Date(0), by: 'Ann' };
const changed = async (file: Uint8Array, ...operations: readonly DeckOperation[]) => {
  const { bytes, leftOut } = await applyPptxEdits(file, operations as never, { stamp });
  // An operation that was left out would otherwise show only later, as a chart that puzzlingly
  // didn't change.
  assert.deepEqual(leftOut, []);
  return bytes;
};
const box = { left: 0, top: 0, width: 400, height: 300 };
/**
 * Each call stages the parts anew, so changes made through one result aren't seen through the
 * next. Tests that edit parts keep one in a variable.
 */
const partsOf = (file: Uint8Array) => new StagedParts(new OfficePackage(file));
/**
 * One entry for each slide, in order: the data of its first chart, or undefined where it has none.
 */
const chartsOn = (file: Uint8Array) =>
  parsePptx(file, {}).slides.map(({ shapes }) => shapes.find(({ chartData }) => chartData)?.chartData);

test('a chart on a slide follows its workbook, also into a row that was typed below', async () => {
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: {
      form: 'column',
      ...box,
      data: [
        [null, 'North'],
        ['Jan', 1],
        ['Feb', 2],
      ],
    },
  });
  // This state, with Feb as the last row, is needed twice: it is edited now, and given back
  // unchanged further down.
  const before = workbookOfChart(partsOf(file), 'ppt/charts/chart1.xml')!;
  const editor = new WorkbookEditor(parseXlsx(before));
  // Row 3 gets a new number, and row 4 lies below the cells A1:B3 that the chart was made from.
  runRecord(editor, {
    op: 'set_cells',
    at: 'A3',
    values: [
      ['Feb', 5],
      ['Mar', 9],
    ],
  });
  const workbook = saveWorkbook(editor.book, editor.saved);
  const shape = parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!;
  // Only the workbook is handed over, with no word on the range: the chart itself has to take in
  // the row for Mar.
  const after = await changed(file, {
    type: 'chart.data',
    slideIndex: 0,
    frameId: String(shape.id),
    sourcePackage: toBase64(workbook),
  });
  const [series] = chartsOn(after)[0]!.chart!.groups[0]!.series;
  assert.deepEqual(
    [series!.categories, series!.values],
    [
      ['Jan', 'Feb', 'Mar'],
      [1, 5, 9],
    ],
  );
  // The workbook is stored byte for byte as it was given, not saved once more.
  assert.deepEqual(workbookOfChart(partsOf(after), 'ppt/charts/chart1.xml'), workbook);
  // What was left out of the chart on purpose stays out of it while other cells are typed.
  const edit = { type: 'chart.data', slideIndex: 0, frameId: String(shape.id) } as const;
  // Now the chart shows row 2 alone. The workbook that follows still has Feb in row 3, and the
  // single value 1 shows that the row didn't come back.
  const narrowed = await changed(after, { ...edit, change: { range: 'A1:B2' } });
  const typed = await changed(narrowed, { ...edit, sourcePackage: toBase64(before) });
  assert.deepEqual(chartsOn(typed)[0]!.chart!.groups[0]!.series[0]!.values, [1]);
  // Series without a rectangle of their own still get the row that was typed below them.
  const named = { values: '=Sheet1!$B$2:$B$3', categories: '=Sheet1!$A$2:$A$3', name: 'Sales' };
  const loose = await changed(file, { ...edit, change: { series: [named] } });
  // The references end at row 3, and the workbook has a fourth row, so both of them have to grow
  // by one.
  const longer = await changed(loose, { ...edit, sourcePackage: toBase64(workbook) });
  assert.deepEqual(chartsOn(longer)[0]!.chart!.groups[0]!.series[0]!.values, [1, 5, 9]);
});

test('a chart of stocks keeps its prices while the cells of one are empty or others are typed beside them', () => {
  const parts = partsOf(slideFile(['']));
  const owner = 'ppt/slides/slide1.xml';
  addEmbeddedChart(parts, owner, { form: 'stock' });
  const part = 'ppt/charts/chart1.xml';
  const count = () => readSources(first(parts.read(part))!).length;
  // Reads the workbook from the parts each time, so a second call goes on from the cells that the
  // first one left.
  const change = (...records: Parameters<typeof runRecord>[1][]) => {
    const editor = new WorkbookEditor(parseXlsx(workbookOfChart(parts, part)!));
    for (const record of records) runRecord(editor, record);
    editEmbeddedChart({ parts, owner, part }, { workbook: saveWorkbook(editor.book, editor.saved) }, {});
  };
  // Empties two columns of the chart's cells, headings included. A chart that took its series from
  // filled cells alone would lose some here.
  change({ op: 'clear_cells', at: 'C1:D9', what: 'contents' });
  assert.equal(count(), 3);
  // Five headings from C1 reach to G1, beyond the columns of the prices. The further ones must not
  // become series of a chart whose form needs its three.
  change({ op: 'set_cells', at: 'C1', values: [['b', 'c', 'd', 'e', 'f']] });
  assert.equal(count(), 3);
});

test('a series that is typed beside piles with sums above them has its name in the legend and the next color', () => {
  const parts = partsOf(slideFile(['']));
  const stored = { parts, owner: 'ppt/slides/slide1.xml', part: 'ppt/charts/chart1.xml' };
  addEmbeddedChart(parts, stored.owner, { form: 'stackedColumn' });
  // The sums and the legend have to be there before the new column is typed, as the test is about
  // where the new series goes among them.
  editEmbeddedChart(stored, { change: { elements: { stackTotals: {}, legend: {} } } }, {});
  const editor = new WorkbookEditor(parseXlsx(workbookOfChart(parts, stored.part)!));
  // A heading and four numbers, which fill E1:E5 right beside the cells of the three series that
  // the chart has.
  const values = [['Unknown'], [1], [2], [3], [4]];
  runRecord(editor, { op: 'set_cells', at: 'E1', values });
  editEmbeddedChart(stored, { workbook: saveWorkbook(editor.book, editor.saved) }, {});
  const root = first(parts.read(stored.part))!;
  const numbers = (name: string) => walk(root, name).map(node => valueIn(node, 'idx'));
  // The chart now has four series with cells, but six `ser` elements: the other two belong to the
  // sums.
  assert.equal(readSources(root).length, 4);
  // The indexes run on without a gap. As the sums' helpers have 4 and 5, the typed series got 3,
  // the next one after the first three, and not a number behind the helpers.
  assert.deepEqual(numbers('ser'), ['0', '1', '2', '3', '4', '5']);
  // Only the sums' own helpers are left out.
  assert.deepEqual(numbers('legendEntry'), ['4', '5']);
});

test('a chart whose workbook another program changed shows that once it is refreshed', async () => {
  // Two blocks of three columns side by side: A to C hold the bubbles of North, D to F those of
  // South.
  const data = [
    ['X', 'North', 'Size', 'X', 'South', 'Size'],
    [1, 5, 9, 30, 2, 3],
    [2, 6, 8, 40, 4, 7],
  ];
  const series = ['A', 'D'].map(column => {
    // Counts on from the first letter of a block: “D” gives D, E and F for the places across, the
    // heights and the sizes.
    const [across, up, size] = [0, 1, 2].map(by => String.fromCharCode(column.charCodeAt(0) + by));
    const cells = (name = '') => `=${name}2:${name}3`;
    return { name: `=${up}1`, categories: cells(across), values: cells(up), sizes: cells(size) };
  });
  const chart = { form: 'bubble', ...box, data, series } as const;
  const parts = partsOf(await changed(slideFile(['']), { type: 'chart.insert', slideIndex: 0, chart }));
  const part = 'ppt/charts/chart1.xml';
  const editor = new WorkbookEditor(parseXlsx(workbookOfChart(parts, part)!));
  // E3 is the second height of South, which was 4.
  runRecord(editor, { op: 'set_cells', at: 'E3', values: [[50]] });
  // Puts the workbook into its part directly, past `editEmbeddedChart`, as another program would.
  // So the chart isn't told and keeps its old numbers.
  parts.take(parts.related(part, 'package')!, saveWorkbook(editor.book, editor.saved));
  // Reads the numbers stored in the chart's own markup, not the cells: for each series the places
  // across, the heights and the sizes.
  const shown = () => {
    const sources = ['xVal', 'yVal', 'bubbleSize'];
    return walk(first(parts.read(part))!, 'ser').map(each =>
      sources.map(name => walk(first(each, name)!, 'v').map(value => Number(value.children[0]))),
    );
  };
  const north = [
    [1, 2],
    [5, 6],
    [9, 8],
  ];
  const south = (last: number) => [
    [30, 40],
    [2, last],
    [3, 7],
  ];
  // Before the refresh the chart still shows 4 where the cell already holds 50.
  assert.deepEqual(shown(), [north, south(4)]);
  // No workbook is handed over here: the refresh has to read the one that is already in the parts.
  editEmbeddedChart({ parts, part, owner: 'ppt/slides/slide1.xml' }, { change: { refresh: true } }, {});
  assert.deepEqual(shown(), [north, south(50)]);
});

test('new numbers take the place of all that a chart had, and its series keep their looks', async () => {
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'column', ...box },
  });
  const frameId = String(parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!.id);
  const edit = { type: 'chart.data', slideIndex: 0, frameId } as const;
  const red = { fill: { type: 'solid', color: '#FF0000' } } as const;
  // Colored before the data change, so that the end of the test can tell whether the first series
  // kept its look.
  const colored = await changed(file, { ...edit, change: { elements: { 'series:0': red } } });
  // Years are numbers, but stand in the first column and have to become categories. The null is a
  // cell without a value.
  const data = [
    ['Year', 'Sales', 'Costs'],
    [2024, 12, 7],
    [2025, 15, null],
  ];
  // New data and a new form come in a single edit, so neither may undo the other.
  const after = await changed(colored, { ...edit, data, change: { form: 'line' } });
  const { series, kind } = chartsOn(after)[0]!.chart!.groups[0]!;
  assert.equal(kind, 'line');
  // The years come back as texts, and the empty cell as undefined: a 0 would draw a point that
  // nobody entered.
  assert.deepEqual(
    series.map(({ name, categories, values }) => [name, categories, values]),
    [
      ['Sales', ['2024', '2025'], [12, 15]],
      ['Costs', ['2024', '2025'], [7, undefined]],
    ],
  );
  const root = first(partsOf(after).read('ppt/charts/chart1.xml'))!;
  const xml = serialize(root);
  // Looks only at the markup before the name of the second series, so that the red has to belong
  // to the first one.
  assert.match(xml.slice(0, xml.indexOf('Costs')), /FF0000/);
  const workbook = workbookOfChart(partsOf(after), 'ppt/charts/chart1.xml')!;
  // Compares the numbers stored in the chart with the cells of its new workbook; each reference
  // has to agree.
  const caches = checkCaches(root, embeddedWorkbooks.cellsOf(workbook));
  assert.ok(caches.every(({ state }) => state === 'equal'));
});

test('a chart follows cells that moved with its series, and refuses a workbook without its cells', async () => {
  const data = [
    [null, 'North'],
    ['Jan', 1],
    ['Feb', 2],
    ['Mar', 3],
  ];
  const red = { fill: { type: 'solid', color: '#FF0000' } } as const;
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'column', ...box, data },
  });
  const frameId = String(parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!.id);
  const edit = { type: 'chart.data', slideIndex: 0, frameId } as const;
  // Point 2 is the third one, Mar, as points count from 0.
  const colored = await changed(file, { ...edit, change: { elements: { 'series:0/point:2': red } } });
  const opened = parseXlsx(workbookOfChart(partsOf(colored), 'ppt/charts/chart1.xml')!);
  const editor = new WorkbookEditor(opened);
  const sources = readSources(first(partsOf(colored).read('ppt/charts/chart1.xml'))!);
  // Has to come before the edits, as the editor can only carry along references that it knows.
  // `followedSeries` asks for them afterwards, with the same sources and points.
  followSeries(editor, { sources, ownPoints: [[2]] });
  runRecord(editor, { op: 'rename_sheet', name: 'Mine' });
  // Row 3 is Feb. With it gone, Mar moves up from row 4 to row 3, and from point 2 to point 1.
  runRecord(editor, { op: 'delete_lines', axis: 'row', at: 'A3' });
  const sourcePackage = toBase64(saveWorkbook(editor.book, opened));
  const series = followedSeries(editor.book, { sources, ownPoints: [[2]] })!;
  const after = await changed(colored, { ...edit, sourcePackage, change: { series } });
  const [shown] = chartsOn(after)[0]!.chart!.groups[0]!.series;
  // Mar kept its own look, now under the key 1, and its value 3 follows the 1 of Jan.
  assert.deepEqual([shown!.name, shown!.values, Object.keys(shown!.points ?? {})], ['North', [1, 3], ['1']]);
  // The same workbook without the followed series: the chart still refers to Sheet1, but the sheet
  // is called Mine now. That has to fail, not empty the chart.
  const refused = applyPptxEdits(colored, [{ ...edit, sourcePackage }] as never, { stamp });
  await assert.rejects(refused, /lacks Sheet1/);
});

test('a bar of a slide keeps its color while its row is hidden, also over a save', async () => {
  // Jan to Apr with the values 1 to 4, in rows 2 to 5 below the heading.
  const data = [[null, 'North'], ...['Jan', 'Feb', 'Mar', 'Apr'].map((month, at) => [month, at + 1])];
  const chart = { form: 'column', ...box, data } as const;
  let file = await changed(slideFile(['']), { type: 'chart.insert', slideIndex: 0, chart });
  const frameId = String(parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!.id);
  const edit = { type: 'chart.data', slideIndex: 0, frameId } as const;
  // Feb gets a fill and a label of its own, Apr only a fill, so that the two kinds of looks can be
  // told apart.
  const elements = {
    'series:0/point:1': { fill: { type: 'solid', color: '#FF0000' } },
    'series:0/point:1/label': { showValue: true },
    'series:0/point:3': { fill: { type: 'solid', color: '#00FF00' } },
  } as const;
  file = await changed(file, { ...edit, change: { elements } });
  const part = 'ppt/charts/chart1.xml';
  // Starts from the latest `file` and stores its result there again, so every call also checks
  // what a save and a new reading keep of the hidden points. The order of the calls matters.
  const afterRow = async (at: string, hidden: boolean) => {
    const opened = parseXlsx(workbookOfChart(partsOf(file), part)!);
    const editor = new WorkbookEditor(opened);
    const root = first(partsOf(file).read(part))!;
    const outer = { sources: readSources(root), ownPoints: ownPoints(root) };
    followSeries(editor, outer);
    runRecord(editor, { op: 'hide_lines', axis: 'row', at, hidden });
    const sourcePackage = toBase64(saveWorkbook(editor.book, opened));
    const series = followedSeries(editor.book, outer)!;
    file = await changed(file, { ...edit, sourcePackage, change: { series } });
    const [shown] = chartsOn(file)[0]!.chart!.groups[0]!.series;
    // Turns the positions of points into months, since a hidden row may shift the positions of
    // those after it.
    const monthsOf = (said: object) => Object.keys(said).map(each => shown!.categories[Number(each)]);
    return [monthsOf(shown!.points), monthsOf(shown!.pointLabels)];
  };
  // Row 3 is Feb: its fill and label aren't shown while it is hidden, and the fill of Apr stays
  // with Apr.
  assert.deepEqual(await afterRow('A3', true), [['Apr'], []]);
  // Jan is hidden as well, so the place that Feb will return to has changed in the meantime.
  assert.deepEqual(await afterRow('A2', true), [['Apr'], []]);
  // Feb comes back with its fill and its label, although two saves lie between and Jan is still
  // hidden.
  assert.deepEqual(await afterRow('A3', false), [['Feb', 'Apr'], ['Feb']]);
});

test('a chart that a copied slide shows, too, changes on its own slide alone', async () => {
  // The copy is made after the chart is inserted, so that both slides begin with the same chart.
  const file = await changed(
    slideFile(['']),
    { type: 'chart.insert', slideIndex: 0, frameId: 'new', chart: { form: 'pie', ...box } },
    { type: 'deck.duplicateSlide', slideIndex: 0 } as unknown as DeckOperation,
  );
  // Takes the shape from the second slide: its id is looked up there and not assumed to be that of
  // the first one.
  const shape = parsePptx(file, {}).slides[1]!.shapes.find(({ chartData }) => chartData)!;
  const change = { elements: { title: { text: 'Mine' } } };
  const after = await changed(file, { type: 'chart.data', slideIndex: 1, frameId: String(shape.id), change });
  // The first slide keeps the title that it had, which shows that the edit gave the copy a chart
  // part of its own.
  assert.deepEqual(
    chartsOn(after).map(data => data?.chart?.title?.text),
    ['Sales', 'Mine'],
  );
});

test('a saved worksheet’s chart keeps what its cells hold, whatever was done to them', () => {
  const opened = emptyWorkbook('Data');
  const editor = new WorkbookEditor(opened);
  runRecord(editor, {
    op: 'set_cells',
    at: 'A1',
    values: [
      ['', 'North'],
      ['Jan', 1],
      ['Feb', 2],
    ],
  });
  runRecord(editor, { op: 'insert_chart', at: 'A1:B3', form: 'line' });
  // Saved and opened again, so that the edits below meet a chart that was read from a file, not
  // one just made.
  const saved = saveWorkbook(editor.book, opened);
  const again = new WorkbookEditor(parseXlsx(saved));
  // The edits build on each other: the new row 3 pushes Feb down to row 4, its formula gives 778
  // from the 777 above, and the format then covers all three numbers.
  runRecord(again, { op: 'set_cells', at: 'B2', values: [[777]] });
  runRecord(again, { op: 'insert_lines', axis: 'row', at: 'A3:A3' });
  runRecord(again, { op: 'set_cells', at: 'A3', values: [['new', '=B2+1']] });
  runRecord(again, { op: 'rename_sheet', name: 'Year 2026' });
  runRecord(again, { op: 'format_cells', at: 'B2:B4', numberFormat: '0.0%' });
  const file = saveWorkbook(again.book, again.saved);
  const root = first(partsOf(file).read('xl/charts/chart1.xml'))!;
  // Asks for hidden cells, too, so that no cell could be missing from the comparison for that
  // reason.
  const caches = checkCaches(root, embeddedWorkbooks.cellsOf(file, true));
  // The ranges grew from row 3 to row 4 with the inserted row, and the sheet's new name is in
  // quotes because it has a space.
  assert.deepEqual(
    caches.map(({ reference, state }) => [reference, state]),
    [
      ["'Year 2026'!$B$1", 'equal'],
      ["'Year 2026'!$A$2:$A$4", 'equal'],
      ["'Year 2026'!$B$2:$B$4", 'equal'],
    ],
  );
  const [axis] = walk(root, 'valAx');
  // The axis takes its number format from the cells, so the percent format has to reach it, too.
  assert.equal(attribute(first(axis, 'numFmt'), 'formatCode'), '0.0%');
});

test('a chart goes from a worksheet to a slide with the cells that it shows, and back with its numbers', async () => {
  const opened = emptyWorkbook('Data');
  const editor = new WorkbookEditor(opened);
  // The word “secret” stands in two places that the chart doesn't show: in column E, outside its
  // range, and in row 8, which is hidden below.
  const values = [
    ['Month', 'North', 'secret'],
    ['Jan', 1, 13],
    ['Feb', 2, 14],
    ['secret', 3, 15],
  ];
  runRecord(editor, { op: 'set_cells', at: 'C5', values });
  // A format that can be recognized later: 1 is shown as 1.00E+00, which tells whether formats
  // travel with the numbers.
  runRecord(editor, { op: 'format_cells', at: 'D6:D7', numberFormat: '0.00E+00' });
  runRecord(editor, { op: 'insert_chart', at: 'C5:D8', form: 'line' });
  runRecord(editor, { op: 'hide_lines', axis: 'row', at: 'A8', hidden: true });
  const { book } = editor;
  const root = first(new StagedParts(book.package).read('xl/charts/chart1.xml'))!;
  // The reader leaves out hidden lines, which keeps row 8 from being carried although it lies in
  // the chart's range.
  const carried = carriedChart(
    root,
    { width: 300, height: 200 },
    chartCells(book, { home: book.sheets[0]!, leavesOutHidden: true }),
  );
  // Searches all that is carried, as cells that aren't shown must not leave the workbook
  // unnoticed.
  assert.ok(!JSON.stringify(carried).includes('secret'));
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'line', ...box, carried },
  });
  const [series] = chartsOn(file)[0]!.chart!.groups[0]!.series;
  assert.deepEqual([series!.name, series!.categories, series!.values], ['North', ['Jan', 'Feb'], [1, 2]]);
  const parts = partsOf(file);
  const stored = first(parts.read('ppt/charts/chart1.xml'))!;
  // Reads the workbook that was made for the slide from the carried cells.
  const cells = embeddedWorkbooks.cellsOf(workbookOfChart(parts, 'ppt/charts/chart1.xml')!);
  assert.deepEqual([...new Set(checkCaches(stored, cells).map(({ state }) => state))], ['equal']);
  // This workbook is made from the chart's markup alone, and has to agree with the chart just the
  // same.
  const kept = embeddedWorkbooks.cellsOf(keptWorkbook(stored)!);
  assert.deepEqual([...new Set(checkCaches(stored, kept).map(({ state }) => state))], ['equal']);
  // Both workbooks have the cells at their old addresses in a sheet named Data, so the chart's
  // references need no change.
  const textsOf = (read: typeof cells) => read('Data!$C$5:$D$6')!.map(({ text }) => text);
  assert.deepEqual(textsOf(cells), ['Month', 'North', 'Jan', '1.00E+00']);
  // The corner C5 is missing here: no series refers to it, so the chart's markup has nothing to
  // fill it with.
  assert.deepEqual(textsOf(kept), ['', 'North', 'Jan', '1.00E+00']);
  // On the way back the numbers are written into the chart itself. The two checks below look for
  // literal values, and for no formula that would point to cells the new sheet doesn't have.
  const typed = serialize(chartForSheet(carriedChart(stored, { width: 300, height: 200 }, cells)));
  assert.match(typed, /<c:tx><c:v>North<\/c:v><\/c:tx>.*<c:val><c:numLit>.*<c:v>2<\/c:v>/);
  assert.doesNotMatch(typed, /<c:f>/);
});

test('a chart that keeps its source formatting has the colors of its workbook on a slide', async () => {
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[5], [6]] });
  runRecord(editor, { op: 'insert_chart', at: 'A1:A2', form: 'column' });
  const root = first(new StagedParts(editor.book.package).read('xl/charts/chart1.xml'))!;
  // The accent is unlike that of the slide, so that the result shows which of the two colorings
  // was used.
  const colors = { dk1: '#101010', lt1: '#FFFFFF', accent1: '#AA0011' };
  const carried = { ...carriedChart(root, { width: 300, height: 200 }), colors };
  // Makes a new file for each answer, so that the two cases differ in `keepsColors` alone.
  const drawnWith = async (keepsColors: boolean) => {
    const chart = { form: 'column', ...box, carried: { ...carried, keepsColors } } as const;
    const file = await changed(slideFile(['']), { type: 'chart.insert', slideIndex: 0, chart });
    return chartsOn(file)[0]!.chart!.colors?.accent1;
  };
  assert.equal(await drawnWith(true), '#AA0011');
  // Without the flag the chart has no colors of its own and is left to those of the presentation.
  assert.equal(await drawnWith(false), undefined);
});

test('a number that is changed in a chart is typed into its cell, unless a formula stands there', async () => {
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'column', ...box },
  });
  const { id } = parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!;
  // The pull is finer than the step: the value has to end on a multiple of 0.01, here 2.32,
  // without the rest of 0.5183.
  const change = { number: { series: 1, point: 2, by: 0.5183, step: 0.01 } };
  const after = await changed(file, { type: 'chart.data', slideIndex: 0, frameId: String(id), change });
  assert.equal(chartsOn(after)[0]!.chart!.groups[0]!.series[1]!.values[2], 2.32);
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  // The second point is calculated from the first, so one pull can be checked by its effect on the
  // other cell.
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[5], ['=A1*2']] });
  runRecord(editor, { op: 'insert_chart', at: 'A1:A2', form: 'column' });
  const pull = (point: number) => {
    const edit = { number: { series: 0, point, by: -2, step: 1 } };
    runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change: edit });
  };
  pull(0);
  // The pull made 3 of the 5 in A1, and the formula in A2 followed with 6.
  assert.equal(editor.book.sheets[0]!.cells.valueAt(2, 1), 6);
  // Point 1 is A2, where a typed number would overwrite the formula. So it is refused, and the
  // message names the cell.
  assert.throws(() => pull(1), /A2 holds a formula/);
});

test('names in several columns are branches of the categories, not series', () => {
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  // The empty cell below North means that Milk belongs to North as well.
  const values = [
    ['Region', 'Item', 'Sum'],
    ['North', 'Tea', 1],
    ['', 'Milk', 2],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'insert_chart', at: 'A1:C3', form: 'column' });
  const { chart } = readSheetChart(editor.book, editor.book.sheets[0]!, 'xl/charts/chart1.xml');
  const [sum, ...others] = chart!.groups[0]!.series;
  // There is one series, from the only column of numbers; `others` would hold one for each column
  // of names taken for a series.
  assert.deepEqual([sum!.name, sum!.values, others], ['Sum', [1, 2], []]);
  // The column next to the numbers gives the categories, the one before it their outer level,
  // where the empty cell stays an empty text.
  assert.deepEqual([sum!.categories, sum!.outerCategories], [['Tea', 'Milk'], [['North', '']]]);
});

test('a chart that is linked to a file takes its numbers over when asked, or leaves the file behind', async () => {
  const file = await changed(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'column', ...box },
  });
  const part = 'ppt/charts/chart1.xml';
  const parts = partsOf(file);
  const workbook = workbookOfChart(parts, part)!;
  // The test makes a linked chart by hand: a relationship to a file outside, the chart's link to
  // it, and references that name the file.
  const id = parts.relateOutside(part, 'oleObject', 'file:///C:\\Data\\Book.xlsx');
  const root = first(parts.write(part))!;
  linkWorkbook(root, id);
  // References in a linked chart name the file in brackets before the sheet. The “>” limits the
  // change to the beginning of an element's text.
  const linked = serialize(root).replaceAll('>Sheet1!', ">'[Book.xlsx]Sheet1'!");
  parts.take(part, new TextEncoder().encode(linked));
  assert.equal(linkedWorkbook(parts, part), 'file:///C:\\Data\\Book.xlsx');
  const editor = new WorkbookEditor(parseXlsx(workbook));
  // 77 isn't in the chart yet, so finding it there later proves that the numbers were taken over.
  runRecord(editor, { op: 'set_cells', at: 'B2', values: [[77]] });
  // `link` carries the bytes of the linked file, as the chart can't read it itself; null cuts the
  // link.
  const edit = (link: string | null) =>
    editEmbeddedChart({ parts, owner: 'ppt/slides/slide1.xml', part }, { change: { link } }, {});
  edit(toBase64(saveWorkbook(editor.book, editor.saved)));
  const kept = () => serialize(first(parts.read(part))!);
  assert.match(kept(), /<c:v>77<\/c:v>/);
  // The numbers are new, but the references still name the file: taking numbers over doesn't end
  // the link.
  assert.match(kept(), /\[Book\.xlsx\]/);
  // A second file with other contents and a space in its name: encoded in the link, but plain in
  // the references.
  const [link, linkSource] = [toBase64(workbook), 'file:///C:/Data/Book%20Two.xlsx'];
  editEmbeddedChart({ parts, owner: 'ppt/slides/slide1.xml', part }, { change: { link, linkSource } }, {});
  assert.equal(linkedWorkbook(parts, part), linkSource);
  assert.match(kept(), /'\[Book Two\.xlsx\]Sheet1'!\$B\$2/);
  // Brings the 77 back, as the edit before took over the numbers of the workbook without it. Only
  // then does the last check say something.
  edit(toBase64(saveWorkbook(editor.book, editor.saved)));
  edit(null);
  // The link is gone, and the chart keeps the numbers that it last took over.
  assert.equal(linkedWorkbook(parts, part), undefined);
  assert.match(kept(), /<c:v>77<\/c:v>/);
});
