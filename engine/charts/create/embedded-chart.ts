// Charts of slides and Word pages: they bring their data along, in a workbook of their own.

import { refreshCaches } from '#charts/data/caches.ts';
import { chartWorkbooks, workbookType } from '#charts/data/chart-workbook.ts';
import { rangeOfSources, sourcesOfRange } from '#charts/data/data-range.ts';
import { grownRange } from '#charts/data/grown-range.ts';
import { readSources, seriesOf, writeSources } from '#charts/data/series-sources.ts';
import { type ChartFormName, pointsOfForm } from '#charts/design/kinds.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { LookWriting } from '#charts/edit/looks.ts';
import { cannotChange } from '#charts/edit/refused.ts';
import { valueIn } from '#charts/edit/values.ts';
import type { ReadCells } from '#charts/read/chart-data.ts';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { type DataTable, defaultData } from './default-data.ts';
import { chartText, chartType, linkWorkbook, newChart } from './new-chart.ts';

export interface NewEmbeddedChart {
  readonly form: ChartFormName;
  /** Row by row, with the names of series first and those of categories in the first column; else some usual numbers. */
  readonly data?: DataTable | null;
}

const sheet = 'Sheet1';

/** Adds the parts of a chart, and gives the id by which the owner's markup names it. */
export function addEmbeddedChart(
  parts: StagedParts,
  owner: string,
  { form, data }: NewEmbeddedChart,
): string {
  const table = data ?? defaultData(form);
  const workbook = chartWorkbooks().create(sheet, table);
  const points = pointsOfForm(form);
  const range = {
    sheet,
    top: 1,
    left: 1,
    bottom: table.length,
    right: Math.max(...table.map(row => row.length)),
    by: 'columns',
    names: 1,
    categories: 1,
  } as const;
  const cells = chartWorkbooks().cellsOf(workbook);
  const root = newChart({ form, series: sourcesOfRange(range, { points }), cells, hasGround: false });
  const folder = owner.slice(0, owner.indexOf('/'));
  const text = folder === 'ppt' ? largerLetters(chartText(root)) : chartText(root);
  const part = parts.add(`${folder}/charts/chart1.xml`, text, chartType);
  attachWorkbook(parts, part, workbook);
  return parts.relate(owner, 'chart', part);
}

/** A slide is read from further away than a page. */
const largerLetters = (xml: string) =>
  xml.replace(/ sz="(\d+)"/g, (_, size: string) => ` sz="${Math.round((Number(size) * 4) / 300) * 100}"`);

/** Gives a chart a workbook of its own. */
export function attachWorkbook(parts: StagedParts, chart: string, workbook: Uint8Array): void {
  const folder = chart.slice(0, chart.indexOf('/'));
  const data = parts.add(`${folder}/embeddings/Workbook1.xlsx`, workbook, workbookType);
  linkWorkbook(first(parts.write(chart))!, parts.relate(chart, 'package', data));
}

/** The bytes of the workbook behind a chart; nothing for one whose numbers only its part keeps. */
export function workbookOfChart(parts: StagedParts, chart: string): Uint8Array | undefined {
  const part = parts.related(chart, 'package');
  return part === undefined ? undefined : joinedBytes(parts.bytes(part));
}

export interface EmbeddedChartEdit {
  readonly change?: ChartEdit | null;
  /** The chart's workbook after its data were edited; the chart takes over what it holds now. */
  readonly workbook?: Uint8Array;
}

/** Changes a stored chart. `part` is its own, and no other frame's. */
export function editEmbeddedChart(
  parts: StagedParts,
  part: string,
  { change, workbook }: EmbeddedChartEdit,
  writing: LookWriting,
): void {
  const root = first(parts.write(part));
  if (!root) throw cannotChange();
  if (workbook) {
    const stored = parts.related(part, 'package');
    if (stored === undefined) attachWorkbook(parts, part, workbook);
    else parts.take(stored, workbook);
    takeData(root, chartWorkbooks().cellsOf(workbook, showsHidden(root)));
  }
  if (!change) return;
  let known: ReadCells | undefined;
  const cells: ReadCells = reference => {
    const bytes = workbookOfChart(parts, part);
    known ??= bytes ? chartWorkbooks().cellsOf(bytes, showsHidden(root)) : () => undefined;
    return known(reference);
  };
  applyChartEdit(root, change, { ...writing, cells });
}

/** Whether a chart draws hidden cells, too. */
export const showsHidden = (root: LosslessNode): boolean =>
  /^(?:0|false)$/.test(valueIn(first(root, 'chart'), 'plotVisOnly') ?? '');

/** Shows what the cells hold now, also in rows and columns that came or went. */
function takeData(root: LosslessNode, cells: ReadCells): void {
  const range = rangeOfSources(readSources(root));
  const grown = range && grownRange(range, cells);
  if (grown && (grown.bottom !== range.bottom || grown.right !== range.right)) {
    const known = seriesOf(root).length;
    const series = sourcesOfRange(grown);
    writeSources(
      root,
      series.map((source, at) => (at < known ? { ...source, from: at } : source)),
    );
  }
  refreshCaches(root, cells);
}
