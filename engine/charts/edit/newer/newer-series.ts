// Series of newer charts: their look, their points and labels, and how their kind is drawn.
import { drawnNewerSeries, newerSeries, plotRegion } from '#charts/data/newer-data.ts';
import { NoSeriesError } from '#charts/data/series-source.ts';
import type { LabelChange, NewerSeriesChange } from '#charts/edit/element-change.ts';
import { type LookWriting, writeFont, writeLook } from '#charts/edit/looks.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { writeFormatCode } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { writeMap } from './newer-map.ts';
import { writeAttribute } from './newer-values.ts';

export function changeNewerSeries(
  root: LosslessNode,
  series: LosslessNode,
  change: NewerSeriesChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    // `newerSeries` leaves out the line of a Pareto chart, so a series not found in it is that
    // line and is only hidden. The last true series cannot be removed.
    const all = newerSeries(root);
    // The line of a Pareto chart comes back with a tick.
    if (!all.includes(series)) writeAttribute(series, 'hidden', true);
    else if (all.length === 1) throw new NoSeriesError();
    else remove(plotRegion(root)!, series);
    return;
  }
  writeLook(series, change, writing);
  writeDrawing(series, change);
  writeMap(series, change);
  // The gap belongs to the axis of the names, not to the series, so it changes for all series on
  // that axis.
  if (change.gapWidth === undefined) return;
  const axes = elements(first(first(root, 'chart'), 'plotArea')!, 'axis');
  const scaling = axes.map(axis => first(axis, 'catScaling')).find(each => each !== undefined);
  // Tiles, rings and regions stand on no axis.
  if (!scaling) throw cannotChange();
  // The change counts in percent and the file in parts of one: 150 becomes 1.5.
  writeAttribute(scaling, 'gapWidth', change.gapWidth / 100);
}

/** Shows or hides a series, or the line of a Pareto chart, which counts behind them. One series always shows. */
export function filterNewerSeries(root: LosslessNode, position: number, shows: boolean): void {
  const all = newerSeries(root);
  const series = drawnNewerSeries(root)[position];
  const isHidden = (each: LosslessNode) => /^(?:1|true)$/.test(attribute(each, 'hidden') ?? '');
  // A series may be hidden only while another one in `all` still shows. The line of a Pareto chart
  // is not in `all`, so it does not count as the one that remains.
  if (!series || (!shows && all.every(each => each === series || isHidden(each)))) throw cannotChange();
  writeAttribute(series, 'hidden', shows ? null : true);
}

/**
 * Left is the name in a change, right the attribute in the file. They differ for `meanMarkers` and
 * `innerPoints`.
 */
const visible = {
  connectorLines: 'connectorLines',
  meanLine: 'meanLine',
  meanMarkers: 'meanMarker',
  outliers: 'outliers',
  innerPoints: 'nonoutliers',
} as const;

/** What only this kind has: connectors, bins, quartiles, names of branches. */
function writeDrawing(series: LosslessNode, change: NewerSeriesChange): void {
  // The test is for undefined and not for truth, because false is a request to hide something.
  const shown = Object.entries(visible).filter(([key]) => change[key as keyof typeof visible] !== undefined);
  const { bins, quartiles, branchNames } = change;
  // Leaving here keeps an empty `layoutPr` out of series of which nothing special is asked.
  if (shown.length === 0 && !bins && !quartiles && !branchNames) return;
  const layout = ensureChild(series, 'layoutPr');
  for (const [key, name] of shown)
    writeAttribute(ensureChild(layout, 'visibility'), name, change[key as keyof typeof visible]);
  if (quartiles) writeAttribute(ensureChild(layout, 'statistics'), 'quartileMethod', quartiles);
  if (branchNames) setChild(layout, create(sameNamespace(layout, 'parentLabelLayout'), { val: branchNames }));
  if (bins) writeBins(ensureChild(layout, 'binning'), bins);
}

/** A width and a number of bins exclude each other. */
function writeBins(binning: LosslessNode, bins: NonNullable<NewerSeriesChange['bins']>): void {
  // The width is handled before the count, so if a change gives both, the count removes the width
  // and stays.
  for (const [key, name, other] of [
    ['width', 'binSize', 'binCount'],
    ['count', 'binCount', 'binSize'],
  ] as const) {
    const value = bins[key];
    if (value === undefined) continue;
    removeChildren(binning, name);
    // Null removes only its own element; the other one is kept. With `{ width: null }` a stored
    // `binCount` remains.
    if (value === null) continue;
    // Written this way round, the test refuses NaN as well as zero and negative numbers.
    if (!(value > 0)) throw cannotChange();
    removeChildren(binning, other);
    insertInOrder(binning, create(sameNamespace(binning, name), { val: value }));
  }
  writeAttribute(binning, 'underflow', bins.underflow);
  writeAttribute(binning, 'overflow', bins.overflow);
}

export function changeNewerLabels(
  series: LosslessNode,
  change: LabelChange | null,
  writing: LookWriting,
): void {
  if (change === null) {
    removeChildren(series, 'dataLabels');
    return;
  }
  writeNewerLabel(ensureChild(series, 'dataLabels'), change, writing);
}

/** The label of one point; one that goes is named as hidden. */
export function changeNewerPointLabel(
  series: LosslessNode,
  index: number,
  change: LabelChange | null,
  writing: LookWriting,
): void {
  const known = first(series, 'dataLabels');
  const labels = known ?? ensureChild(series, 'dataLabels');
  // One label among none needs a list that shows no others.
  if (!known) writeNewerLabel(labels, { showValue: false }, writing);
  const isOf = (name: string) => (node: LosslessNode) =>
    localName(node) === name && attribute(node, 'idx') === String(index);
  // A point has its label under one of two names, shown or hidden. The steps below keep it from
  // having both.
  const [own, hidden] = ['dataLabel', 'dataLabelHidden'].map(name => elements(labels).find(isOf(name)));
  if (change === null) {
    if (own) remove(labels, own);
    if (!hidden) insertInOrder(labels, create(sameNamespace(labels, 'dataLabelHidden'), { idx: index }));
    return;
  }
  if (hidden) remove(labels, hidden);
  // The copy is made after the list has its visibility, so a new label starts from what the list
  // says, and the change is written over that.
  const label = own ?? labelLike(labels, index);
  if (!own) insertInOrder(labels, label);
  writeNewerLabel(label, change, writing);
}

/** A single label says and looks as the others do. */
function labelLike(labels: LosslessNode, index: number): LosslessNode {
  const pos = attribute(labels, 'pos');
  // Only what says how labels look is copied; the labels of other points stay out. The nodes are
  // cloned so that changing this label leaves the list as it was.
  const kept = elements(labels).filter(each =>
    /^(?:numFmt|spPr|txPr|visibility|separator)$/.test(localName(each)),
  );
  return create(sameNamespace(labels, 'dataLabel'), { idx: index, ...(pos && { pos }) }, kept.map(cloneTree));
}

function writeNewerLabel(labels: LosslessNode, change: LabelChange, writing: LookWriting): void {
  const shown = ensureChild(labels, 'visibility');
  // Without a stated `value` the labels are taken as new and show the value alone. This comes
  // before the change is written: `showCategory: true` on new labels shows the category and the
  // value.
  if (attribute(shown, 'value') === undefined)
    for (const name of ['seriesName', 'categoryName', 'value']) writeAttribute(shown, name, name === 'value');
  writeAttribute(shown, 'seriesName', change.showSeries);
  writeAttribute(shown, 'categoryName', change.showCategory);
  writeAttribute(shown, 'value', change.showValue);
  writeAttribute(labels, 'pos', change.position);
  writeFormatCode(labels, change.numberFormat);
  if (change.separator === null) removeChildren(labels, 'separator');
  else if (change.separator !== undefined)
    setChild(labels, create(sameNamespace(labels, 'separator'), {}, [escapeText(change.separator)]));
  writeFont(labels, change.font);
  writeLook(labels, change, writing);
}

/** A bar of a waterfall may tell what those before it add up to. */
export function changeNewerPoint(
  series: LosslessNode,
  index: number,
  change: NewerSeriesChange | null,
  writing: LookWriting,
): void {
  const known = elements(series, 'dataPt').find(point => attribute(point, 'idx') === String(index));
  // Only the look of the point goes. Whether it is a total is kept in the series' `layoutPr` and
  // stays.
  if (change === null) {
    if (known) remove(series, known);
    return;
  }
  if (change.isTotal !== undefined) writeTotal(series, index, change.isTotal);
  // Being a total is no part of the look, so a change of that alone makes no `dataPt`.
  const { isTotal: _, ...look } = change;
  if (Object.keys(look).length === 0) return;
  const point = known ?? create(sameNamespace(series, 'dataPt'), { idx: index });
  if (!known) insertPoint(series, point, index);
  writeLook(point, look, writing);
}

function insertPoint(series: LosslessNode, point: LosslessNode, index: number): void {
  // Points stay in the order of their index: with 1 and 4 present, 3 goes before 4. One with the
  // highest index finds no next and is placed by the order of the series' children.
  const next = elements(series, 'dataPt').find(each => Number(attribute(each, 'idx')) > index);
  if (next) series.children.splice(series.children.indexOf(next), 0, point);
  else insertInOrder(series, point);
}

function writeTotal(series: LosslessNode, index: number, isTotal: boolean): void {
  const totals = ensureChild(ensureChild(series, 'layoutPr'), 'subtotals');
  const known = elements(totals, 'idx').map(each => Number(attribute(each, 'val')));
  // Entries without a usable index are dropped, and the set removes doubles.
  const next = new Set(known.filter(each => Number.isInteger(each) && each >= 0));
  if (isTotal) next.add(index);
  else next.delete(index);
  totals.children = [];
  // The list is written anew in rising order: 0, 10 and an added 2 become 0, 2, 10. Sorting
  // without the comparison would put 10 before 2, as text.
  for (const val of [...next].sort((one, other) => one - other))
    insertInOrder(totals, create(sameNamespace(totals, 'idx'), { val }));
}
