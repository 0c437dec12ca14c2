/*
 * Checks that the look of single points in a chart stays with the cells behind them while rows and
 * columns are hidden, shown, inserted or deleted, and also after saving or carrying the chart into
 * a Word file. The tests fill a small workbook through a WorkbookEditor and change it with
 * runRecord. They then read the chart back and turn point numbers into category names, because a
 * number stands for another month as soon as a hidden row is left out. Steps in a test build on
 * each other: a row number refers to the sheet as the earlier steps left it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addCarriedChart, carriedChart } from '#charts/create/carried-chart.ts';
import { editEmbeddedChart, workbookOfChart } from '#charts/create/embedded-chart.ts';
import { refreshCaches } from '#charts/data/caches.ts';
import type { ElementChanges } from '#charts/edit/element-change.ts';
import { ownPoints } from '#charts/edit/series/own-points.ts';
import { numberOfPoint } from '#charts/model/series.ts';
import { chartPrimitives } from '#charts/paint-chart.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import '#test-support/documents/chart-workbooks.ts';
import { chartBox, chartMeasure, textsOf } from '#test-support/documents/drawn-chart.ts';
import { sheetFile, wordFile } from '#test-support/office-file.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { countShown } from '#xlsx/drawings/hidden-points.ts';
import { hostOfChart, readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/**
 * The part of the first chart put into the blank workbook. A chart changed to a younger kind lies
 * in another part, so those tests pass the name that gathered returns.
 */
const part = 'xl/charts/chart1.xml';

const red = { fill: { type: 'solid', color: '#FF0000' } } as const;

const blank = parseXlsx(sheetFile({ Data: '<sheetData/>' }));

function columnsOfMonths() {
  const editor = new WorkbookEditor(blank);
  // Jan lands in row 2 with the value 1 and May in row 6 with 5, so the row is the place of the
  // month plus 2. The hide calls below count on this.
  const lines = ['Jan', 'Feb', 'Mar', 'Apr', 'May'].map((month, at) => [month, at + 1]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[null, 'North'], ...lines] });
  runRecord(editor, { op: 'insert_chart', at: 'A1:B6', form: 'column' });
  return editor;
}

const hide = (editor: WorkbookEditor, row: number, hidden = true) =>
  runRecord(editor, { op: 'hide_lines', axis: 'row', at: `A${row}`, hidden });

/**
 * Reads the chart again on each call, because a series taken before a change would still tell the
 * old state.
 */
const shown = ({ book }: WorkbookEditor, name = part) =>
  readSheetChart(book, book.sheets[0]!, name).chart!.groups[0]!.series[0]!;

/** The months whose bars or labels have a look of their own. */
const said = (editor: WorkbookEditor, what: 'points' | 'pointLabels', name = part) => {
  // The keys are places in the categories as read, not sheet rows. With Feb hidden, the categories
  // are Jan, Mar, Apr, May, so May is at 3 instead of 4.
  const series = shown(editor, name);
  return Object.keys(series[what]).map(at => series.categories[Number(at)]);
};

/** Formats a bar by the name that a click on it gives. */
function format(editor: WorkbookEditor, month: string) {
  // The place among the bars as read need not be the number that an edit expects, so numberOfPoint
  // translates it. The month must be visible at this moment: for a hidden one, indexOf gives -1.
  const series = shown(editor);
  const point = `series:0/point:${numberOfPoint(series, series.categories.indexOf(month))}`;
  const elements = { [point]: red, [`${point}/label`]: { showValue: true } } as ElementChanges;
  runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change: { elements } });
}

test('bars keep their color and label, whatever is hidden when they get it and afterwards', () => {
  const editor = columnsOfMonths();
  const assertSaid = (expected: readonly string[]) => {
    assert.deepEqual(said(editor, 'points'), expected);
    assert.deepEqual(said(editor, 'pointLabels'), expected);
  };
  // Feb is hidden while May gets its look, so May is then the fourth bar. Once Feb is back it is
  // the fifth, and the color must have moved along instead of landing on Apr.
  hide(editor, 3);
  format(editor, 'May');
  assertSaid(['May']);
  hide(editor, 3, false);
  format(editor, 'Mar');
  hide(editor, 2);
  assertSaid(['Mar', 'May']);
  // Row 4 is Mar, which has a look of its own. While it is hidden, its color must not pass to a
  // neighbor.
  hide(editor, 4);
  assertSaid(['May']);
  // The look of the hidden Mar has to survive in the file itself, so the book is saved, parsed
  // again and shown in a new editor.
  const opened = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, blank)));
  hide(opened, 2, false);
  hide(opened, 4, false);
  assert.deepEqual(said(opened, 'points'), ['Mar', 'May']);
});

/** Gives the part of the chart, which becomes one of a younger kind with a single red point. */
function gathered(editor: WorkbookEditor, form: 'histogram' | 'boxWhisker', point: number): string {
  // The form changes first and the color follows in a second record, so that the point number
  // counts bars or boxes of the new form instead of the former columns.
  const elements = { [`series:0/point:${point}`]: red } as ElementChanges;
  for (const change of [{ form }, { elements }])
    runRecord(editor, { op: 'edit_chart', chart: 'Chart 1', change });
  return editor.book.package.partNames().find(name => /charts\/chartEx/.test(name))!;
}

test('a bar that counts numbers keeps its color, whichever of these are hidden, come or go', () => {
  const editor = columnsOfMonths();
  // Point 1 is the second bar of the histogram. It stands for a span of numbers and not for one
  // cell, so its key must stay 1 whatever happens to single rows.
  const newer = gathered(editor, 'histogram', 1);
  const assertColored = () => assert.deepEqual(Object.keys(shown(editor, newer).points), ['1']);
  hide(editor, 3);
  assertColored();
  hide(editor, 3, false);
  // The new row pushes Feb from row 3 to row 4, so the delete that follows takes Feb away and
  // leaves the empty row.
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A3' });
  runRecord(editor, { op: 'delete_lines', axis: 'row', at: 'A4' });
  assertColored();
});

test('a box keeps its color while others are hidden, and when one of its numbers goes', () => {
  const editor = columnsOfMonths();
  // Rows 2 to 6 now hold Tape, Bath, Tape, Gym, Gym. Equal names share a box, which gives Tape,
  // Bath and Gym, so point 2 is Gym.
  const names = ['Tape', 'Bath', 'Tape', 'Gym', 'Gym'].map(name => [name]);
  runRecord(editor, { op: 'set_cells', at: 'A2', values: names });
  const newer = gathered(editor, 'boxWhisker', 2);
  const assertColored = () => assert.deepEqual(said(editor, 'points', newer), ['Gym']);
  assertColored();
  // Row 3 is the one row of Bath, so its box goes and Gym moves from place 2 to place 1.
  hide(editor, 3);
  assertColored();
  // Row 5 holds the first of two Gym numbers. The other one keeps the box alive, and with it the
  // color.
  runRecord(editor, { op: 'delete_lines', axis: 'row', at: 'A5' });
  assertColored();
  hide(editor, 3, false);
  assertColored();
});

test('a series in a hidden column isn’t drawn, and keeps its name and color', () => {
  const editor = new WorkbookEditor(blank);
  const values = [
    [null, 'North', 'East', 'South'],
    ['Jan', 1, 2, 3],
    ['Feb', 4, 5, 6],
    ['Mar', 7, 8, 9],
    ['Apr', 1, 2, 3],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  runRecord(editor, { op: 'insert_chart', at: 'A1:D5', form: 'column' });
  // Draws the chart and keeps the texts that can be names of series. "Series" is in the pattern so
  // that a name replaced by a general one would show up as a difference, too.
  const legend = () => {
    const { book } = editor;
    const read = readSheetChart(book, book.sheets[0]!, part);
    const place = { measure: chartMeasure, source: { part } };
    return textsOf(chartPrimitives(read.chart!, chartBox, hostOfChart(book, part, read, place))).filter(
      text => /^(?:North|East|South|Series)/.test(text),
    );
  };
  const hideColumn = (column: string) =>
    runRecord(editor, { op: 'hide_lines', axis: 'column', at: `${column}1`, hidden: true });
  hideColumn('C');
  assert.deepEqual(legend(), ['North', 'South']);
  const { book } = editor;
  // The series of the hidden column is still in the chart that is read, with its name; it is
  // missing in the drawing alone.
  const { series } = readSheetChart(book, book.sheets[0]!, part).chart!.groups[0]!;
  assert.deepEqual(
    series.map(({ name }) => name),
    ['North', 'East', 'South'],
  );
  for (const column of ['B', 'D']) hideColumn(column);
  assert.deepEqual(legend(), []);
});

test('a chart that keeps only the values that show counts its points over these until lines change', () => {
  const editor = columnsOfMonths();
  format(editor, 'Apr');
  // Apr, in row 5, was formatted as point 3. With its row hidden, and the chart's caches refreshed
  // from the visible cells, the kept months are Jan, Feb, Mar, May.
  hide(editor, 5);
  // Now the fourth of those that are kept is May.
  editor.transact('', () =>
    changeParts(editor, parts => {
      const home = editor.book.sheets[0];
      refreshCaches(first(parts.write(part))!, chartCells(editor.book, { home, leavesOutHidden: true }));
    }),
  );
  assert.deepEqual(said(editor, 'points'), ['May']);
  hide(editor, 2);
  assert.deepEqual(said(editor, 'points'), ['May']);
  // Apr is visible again and would be the fourth month if the number were still counted as before.
  // By now the color belongs to the cell of May, so neither this nor the new row moves it.
  hide(editor, 5, false);
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A4' });
  assert.deepEqual(said(editor, 'points'), ['May']);
});

test('a chart of a filtered list takes only what shows to other documents, and a linked one follows its file', () => {
  const editor = columnsOfMonths();
  format(editor, 'Apr');
  hide(editor, 3);
  const { book } = editor;
  // countShown changes the tree that it gets, so it works on a copy. It runs before the chart is
  // carried, which leaves the point numbered among visible cells.
  const root = cloneTree(first(new StagedParts(book.package).read(part))!);
  countShown(root, book);
  const cells = chartCells(book, { home: book.sheets[0], leavesOutHidden: true });
  const carried = carriedChart(root, { width: 90, height: 50 }, cells);
  const pasted = (link?: string) => {
    const parts = new StagedParts(new OfficePackage(wordFile('<w:p/>')));
    addCarriedChart(parts, 'word/document.xml', { ...carried, ...(link && { link }) });
    // Looks up the chart in the Word package by pattern, as its name there is given by
    // addCarriedChart.
    const name = parts.partNames().find(each => /charts\/chart[^/]*\.xml$/.test(each))!;
    const shows = () => {
      const root = first(parts.read(name))!;
      const months = walk(walk(root, 'cat')[0]!, 'v').map(textContent);
      return [months.join(' '), ownPoints(root)[0]!.map(number => months[number])];
    };
    return { parts, name, shows };
  };
  const { parts, name, shows } = pasted();
  // Feb is left out, so Apr has number 2 in Jan, Mar, Apr, May.
  assert.deepEqual(shows(), ['Jan Mar Apr May', ['Apr']]);
  // The embedded workbook has row 3 still hidden but without the number of Feb in B3, so hidden
  // values don't travel with the chart.
  const [sheet] = parseXlsx(workbookOfChart(parts, name)!).sheets;
  assert.deepEqual([sheet.cells.at(3, 2)?.value, sheet.hiddenRows.has(3)], [undefined, true]);

  const linked = pasted('file:///Months.xlsx');
  // The source now shows Feb, Apr and May. The linked chart was stored with Apr as number 2, and
  // after taking over the file Apr must be number 1.
  hide(editor, 3, false);
  hide(editor, 2);
  hide(editor, 4);
  const link = toBase64(saveWorkbook(editor.book, blank));
  const stored = { parts: linked.parts, owner: 'word/document.xml', part: linked.name };
  editEmbeddedChart(stored, { change: { link } }, {});
  assert.deepEqual(linked.shows(), ['Feb Apr May', ['Apr']]);
});
