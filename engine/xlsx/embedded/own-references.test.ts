/*
 * Builds small decks in memory whose charts hold a workbook, changes that workbook's bytes, gives
 * them back through editEmbeddedChart and reads the chart's XML again. What is checked is the
 * chart's own side: which cells its formulas name and which numbers, names and labels it keeps.
 * The staged parts are changed in place, so the steps of a test build on each other, and the
 * chart's root is fetched afresh after an edit. Where a chart has no readable workbook,
 * keptWorkbook makes one from what the chart still keeps, and the test goes on from there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DataTable } from '#charts/create/default-data.ts';
import { addEmbeddedChart, editEmbeddedChart, workbookOfChart } from '#charts/create/embedded-chart.ts';
import { keptWorkbook } from '#charts/create/kept-workbook.ts';
import { addLink } from '#charts/create/linked-workbook.ts';
import { nameOwnCells, renameSheets } from '#charts/create/own-references.ts';
import { otherCells } from '#charts/data/other-cells.ts';
import { readAllSources, readSources } from '#charts/data/series-sources.ts';
import { linkWorkbook } from '#charts/design/new-chart.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { ownPoints } from '#charts/edit/series/own-points.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile } from '#test-support/office-file.ts';
import {
  followedHidden,
  followedOthers,
  followedSeries,
  followSeries,
} from '#xlsx/edit/charts/outer-chart.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const owner = 'ppt/slides/slide1.xml';

const months = [
  [null, 'North'],
  ['Jan', 1],
  ['Feb', 2],
];

/**
 * Chart parts are found by their file names, so other parts that come with a chart don't count.
 * Tests cast `charts` to a tuple as long as `count`, which holds because the deck starts with a
 * slide without charts.
 */
function deckWithCharts(count = 1, data: DataTable = months) {
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  for (let at = 0; at < count; at++) addEmbeddedChart(parts, owner, { form: 'column', data });
  return { parts, charts: parts.partNames().filter(part => /charts\/chart\d+\.xml$/.test(part)) };
}

/**
 * Runs the records in the order given, each on the result of the one before, and returns new
 * bytes. Nothing reaches the deck until a test passes those bytes to editEmbeddedChart.
 */
const edited = (workbook: Uint8Array, ...records: readonly Parameters<typeof runRecord>[1][]) => {
  const opened = parseXlsx(workbook);
  const editor = new WorkbookEditor(opened);
  for (const record of records) runRecord(editor, record);
  return saveWorkbook(editor.book, opened);
};

/**
 * In the cells of `months`, B2 is North's number for Jan. Typing 9 there turns the kept numbers 1,
 * 2 into 9, 2, which is what most tests look for.
 */
const typed = { op: 'set_cells', at: 'B2', values: [[9]] } as const;

const rootOf = (parts: StagedParts, part: string) => first(parts.read(part))!;

/**
 * Looks only at the first `val` of the chart, so at the numbers of the first series, as the texts
 * that the chart itself keeps. It fails when the chart has no series.
 */
const numbersOf = (parts: StagedParts, part: string) =>
  walk(walk(rootOf(parts, part), 'val')[0]!, 'v').map(textContent);

test('a number typed beside a chart that calls the only sheet otherwise reaches it', () => {
  const { parts, charts } = deckWithCharts();
  const [part] = charts as [string];
  // Only the chart's formulas change here; the sheet in the workbook keeps its name. With a single
  // sheet there is no doubt which one is meant, so the edit below still brings in the 9.
  renameSheets(first(parts.write(part))!, () => 'Ghost');
  const workbook = edited(workbookOfChart(parts, part)!, typed);
  editEmbeddedChart({ parts, owner, part }, { workbook }, {});
  assert.deepEqual(numbersOf(parts, part), ['9', '2']);
  // This edit goes through with two sheets, since the chart's formulas were put right by the edit
  // before. Once they say Ghost again, two sheets are there to choose from and neither has that
  // name, so the same workbook is refused.
  const many = edited(workbook, { op: 'add_sheet', name: 'Other' });
  editEmbeddedChart({ parts, owner, part }, { workbook: many }, {});
  renameSheets(first(parts.write(part))!, () => 'Ghost');
  assert.throws(() => editEmbeddedChart({ parts, owner, part }, { workbook: many }, {}), /lacks Ghost/);
});

test('a chart that names words in the place of cells gets a workbook of what it keeps', () => {
  const { parts, charts } = deckWithCharts();
  const [part] = charts as [string];
  // Without relationships the chart has no workbook to read, so its kept texts and numbers are the
  // only source left.
  parts.unlink(part, new Set(parts.relationships(part).map(({ id }) => id)));
  const words = ['label 0', 'categories', 'values 0'];
  // The formulas of the one series come in document order: its name, its categories, its values.
  // The words are given out by that order.
  for (const [at, formula] of walk(first(parts.write(part))!, 'f').entries()) formula.children = [words[at]!];
  // Cells are named in a copy, so the chart in the deck still has the words when the workbook
  // arrives. The last assertion thereby shows that editEmbeddedChart itself replaces them with
  // references.
  const own = cloneTree(rootOf(parts, part));
  nameOwnCells(own, undefined);
  const workbook = edited(keptWorkbook(own)!, typed);
  editEmbeddedChart({ parts, owner, part }, { workbook }, {});
  assert.deepEqual(numbersOf(parts, part), ['9', '2']);
  const { name, categories, values } = readSources(rootOf(parts, part))[0]!;
  assert.deepEqual([name, categories, values], ['=Sheet1!$B$1', '=Sheet1!$A$2:$A$3', '=Sheet1!$B$2:$B$3']);
});

test('a chart whose workbook is damaged goes on with another one', () => {
  const { parts, charts } = deckWithCharts();
  const [part] = charts as [string];
  // Three bytes can't be a zip archive, so the package that the chart points to is there but can't
  // be opened.
  parts.take(parts.related(part, 'package')!, new Uint8Array([1, 2, 3]));
  const workbook = edited(keptWorkbook(rootOf(parts, part))!, typed);
  editEmbeddedChart({ parts, owner, part }, { workbook }, {});
  assert.deepEqual(numbersOf(parts, part), ['9', '2']);
});

test('labels from cells and names of two levels are there still when a workbook is made of what the chart keeps', () => {
  // Two columns of names stand before the numbers: 2026 is the outer level over Jan and Feb, and
  // North's numbers are in column C instead of B.
  const { parts, charts } = deckWithCharts(1, [
    [null, null, 'North'],
    ['2026', 'Jan', 1],
    [null, 'Feb', 2],
  ]);
  const [part] = charts as [string];
  // Column F lies apart from the chart's table, so these texts come in only through the reference
  // of the labels.
  const labelled = edited(workbookOfChart(parts, part)!, {
    op: 'set_cells',
    at: 'F2',
    values: [['good'], ['bad']],
  });
  const labels = { 'series:0/labels': { cellTexts: '=Sheet1!$F$2:$F$3' } };
  editEmbeddedChart({ parts, owner, part }, { workbook: labelled, change: { elements: labels } }, {});
  // Joins the kept texts of the first series: its category names, the inner level before the outer
  // one, and the texts of its labels taken from cells.
  const texts = () =>
    ['cat', 'datalabelsRange'].map(name =>
      walk(walk(rootOf(parts, part), name)[0]!, 'v')
        .map(textContent)
        .join(),
    );
  const before = texts();
  assert.deepEqual(before, ['Jan,Feb,2026', 'good,bad']);
  // The 9 goes to C2 again, which works only if the workbook made from the kept data leaves both
  // columns of names in their places.
  const workbook = edited(keptWorkbook(rootOf(parts, part))!, { op: 'set_cells', at: 'C2', values: [[9]] });
  editEmbeddedChart({ parts, owner, part }, { workbook }, {});
  assert.deepEqual(numbersOf(parts, part), ['9', '2']);
  assert.deepEqual(texts(), before);
  // One row typed directly below the data: Mar in B4, 3 in C4 and the label in F4. Names and
  // labels must both grow by it, though two empty columns lie between.
  const values = [[null, 'Mar', 3, null, null, 'new']];
  const longer = edited(workbook, { op: 'set_cells', at: 'A4', values });
  editEmbeddedChart({ parts, owner, part }, { workbook: longer }, {});
  assert.deepEqual(texts(), ['Jan,Feb,Mar,2026', 'good,bad,new']);
});

test('dates typed over the names of a line stand at their distances', () => {
  const { parts, charts } = deckWithCharts();
  const [part] = charts as [string];
  editEmbeddedChart({ parts, owner, part }, { change: { form: 'line' } }, {});
  // How many axes of names and of dates the chart has, in that order: [1, 0] is a plain axis of
  // names, [0, 1] one that spaces its points by date.
  const axes = () => ['catAx', 'dateAx'].map(name => walk(rootOf(parts, part), name).length);
  // Puts each name in a row of its own from A2 down. Two names therefore replace exactly Jan and
  // Feb, and the numbers beside them stay.
  const typeNames = (...names: readonly string[]) => {
    const values = names.map(name => [name]);
    const workbook = edited(workbookOfChart(parts, part)!, { op: 'set_cells', at: 'A2', values });
    editEmbeddedChart({ parts, owner, part }, { workbook }, {});
  };
  assert.deepEqual(axes(), [1, 0]);
  typeNames('1/1/2024', '1/29/2024');
  assert.deepEqual(axes(), [0, 1]);
  typeNames('May', 'June');
  assert.deepEqual(axes(), [1, 0]);
  // As another program may have kept them.
  const kept = walk(first(parts.write(part))!, 'cat').flatMap(names => walk(names, 'v'));
  // Gives 1/1/2024 and 1/2/2024, the very dates typed next, but written straight into the chart
  // while its axis is still one of names.
  for (const [at, text] of kept.entries()) text.children = [`1/${at + 1}/2024`];
  // The cells now hold dates that agree with the kept texts, and this edit leaves the axis alone.
  // The refresh below is what turns it into one of dates.
  typeNames('1/1/2024', '1/2/2024');
  assert.deepEqual(axes(), [1, 0]);
  editEmbeddedChart({ parts, owner, part }, { change: { refresh: true } }, {});
  assert.deepEqual(axes(), [0, 1]);
});

test('a chart that shares its workbook gets its own when that changes', () => {
  const { parts, charts } = deckWithCharts(2);
  const [one, other] = charts as [string, string];
  const bookOf = (part: string) => parts.relationships(part).filter(({ type }) => type.endsWith('/package'));
  const [shared, own] = charts.map(part => bookOf(part)[0]!);
  const before = workbookOfChart(parts, one)!;
  // The new relationship has to exist first, since its id is what gets written into the second
  // chart. Only then is that chart's own workbook let go, and both charts point to one part.
  linkWorkbook(first(parts.write(other))!, parts.relate(other, 'package', shared!.target));
  parts.unlink(other, new Set([own!.id]));
  const workbook = edited(before, typed);
  editEmbeddedChart({ parts, owner, part: one }, { workbook }, {});
  // The edited chart has the new bytes and its neighbour still the old ones, so the shared part
  // wasn't overwritten. The count below shows that the old relationship was replaced, not joined
  // by a second one.
  assert.deepEqual(workbookOfChart(parts, one), workbook);
  assert.deepEqual(workbookOfChart(parts, other), before);
  assert.equal(bookOf(one).length, 1);
});

test('a chart whose link was broken, now or earlier, names its own sheet like that of the file', () => {
  // Both ways end without a link: in one the edit `link: null` breaks it, in the other the
  // relationships are simply gone before and the chart's formulas stay as they were.
  for (const isEarlier of [false, true]) {
    const { parts, charts } = deckWithCharts();
    const [part] = charts as [string];
    // A new chart's first relationship is taken to be its workbook. It goes before the link is
    // added, so the chart has just one source.
    const [data] = parts.relationships(part);
    parts.unlink(part, new Set([data!.id]));
    addLink(parts, part, 'file:///C:/Data/Book.xlsx');
    if (isEarlier) parts.unlink(part, new Set(parts.relationships(part).map(({ id }) => id)));
    else editEmbeddedChart({ parts, owner, part }, { change: { link: null } }, {});
    const workbook = edited(keptWorkbook(rootOf(parts, part))!, typed);
    editEmbeddedChart({ parts, owner, part }, { workbook }, {});
    assert.equal(parseXlsx(workbook).sheets[0]!.name, 'Sheet1');
    assert.equal(readSources(rootOf(parts, part))[0]!.values, '=Sheet1!$B$2:$B$3');
    assert.deepEqual(numbersOf(parts, part), ['9', '2']);
  }
});

test('points of a hidden series keep their colors when a row comes to the cells of a slide’s chart', () => {
  const { parts, charts } = deckWithCharts(1, [
    [null, 'North', 'South'],
    ['Jan', 1, 3],
    ['Feb', 2, 4],
  ]);
  const [part] = charts as [string];
  const change = (asked: ChartEdit) => editEmbeddedChart({ parts, owner, part }, { change: asked }, {});
  change({ range: '=Sheet1!$A$1:$C$3' });
  change({ elements: { 'series:0/point:1': { fill: { type: 'solid', color: '#FF0000' } } } });
  change({ filter: { series: 0, shows: false } });
  const root = rootOf(parts, part);
  const [sources, others] = [readSources(root), otherCells(root)];
  // The list of all sources has the shown series first, so what follows after their count are the
  // hidden ones.
  const hidden = readAllSources(root).slice(sources.length);
  const outer = { sources, hidden, ownPoints: ownPoints(root), others };
  const opened = parseXlsx(workbookOfChart(parts, part)!);
  const editor = new WorkbookEditor(opened);
  // Has to come before the row is inserted: the editor can only carry along ranges that it was
  // told of.
  followSeries(editor, outer);
  // The new row comes between Jan in row 2 and Feb in row 3. Feb moves to row 4, so the red point
  // goes from index 1 to index 2.
  runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A3' });
  const { book } = editor;
  const told = { moved: followedOthers(book, outer), hidden: followedHidden(book, outer) };
  const workbook = saveWorkbook(book, opened);
  const series = followedSeries(book, outer)!;
  // The chart can't tell from the new bytes alone that a row was inserted, so the places followed
  // in the editor go along with them.
  editEmbeddedChart({ parts, owner, part }, { workbook, change: { ...told, series } }, {});
  change({ filter: { series: 0, shows: true } });
  // One list for each series: North has its color on the third point now, South has no point of
  // its own.
  assert.deepEqual(ownPoints(rootOf(parts, part)), [[2], []]);
});

test('cells of labels and of a hidden series are the same ones still after a column came', () => {
  const { parts, charts } = deckWithCharts(1, [
    [null, 'North', 'South', null, 'Note'],
    ['Jan', 1, 3, null, 'good'],
    ['Feb', 2, 4, null, 'bad'],
  ]);
  const [part] = charts as [string];
  const change = (asked: ChartEdit) => editEmbeddedChart({ parts, owner, part }, { change: asked }, {});
  // Keeps the chart to columns A to C, so that Note in column E gives labels but is no series.
  change({ range: '=Sheet1!$A$1:$C$3' });
  change({ elements: { 'series:0/labels': { cellTexts: '=Sheet1!$E$2:$E$3' } } });
  change({ filter: { series: 1, shows: false } });
  const root = rootOf(parts, part);
  const outer = { sources: readSources(root), others: otherCells(root) };
  const opened = parseXlsx(workbookOfChart(parts, part)!);
  const editor = new WorkbookEditor(opened);
  followSeries(editor, outer);
  // South moves from C to D and the labels from E to F, while North in B stays where it is.
  runRecord(editor, { op: 'insert_lines', axis: 'column', at: 'C1' });
  // Nothing is reported for the shown series, as North's cells didn't move. The hidden one and the
  // labels are told through `moved` alone.
  assert.equal(followedSeries(editor.book, outer), undefined);
  const moved = followedOthers(editor.book, outer);
  const workbook = saveWorkbook(editor.book, opened);
  editEmbeddedChart({ parts, owner, part }, { workbook, change: { moved } }, {});
  change({ filter: { series: 1, shows: true } });
  const after = rootOf(parts, part);
  assert.equal(readSources(after)[1]!.values, '=Sheet1!$D$2:$D$3');
  assert.deepEqual(walk(walk(after, 'datalabelsRange')[0]!, 'v').map(textContent), ['good', 'bad']);
});
