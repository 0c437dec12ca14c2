// What people do with the charts of a sheet, as the worker carries it out.

import { type CarriedChart, carriedChart, chartForSheet } from '#charts/create/carried-chart.ts';
import { refreshCaches } from '#charts/data/caches.ts';
import { sourcesOfAreas } from '#charts/data/parted-range.ts';
import { type ShownSources, shownSources } from '#charts/data/shown-sources.ts';
import { type ChartFormName, rangeUseOf } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import { drawChart } from '#charts/paint-chart.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { rememberedPairs } from '#core/lists/remembered.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import type { ShownPlaces } from '#pages/charts/chart-host.ts';
import {
  homeOfObjects,
  insertNew,
  objectsOf,
  selectedObjects,
  selectObjects,
} from '#pages/sheet/objects/object-actions.ts';
import { objectsState } from '#pages/sheet/objects/objects-state.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { placesOfLastStep, type StepPlaces } from '#pages/sheet/worker/session/told-to-page/sheet-place.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { countShown } from '#xlsx/drawings/hidden-points.ts';
import { hostOfChart, readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import {
  chartPartOf,
  chartSources,
  editCharts,
  factsOfChart,
  homeOfChart,
  rootWithCells,
} from '#xlsx/edit/charts/chart-of-object.ts';
import { withCurrentCharts } from '#xlsx/edit/charts/current-charts.ts';
import { insertChart as insertIntoSheet, usualSize } from '#xlsx/edit/charts/insert-chart.ts';
import {
  followedHidden,
  followedOthers,
  followedSeries,
  followSeries,
} from '#xlsx/edit/charts/outer-chart.ts';
import { moveToOwnSheet } from '#xlsx/edit/charts/own-sheet.ts';
import { placeOfChart } from '#xlsx/edit/charts/placed-charts.ts';
import {
  type CopiedObjects,
  copiedObjects,
  packObjects,
  pasteObjects,
} from '#xlsx/edit/objects/copy-objects.ts';
import type { DrawnSheet } from '#xlsx/edit/objects/drawing-edit.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import { deleteSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isSingleCell, type Range } from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import { aboveTotals, tableAt } from '#xlsx/model/sheet.ts';
import type { OtherSheet, Workbook } from '#xlsx/model/workbook.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { chartInHand } from './chart-in-hand.ts';
import type { OuterChart, OuterVersion } from './outer-chart.ts';

/** Of one cell, the list around it is meant; of a table, all but its totals, beside which nothing else would show. */
function rangesToShow({ selection, ground, book }: SheetSession): readonly Range[] {
  const { ranges } = selection;
  if (ranges.length > 1 || !isSingleCell(ranges[0]!)) return ranges;
  const { row, column } = selection.active;
  // The chart shows all of the PivotTable that the cell belongs to.
  if (reportAt(book, ground.sheet, row, column)) return ranges;
  const table = tableAt(ground.sheet, row, column);
  if (!table) return [dataRegion(ground.sheet, selection.active)];
  return [aboveTotals(table)];
}

/** Far enough to see and reach what lies below, in points. */
const stepAside = 18;

/** In the middle of what the window shows, a step aside from each object that was put there before. */
function insertChart(session: SheetSession, form: ChartFormName): void {
  const { editor, sheet } = session;
  const { view } = objectsState(session, session.window());
  const middle = (start: number, length: number, size: number) => Math.max(start + length / 2 - size / 2, 0);
  let x = middle(view.x, view.width, usualSize.width);
  let y = middle(view.y, view.height, usualSize.height);
  const others = objectsOf(session).map(({ box }) => box);
  while (others.some(other => Math.hypot(other.x - x, other.y - y) < stepAside / 2)) {
    x += stepAside;
    y += stepAside;
  }
  const box = { x, y, ...usualSize };
  const geometry = printedGeometry(session.geometry(sheet));
  selectObjects(session, [
    insertIntoSheet(editor, sheet, { form, ranges: rangesToShow(session), box }, geometry),
  ]);
}

/** On a sheet of its own. */
function insertChartSheet(session: SheetSession, form: ChartFormName): void {
  const name = tr('Insert Chart');
  session.editor.transact(name, () => {
    insertChart(session, form);
    moveChart(session, name, 'new');
  });
}

function editChart(session: SheetSession, name: string, change: ChartEdit): void {
  const chart = chartInHand(session);
  const [sheet, ids] = chart
    ? [chart.sheet, [chart.id]]
    : [session.sheet, selectedObjects(session).map(({ id }) => id)];
  editCharts(session.editor, sheet, ids, change, name);
}

function sourcesOfChart(session: SheetSession, after?: ChartEdit): ShownSources {
  const chart = chartInHand(session);
  if (!chart) return { sources: [], names: [] };
  const { sheet, id } = chart;
  const editor = new WorkbookEditor(session.book);
  if (after) editCharts(editor, sheet, [id], after);
  const root = cloneTree(rootWithCells(editor.book, sheet, id)!);
  // What the part keeps of names may be older than their cells.
  refreshCaches(root, chartCells(editor.book, { home: homeOfChart(editor.book, sheet) }));
  return shownSources(root);
}

function frameOuterChart(session: SheetSession, chart: OuterChart): void {
  session.outerChart = chart;
  // Whoever typed before this came still has to be heard.
  session.toldOuter ??= { ...versionOf(session), step: undefined };
  followSeries(session.editor, chart);
  session.options.changed();
}

const versionOf = ({ editor, book }: SheetSession): OuterVersion => ({
  step: editor.history.done.at(-1),
  cells: book.sheets.map(({ cells }) => cells),
});

interface OuterNews {
  /** None where their cells are where they were. */
  readonly cells?: Pick<ChartEdit, 'series' | 'moved' | 'hidden'>;
  /** What the last step selected; nothing where that was told, and no cell has changed since. */
  readonly places?: StepPlaces;
}

/**
 * What the chart around the workbook has to hear of it, as of that generation. It is taken for told then. Nothing when more
 * was done meanwhile.
 */
function takeOuterNews(session: SheetSession, generation: number): OuterNews | undefined {
  if (session.generation !== generation) return undefined;
  const { outerChart: chart, book, toldOuter: told } = session;
  const now = versionOf(session);
  const isTold = now.step === told?.step && now.cells.every((cells, at) => cells === told?.cells[at]);
  session.toldOuter = now;
  const places = isTold ? {} : { places: placesOfLastStep(session) };
  if (!chart) return places;
  const series = followedSeries(book, chart);
  const others = followedOthers(book, chart);
  const moved = others.filter(([was, is]) => was !== is);
  if (!series && moved.length === 0) return places;
  const hidden = followedHidden(book, chart);
  const renumbered = hidden.filter(({ points }) => points);
  const ownPoints = [...(series ?? chart.sources), ...hidden].map(
    ({ from, points }, at) => points?.map(([, is]) => is) ?? chart.ownPoints?.[from ?? at] ?? [],
  );
  const sources = series?.map(({ points: _, ...source }, from) => ({ ...source, from }));
  frameOuterChart(session, {
    ...chart,
    ...(sources && { sources }),
    hidden: hidden.map(({ points: _, ...source }) => source),
    ownPoints,
    others: others.map(([, is]) => is),
  });
  const cells = {
    ...(series && { series }),
    ...(moved.length > 0 && { moved }),
    ...(renumbered.length > 0 && { hidden: renumbered }),
  };
  return { cells, ...places };
}

/** Drawn once more, as the window shows it. */
function placesOfChart(session: SheetSession): ShownPlaces | undefined {
  const { book, options } = session;
  const shown = chartInHand(session);
  const part = shown && chartPartOf(book, shown.sheet, shown.id);
  const read = part ? readSheetChart(book, homeOfChart(book, shown.sheet), part) : undefined;
  if (!read?.chart) return undefined;
  const { width, height } = shown!.box;
  const host = hostOfChart(book, part!, read, { measure: options.measure, source: { part: '' } });
  return { places: drawChart(read.chart, { x: 0, y: 0, width, height }, host).places, width, height };
}

/** For documents of other kinds: with the cells that it shows, and no others. */
function carryChart(session: SheetSession): CarriedChart | undefined {
  const { book, names } = session;
  const chart = chartInHand(session);
  const root = chart && rootWithCells(book, chart.sheet, chart.id);
  if (!root) return undefined;
  const home = homeOfChart(book, chart.sheet);
  const leavesOutHidden = !showsHidden(root);
  const copy = cloneTree(root);
  if (leavesOutHidden) countShown(copy, book);
  const carried = carriedChart(copy, chart.box, chartCells(book, { home, leavesOutHidden }));
  const { colors } = readSheetChart(book, home, chartPartOf(book, chart.sheet, chart.id)!);
  const place = placeOfChart(book, chart.sheet, chart.id);
  return { ...carried, colors, ...(names.path && { file: names.path }), ...(place && { place }) };
}

function pasteChart(session: SheetSession, chart: CarriedChart): void {
  const { width, height } = chart;
  const object = { kind: 'chart', label: tr('Chart'), chart: chartForSheet(chart) } as const;
  insertNew(session, tr('Paste'), object, { width, height });
}

/** The copied cells become further series of the selected chart. */
function pasteIntoChart(session: SheetSession): void {
  const { book, copied, editor } = session;
  const chart = chartInHand(session);
  const home = copied && book.sheets.find(({ id }) => id === copied.sheet);
  if (!chart || !home) return;
  const known = chartSources(book, chart.sheet, chart.id).map((source, from) => ({ ...source, from }));
  const cells = chartCells(book, { home });
  const names = known[0]?.categories;
  const { form, isNewer } = factsOfChart(book, chart.sheet, chart.id) ?? {};
  // Of the younger kinds, all others show one series alone.
  if (isNewer && form !== 'boxWhisker')
    throw new UserFacingError(tr('The copied cells can’t be added to this chart.'));
  const areas = copied.ranges.map(range => ({ ...range, sheet: home.name }));
  const added = sourcesOfAreas(areas, cells, form && rangeUseOf(form)).map(source => ({
    ...(names !== undefined && { categories: names }),
    ...source,
  }));
  const hasNumbers = added.some(({ values }) =>
    cells(values.slice(1))?.some(({ value }) => typeof value === 'number'),
  );
  if (!hasNumbers) throw new UserFacingError(tr('The copied cells have no data to plot.'));
  editCharts(editor, chart.sheet, [chart.id], { series: [...known, ...added] }, tr('Paste'));
}

/** To another sheet, at the same place there, or to a new one that shows nothing else. */
function moveChart(session: SheetSession, name: string, to: number | 'new'): void {
  if (session.chart) {
    moveFromOwnSheet(session, name, session.chart, to);
    return;
  }
  const { editor, sheet } = session;
  const objects = selectedObjects(session);
  if (to === 'new') {
    const [chart] = objects;
    if (chart) moveToOwnSheet(editor, sheet, chart.id);
    session.showSheet(editor.book.activeSheet);
    return;
  }
  const copied = copiedObjects(editor, sheet, objects);
  let ids: readonly string[] = [];
  editor.transact(name, () => {
    deleteObjects(
      editor,
      sheet,
      objects.map(({ id }) => id),
    );
    const geometry = printedGeometry(session.geometry(editor.sheet(to)));
    ids = pasteObjects(editor, to, name, copied, { x: 0, y: 0 }, geometry);
  });
  session.showSheet(to);
  selectObjects(session, ids);
}

/** As it stands among cells. */
function chartOfOwnSheet(session: SheetSession, sheet: OtherSheet): CopiedObjects | undefined {
  const { editor } = session;
  const chart = chartInHand(session);
  const box = { x: 40, y: 40, ...usualSize };
  const from = { book: withCurrentCharts(editor.book, sheet), sheet: editor.sheet.bind(editor) };
  return chart && copiedObjects(from, sheet, [{ ...chart, box }]);
}

/** For the clipboard, from the chart sheet in front. */
function copyShownChart(session: SheetSession): { readonly bytes: Uint8Array } | undefined {
  const copied = session.chart && chartOfOwnSheet(session, session.chart);
  return copied && { bytes: packObjects({ ...copied, home: homeOfObjects(session) }) };
}

/** The sheet that showed it alone goes. */
function moveFromOwnSheet(session: SheetSession, name: string, from: OtherSheet, to: number | 'new'): void {
  const copied = chartOfOwnSheet(session, from);
  if (!copied || to === 'new') return;
  const { editor } = session;
  let ids: readonly string[] = [];
  editor.transact(name, () => {
    const geometry = printedGeometry(session.geometry(editor.sheet(to)));
    ids = pasteObjects(editor, to, name, copied, { x: 0, y: 0 }, geometry);
    deleteSheet(editor, from);
  });
  session.showSheet(to);
  selectObjects(session, ids);
}

export const chartActions = {
  copyShownChart,
  moveChart,
  carryChart,
  pasteChart,
  pasteIntoChart,
  insertChart,
  insertChartSheet,
  editChart,
  sourcesOfChart,
  frameOuterChart,
  takeOuterNews,
  placesOfChart,
};

const factsIn = rememberedPairs((book: Workbook, _chart: string, sheet: DrawnSheet, id: string) =>
  factsOfChart(book, sheet, id),
);

/** Of the only selected object, where that is a chart; found once for each version of the workbook. */
export function selectedChart(session: SheetSession): ChartFacts | undefined {
  const chart = chartInHand(session);
  if (!chart) return undefined;
  const { sheet, id } = chart;
  return factsIn(session.book, `${sheet.id} ${id}`, sheet, id);
}
