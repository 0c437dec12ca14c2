// Carries out an edit of a chart of a younger kind. Its part says with attributes what others say with elements.
import { refreshCaches } from '#charts/data/caches.ts';
import { drawnNewerSeries, newerSeries, plotRegion } from '#charts/data/newer-data.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { isNewerForm } from '#charts/design/forms.ts';
import { newerChart } from '#charts/design/newer-chart.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { EditHost } from '#charts/edit/edit-host.ts';
import { type ElementWriter, elementWriter } from '#charts/edit/element-writers.ts';
import { newerLayout } from '#charts/edit/galleries/quick-layouts.ts';
import { writeAllFonts, writeLook } from '#charts/edit/looks.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { changeNewerAxis, changeNewerGridlines, newerAxes } from './newer-axes.ts';
import {
  changeNewerLabels,
  changeNewerPoint,
  changeNewerPointLabel,
  changeNewerSeries,
  filterNewerSeries,
} from './newer-series.ts';
import { changeNewerLegend, changeNewerTitle } from './newer-titles.ts';

/** What is done with its data is done before. */
export function applyNewerEdit(root: LosslessNode, edit: ChartEdit, host: EditHost): void {
  // The steps go from the widest to the narrowest. A new form replaces the chart and its data, so
  // all later steps must find their elements in the new ones. Own colors are dropped before the
  // elements are written, so colors that the same edit gives stay.
  if (isNewerForm(edit.form)) changeNewerForm(root, edit.form, host);
  // The row of colors lies beside the chart; what has one of its own would stay out of it.
  if (edit.colors || edit.reset) dropOwnColors(root);
  // A layout is carried out as a row of element changes. It comes before the edit's own elements,
  // so what the edit says of a single element wins.
  if (edit.layout !== undefined)
    for (const [name, change] of newerLayout(root, edit.layout)) changeElement(root, name, change, host);
  if (edit.filter) filterNewerSeries(root, edit.filter.series, edit.filter.shows);
  for (const [name, change] of Object.entries(edit.elements ?? {})) changeElement(root, name, change, host);
}

/** Its cells, its title and what surrounds it go on. */
function changeNewerForm(
  root: LosslessNode,
  form: NonNullable<ChartEdit['form']> & Parameters<typeof newerChart>[0]['form'],
  { cells }: EditHost,
): void {
  // The series are read from the old chart while it is still in `root`. The new chart is built
  // whole, but only its `chart` and `chartData` are taken over.
  const made = newerChart({ form, series: readSources(root), cells });
  const [old, next] = [first(root, 'chart')!, first(made, 'chart')!];
  const title = first(old, 'title');
  // Where the new chart brings a title, the old one takes its place. If the old chart had none,
  // the empty list drops the new title too.
  next.children = next.children.flatMap(child =>
    typeof child !== 'string' && localName(child) === 'title' ? (title ?? []) : child,
  );
  const data = first(made, 'chartData')!;
  // The link to the outside data belongs to the old `chartData`, which is about to be replaced, so
  // it is carried over and put first.
  const link = first(first(root, 'chartData'), 'externalData');
  if (link) data.children.unshift(link);
  // Both are exchanged where they stand, which keeps the order of the root's children. Any other
  // child, text included, is kept as the same object.
  root.children = root.children.map(child =>
    typeof child === 'string'
      ? child
      : ({ chart: next, chartData: data }[localName(child) as 'chart' | 'chartData'] ?? child),
  );
  // This works on `root`, so it must follow the exchange.
  refreshCaches(root, cells);
}

/**
 * The whole `spPr` goes, from the series and from their points, so their own lines and effects are
 * lost with the fill.
 */
function dropOwnColors(root: LosslessNode): void {
  for (const series of newerSeries(root)) {
    removeChildren(series, 'spPr');
    for (const point of elements(series, 'dataPt')) removeChildren(point, 'spPr');
  }
}

const chartIn = (root: LosslessNode) => first(root, 'chart')!;

/**
 * Positions count from 0 among the drawn series. A missing position becomes -1, which no array
 * has, so it is refused like one that is too large.
 */
function seriesAt(root: LosslessNode, position: number | undefined): LosslessNode {
  const series = drawnNewerSeries(root)[position ?? -1];
  if (!series) throw cannotChange();
  return series;
}

/**
 * The axis may be undefined here; `changeNewerGridlines` decides whether that is an error.
 */
const gridlines =
  (name: 'majorGridlines' | 'minorGridlines'): ElementWriter =>
  (root, [axis], change, host) =>
    changeNewerGridlines(newerAxes(root)[axis!], name, change, host);

/**
 * Each `#` stands for a number in the element's name, and the writers get these numbers in order:
 * `series:2/point:5/label` gives position 2 and index 5.
 */
const changeElement = elementWriter({
  chart(root, _, change, host) {
    if (change === null) throw cannotChange();
    writeLook(root, change, host);
    writeAllFonts(root, change.font);
  },
  plot(root, _, change, host) {
    // Even a null place is refused, since only undefined passes.
    if (change === null || change.place !== undefined) throw cannotChange();
    writeLook(ensureChild(plotRegion(root)!, 'plotSurface'), change, host);
  },
  title: (root, _, change, host) => changeNewerTitle(chartIn(root), change, host),
  legend: (root, _, change, host) => changeNewerLegend(chartIn(root), change, host),
  'axis:#': (root, [axis], change, host) => changeNewerAxis(newerAxes(root)[axis!], change, host),
  'axis:#/title'(root, [axis], change, host) {
    const owner = newerAxes(root)[axis!];
    // Taking the title from an axis that does not exist is already done, so it passes in silence;
    // any other change is refused.
    if (owner) changeNewerTitle(owner, change, host);
    else if (change !== null) throw cannotChange();
  },
  'axis:#/gridlines': gridlines('majorGridlines'),
  'axis:#/minorGridlines': gridlines('minorGridlines'),
  'series:#': (root, [position], change, host) =>
    changeNewerSeries(root, seriesAt(root, position), change, host),
  'series:#/labels': (root, [position], change, host) =>
    changeNewerLabels(seriesAt(root, position), change, host),
  'series:#/point:#/label': (root, [position, index], change, host) =>
    changeNewerPointLabel(seriesAt(root, position), index!, change, host),
  'series:#/point:#': (root, [position, index], change, host) =>
    changeNewerPoint(seriesAt(root, position), index!, change, host),
});
