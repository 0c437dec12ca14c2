// Charts of slides and Word pages: they bring their data along, in a workbook of their own.

import { areasOf } from '#charts/data/area.ts';
import { forgetTexts, refreshCaches } from '#charts/data/caches.ts';
import { rangeOfSources, rangeToPlot, sourcesOfRange } from '#charts/data/data-range.ts';
import { followLength } from '#charts/data/follow-length.ts';
import { grownRange, longerSources } from '#charts/data/grown-range.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { moveOtherCells } from '#charts/data/other-cells.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { groupsOf, readSources, writeSources } from '#charts/data/series-sources.ts';
import { formOf } from '#charts/design/change-form.ts';
import { fitDateAxes } from '#charts/design/date-axes.ts';
import { followNumbers } from '#charts/design/follow-numbers.ts';
import { type ChartFormName, newerFormOf, rangeUseOf } from '#charts/design/forms.ts';
import { linkWorkbook } from '#charts/design/new-chart.ts';
import type { CellsChange, ChartEdit } from '#charts/edit/chart-edit.ts';
import { tellApart } from '#charts/edit/legend.ts';
import type { LookWriting } from '#charts/edit/looks.ts';
import { namedCells } from '#charts/edit/named-cells.ts';
import { withFiltered } from '#charts/edit/series/filtered-series.ts';
import { movePoints } from '#charts/edit/series/own-points.ts';
import { dropPiledTexts, writePiledTexts } from '#charts/edit/series/piled-texts.ts';
import { inTypedSeries } from '#charts/edit/series/typed-number.ts';
import { invalid, typedSeries } from '#charts/edit/series/typed-series.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { ChartEditError, cannotChange } from '#charts/stored/refused.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { tr } from '#types/tr.ts';
import { addChartPart, type ChartLink, chartFor } from './chart-part.ts';
import { chartWorkbooks, workbookType } from './chart-workbook.ts';
import { type DataTable, dataSheet, defaultData } from './default-data.ts';
import { editStoredChart, type StoredChart } from './edit-stored-chart.ts';
import { keptWorkbook } from './kept-workbook.ts';
import { assertSheets } from './lacking-cells.ts';
import { decodedName, followLink, linkedWorkbook, setUpdatesItself } from './linked-workbook.ts';
import { nameOwnCells } from './own-references.ts';

export interface NewEmbeddedChart {
  readonly form: ChartFormName;
  /** Row by row, with the names of series first and those of categories in the first column; else some usual numbers. */
  readonly data?: DataTable | null;
  /** From where series come that don't share one column of names or places across: cells of `data`, or typed. */
  readonly series?: readonly SeriesSource[] | null;
  /** Without one, the chart shows the name of its only series, or a text that asks for a title. */
  readonly title?: string | null;
  /** The element of a color in the place of the theme's for text, and for the lines that are made of that. */
  readonly ink?: LosslessNode | undefined;
}

/** Adds the parts of a chart, and gives the link by which the owner's markup names it. */
export function addEmbeddedChart(
  parts: StagedParts,
  owner: string,
  { form, data, series, title, ink }: NewEmbeddedChart,
): ChartLink {
  const table = data ?? defaultData(form);
  const workbook = chartWorkbooks().create(dataSheet(), table);
  const cells = chartWorkbooks().cellsOf(workbook);
  const sources = series
    ? typedSeries(series, [], { cells, sheet: dataSheet() })
    : seriesOfTable(table, form, cells);
  const root = chartFor(owner, { form, series: sources, cells });
  if (ink)
    for (const color of walk(root, 'schemeClr').filter(each => attribute(each, 'val') === 'tx1')) {
      const { children: own, ...rest } = cloneTree(ink);
      Object.assign(color, opened({ ...rest, children: [...own, ...color.children] }));
    }
  return addChartPart(parts, owner, root, part => {
    attachWorkbook(parts, part, workbook);
    if (title) editStoredChart({ parts, owner, part }, { elements: { title: { text: title } } }, { cells });
  });
}

/** Who writes a table says by its first row and column what names the numbers, also where these are years. */
function seriesOfTable(table: DataTable, form: ChartFormName, cells: ReadCells): readonly SeriesSource[] {
  const use = rangeUseOf(form);
  const area = {
    sheet: dataSheet(),
    top: 1,
    left: 1,
    bottom: table.length,
    right: table.reduce((most, row) => Math.max(most, row.length), 0),
  };
  const range = { ...rangeToPlot(area, cells, use), by: 'columns', names: 1 } as const;
  // A single category leaves nothing that tells names from numbers.
  const categories = area.right > 1 ? Math.max(range.categories, 1) : 0;
  return sourcesOfRange({ ...range, categories }, use);
}

/** Gives a chart a workbook of its own. */
export function attachWorkbook(parts: StagedParts, chart: string, workbook: Uint8Array): void {
  const folder = chart.slice(0, chart.indexOf('/'));
  const data = parts.add(`${folder}/embeddings/Workbook1.xlsx`, workbook, workbookType);
  linkWorkbook(first(parts.write(chart))!, parts.relate(chart, 'package', data));
}

/** Other charts that read the same workbook keep it as it is. */
function putWorkbook(parts: StagedParts, chart: string, workbook: Uint8Array): void {
  const known = parts.relationships(chart).find(({ type }) => type.endsWith('/package'));
  const leadsThere = (part: string) =>
    part !== chart && parts.relationships(part).some(({ target }) => target === known?.target);
  const charts = parts.partNames().filter(part => /\/charts\/[^/]+\.xml$/i.test(part));
  const isShared = known !== undefined && charts.some(leadsThere);
  if (known && !isShared) {
    parts.take(known.target, workbook);
    return;
  }
  attachWorkbook(parts, chart, workbook);
  if (known) parts.unlink(chart, new Set([known.id]));
}

/** The bytes of the workbook behind a chart; nothing for one whose numbers only its part keeps. */
export function workbookOfChart(parts: StagedParts, chart: string): Uint8Array | undefined {
  const part = parts.related(chart, 'package');
  return part === undefined ? undefined : joinedBytes(parts.bytes(part));
}

/** The same, where it isn't damaged: the chart keeps its numbers, and may get another one. */
export function readableWorkbook(parts: StagedParts, chart: string): Uint8Array | undefined {
  const workbook = workbookOfChart(parts, chart);
  try {
    if (workbook) chartWorkbooks().cellsOf(workbook);
    return workbook;
  } catch (error) {
    if (error instanceof ChartEditError) return undefined;
    throw error;
  }
}

/**
 * Changes a chart's texts with `write`, also in the cells from which it has them: the next edit of its data would bring the
 * old ones back.
 */
export function renameInChart({ parts, part }: StoredChart, write: (root: LosslessNode) => void): void {
  const root = first(parts.write(part));
  if (!root) throw cannotChange();
  const before = namedCells(root);
  write(root);
  const changed = namedCells(root).filter(({ text }, at) => text !== before[at]!.text);
  const workbook = workbookOfChart(parts, part);
  if (changed.length === 0 || !workbook) return;
  try {
    putWorkbook(parts, part, chartWorkbooks().nameCells(workbook, changed, showsHidden(root)));
  } catch (error) {
    // A chart shows its names also where nobody can open its workbook.
    if (!(error instanceof ChartEditError)) throw error;
  }
}

export interface EmbeddedChartEdit {
  readonly change?: ChartEdit | null;
  /** New numbers in the place of all that it has, as a new chart takes them. */
  readonly data?: DataTable;
  /** The chart's workbook after its data were edited; the chart takes over what it holds now. */
  readonly workbook?: Uint8Array;
}

/** What an edit may ask for that reads or changes cells. */
const cellFields = ['number', 'sums', 'series', 'range', 'switched', 'refresh', 'form'] as const;

/**
 * Changes a stored chart, which is no other frame's. Gives the link to another part where the chart's new kind needs one;
 * its frame is to name that.
 */
export function editEmbeddedChart(
  stored: StoredChart,
  { change: asked, data, workbook = data && chartWorkbooks().create(dataSheet(), data) }: EmbeddedChartEdit,
  writing: LookWriting,
): ChartLink | undefined {
  const { parts, part } = stored;
  const root = first(parts.write(part));
  if (!root) throw cannotChange();
  if (data) assertOwnNumbers(stored);
  const concernsCells = workbook || cellFields.some(key => asked?.[key]);
  if (concernsCells && !isLinked(stored)) nameOwnCells(root, readableWorkbook(parts, part) ?? workbook);
  if (asked?.moved) moveOtherCells(root, asked.moved);
  for (const { from, points } of asked?.hidden ?? []) movePoints(root, from!, new Map(points));
  const change = data
    ? { ...asked, series: otherSeries(root, data, workbook!, asked?.form) }
    : asked?.number
      ? inTypedSeries(readSources(root), asked)
      : asked;
  const next = workbook ?? (change?.refresh ? ownCells(stored) : cellsFor(stored, root, change));
  if (next) {
    const last = readableWorkbook(parts, part);
    putWorkbook(parts, part, next);
    const before = readSources(root);
    const cellsOf = (bytes: Uint8Array) => chartWorkbooks().cellsOf(bytes, showsHidden(root));
    // Where the series are told, nothing has to be guessed.
    if (!change?.series) {
      if (change?.refresh) assertSheets(before, cellsOf(next));
      else if (workbook) assertSheets(before, cellsOf(workbook), () => last && cellsOf(last));
      if (change?.refresh && !isNewerRoot(root)) forgetTexts(root, cellsOf(next));
      takeData(root, cellsOf(next), () => last && cellsOf(last));
    }
    if (!isNewerRoot(root)) tellApart(root, before, writing);
  }
  if (!change) return undefined;
  if (change.link !== undefined) followLink(parts, part, root, change.link, change.linkSource);
  if (change.updatesItself !== undefined) setUpdatesItself(root, change.updatesItself);
  let known: ReadCells | undefined;
  const cells: ReadCells = reference => {
    const bytes = workbookOfChart(parts, part);
    known ??= bytes ? chartWorkbooks().cellsOf(bytes, showsHidden(root)) : () => undefined;
    return known(reference);
  };
  const sheet = homeOf(root);
  const named = (text: string) => {
    const bytes = workbookOfChart(parts, part);
    return bytes && chartWorkbooks().referenceOf(bytes, text, sheet);
  };
  const file = workbookOfChart(parts, part) ? undefined : linkedWorkbook(parts, part);
  const about = {
    ...(sheet !== undefined && { sheet }),
    ...(file !== undefined && { file: decodedName(file) }),
  };
  return editStoredChart(stored, change, { ...writing, cells, named, ...about });
}

/** Those of the table; where the chart had one at the same place, its look goes on. */
function otherSeries(
  root: LosslessNode,
  data: DataTable,
  workbook: Uint8Array,
  form = (isNewerRoot(root) ? newerFormOf(root) : formOf(root)) ?? 'column',
): readonly SeriesSource[] {
  const known = readSources(root).length;
  const cells = chartWorkbooks().cellsOf(workbook);
  return seriesOfTable(data, form, cells).map((source, at) =>
    at < known ? { ...source, from: at } : source,
  );
}

/** The sheet that is meant where people name none. */
const homeOf = (root: LosslessNode): string | undefined =>
  readSources(root)
    .flatMap(({ values }) => areasOf(values.replace(/^=/, '')) ?? [])
    .at(0)?.sheet;

/** As another program may have left them; what the chart shows may be older. */
function ownCells(stored: StoredChart): Uint8Array {
  assertOwnNumbers(stored);
  const workbook = workbookOfChart(stored.parts, stored.part);
  if (workbook) return workbook;
  throw new ChartEditError(
    tr('This chart came without its data. Its looks can be changed, its numbers can’t.'),
  );
}

/** The workbook where an edit asks for another one; a chart without any gets its own as soon as cells are named. */
function cellsFor(
  stored: StoredChart,
  root: LosslessNode,
  change: ChartEdit | null | undefined,
): Uint8Array | undefined {
  if (change?.number || change?.sums) return withCells(stored, root, change);
  const { parts, part } = stored;
  const hasCells = workbookOfChart(parts, part) ?? linkedWorkbook(parts, part);
  return (change?.series || change?.range) && hasCells === undefined ? keptWorkbook(root) : undefined;
}

/** Whether another file has the numbers. */
const isLinked = ({ parts, part }: StoredChart): boolean =>
  workbookOfChart(parts, part) === undefined && linkedWorkbook(parts, part) !== undefined;

/** Throws where another file has the numbers. */
function assertOwnNumbers(stored: StoredChart): void {
  if (isLinked(stored)) throw invalid({ file: decodedName(linkedWorkbook(stored.parts, stored.part)!) });
}

/** Typed into the chart's cells, or into those that are made of what it keeps. */
function withCells(stored: StoredChart, root: LosslessNode, change: CellsChange): Uint8Array {
  assertOwnNumbers(stored);
  const { parts, part } = stored;
  const own = workbookOfChart(parts, part);
  const workbook = own ?? keptWorkbook(root);
  if (!workbook) throw cannotChange();
  return chartWorkbooks().changeCells(workbook, readSources(root), change, showsHidden(root));
}

/** Shows what the cells hold now, also in rows and columns that came or went. */
function takeData(root: LosslessNode, cells: ReadCells, before: () => ReadCells | undefined): void {
  if (isNewerRoot(root)) {
    takeCells(root, cells, before);
    return;
  }
  dropPiledTexts(root);
  withFiltered(root, () => takeCells(root, cells, before));
  writePiledTexts(root);
}

function takeCells(root: LosslessNode, cells: ReadCells, before: () => ReadCells | undefined): void {
  const known = readSources(root);
  const follow = followNumbers(root);
  // Mostly nothing came or went, and what was there before needn't be read.
  const grown = grownSources(root, known, cells) && grownSources(root, known, cells, before());
  if (grown) {
    writeSources(
      root,
      grown.map((source, at) => (at < known.length ? { ...source, from: at } : source)),
    );
    if (!isNewerRoot(root)) followLength(root, known);
  }
  if (refreshCaches(root, cells) && !isNewerRoot(root)) fitDateAxes(root);
  follow();
}

/** Prices belong together: no program opens a chart of stocks that lacks some, or has others beside them. */
const hasFixedSeries = (root: LosslessNode): boolean =>
  !isNewerRoot(root) && groupsOf(root).some(group => localName(group) === 'stockChart');

/** Nothing where they stay as they are. */
function grownSources(
  root: LosslessNode,
  known: readonly SeriesSource[],
  cells: ReadCells,
  before?: ReadCells,
): readonly SeriesSource[] | undefined {
  const form = isNewerRoot(root) ? undefined : formOf(root);
  const use = form ? rangeUseOf(form) : {};
  const range = rangeOfSources(known, use);
  if (!range) {
    const longer = longerSources(known, cells, before);
    return longer === known ? undefined : longer;
  }
  const longer = grownRange(range, cells, before);
  const grown = hasFixedSeries(root)
    ? { ...longer, ...(range.by === 'columns' ? { right: range.right } : { bottom: range.bottom }) }
    : longer;
  const isOther = grown.bottom !== range.bottom || grown.right !== range.right;
  return isOther ? sourcesOfRange(grown, use) : undefined;
}
