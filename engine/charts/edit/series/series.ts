// Series and single points: their looks, markers and form.
import { NoSeriesError } from '#charts/data/series-source.ts';
import { dropEmptyGroups, groupsOf, seriesOf } from '#charts/data/series-sources.ts';
import { changeForm, marksPoints } from '#charts/design/change-form.ts';
import { type ClassicFormName, classicForms } from '#charts/design/kinds.ts';
import { moveToAxes } from '#charts/design/second-axis.ts';
import type { SeriesChange } from '#charts/edit/element-change.ts';
import { type LookWriting, writeLook } from '#charts/edit/looks.ts';
import { assertPoints, ChartEditError, notThere } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { ensureChild, insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { withFiltered } from './filtered-series.ts';
import { writeNegativeLook } from './negative-look.ts';

/** By the number that it has in the part; some programs leave it out. */
export function seriesAt(root: LosslessNode, position: number) {
  const all = seriesOf(root);
  // The number and the place can differ: among series numbered 0, 2 and 5, position 2 is found at
  // place 1. Callers get the place as `at`.
  const at = all.findIndex(({ series }, place) => Number(valueIn(series, 'idx') ?? place) === position);
  if (at < 0) throw notThere();
  return { ...all[at]!, at };
}

/**
 * Null removes the series. Otherwise the looks come first, then the values of the series and of
 * its group, and last the changes of form and axes, which work on the whole chart.
 */
export function changeSeries(
  root: LosslessNode,
  position: number,
  change: SeriesChange | null,
  writing: LookWriting,
): void {
  const { group, series, at } = seriesAt(root, position);
  if (change === null) {
    // A chart keeps at least one series, so the last one can't be removed.
    if (seriesOf(root).length === 1) throw new NoSeriesError();
    group.children.splice(group.children.indexOf(series), 1);
    // The group may have lost its only series.
    dropEmptyGroups(root);
    return;
  }
  // Stands before the first write, so that a value which the kind doesn't have is refused while
  // the series is still untouched.
  assertFitting(group, change);
  const { fill, ...line } = change;
  // In these groups the fill belongs to the markers and everything else to the line. A filled
  // radar has an area, so there the whole change goes to the series.
  if (marked.test(localName(group)) && fill !== undefined && !isFilledRadar(group)) {
    // Lines have nothing to fill but their markers, if they have any.
    if (valueIn(first(series, 'marker'), 'symbol') !== 'none')
      writeLook(ensureChild(series, 'marker'), { fill }, writing);
    writeLook(series, line, writing);
  } else writeLook(series, change, writing);
  writeMarker(series, usualSymbol(group, series), change, writing);
  writeNegativeLook(series, change);
  writePictureForm(series, change);
  writeValue(series, 'smooth', change.smooth);
  writeValue(series, 'explosion', change.explosion);
  writeValue(series, 'shape', change.barShape);
  writeGroup(group, change);
  writeVaried(group, change.varied, writing);
  // The group was looked up at the start, so its values are written before the form changes.
  // `combine` takes the place among all series, `moveToAxes` the number in the part.
  if (change.form) combine(root, change.form, at);
  if (change.secondAxis !== undefined) moveToAxes(root, position, change.secondAxis);
}

const isCombined = (element: string | undefined) => /^(?:bar|line|area)Chart$/.test(element ?? '');

/** The series alone becomes this kind. */
function combine(root: LosslessNode, form: ClassicFormName, at: number): void {
  const isAlone = seriesOf(root).length === 1;
  const { element, isLevel, others } = classicForms[form];
  const fits = isCombined(element) && !isLevel && !others;
  const isLying = (group: LosslessNode) => valueIn(group, 'barDir') === 'bar';
  // A lone series may take any form, as nothing has to fit beside it. With others, both the new
  // form and every group already there must be flat bars, lines or areas, and no bars may lie on
  // their side.
  if (!isAlone && !(fits && groupsOf(root).every(group => isCombined(localName(group)) && !isLying(group))))
    throw new ChartEditError(tr('This chart doesn’t support custom combinations.'));
  // With one series the form of the whole chart changes, along with what `withFiltered` looks
  // after; else just the series at that place.
  if (isAlone) withFiltered(root, () => changeForm(root, form));
  else changeForm(root, form, [at]);
}

const withMarkers = /^(?:line|line3D|stock|scatter|radar)Chart$/;

/** Which groups have series with such a value. */
const holders: readonly (readonly [key: keyof SeriesChange, group: RegExp])[] = [
  ['marker', withMarkers],
  ['markerSize', withMarkers],
  ['invertsNegative', /^(?:bar|bar3D|bubble)Chart$/],
  ['negativeColor', /^(?:bar|bar3D|bubble)Chart$/],
  ['pictureForm', /^(?:bar|bar3D)Chart$/],
  ['pictureUnit', /^(?:bar|bar3D)Chart$/],
  ['smooth', /^(?:line|line3D|stock|scatter)Chart$/],
  ['explosion', /^(?:pie|pie3D|ofPie|doughnut)Chart$/],
  ['gapWidth', /^(?:bar|bar3D|ofPie)Chart$/],
  ['overlap', /^barChart$/],
  ['firstSliceAngle', /^(?:pie|doughnut)Chart$/],
  ['holeSize', /^doughnutChart$/],
  ['markerOutline', withMarkers],
  ['barShape', /^bar3DChart$/],
  ['varied', /^(?:bar|bar3D|bubble|pie|pie3D|ofPie|doughnut)Chart$/],
  ['gapDepth', /^(?:bar|line|area)3DChart$/],
  ['bubbleScale', /^bubbleChart$/],
  ['isSizeWidth', /^bubbleChart$/],
  ['showsNegativeBubbles', /^bubbleChart$/],
  ['split', /^ofPieChart$/],
  ['splitAt', /^ofPieChart$/],
  ['secondPoints', /^ofPieChart$/],
  ['secondSize', /^ofPieChart$/],
];

/** No program opens a chart whose series say what their kind doesn't have. */
function assertFitting(group: LosslessNode, change: SeriesChange): void {
  const name = localName(group);
  // Null and undefined both pass, so only a real value is refused: `smooth: true` on bars throws,
  // `smooth: null` doesn't.
  if (holders.some(([key, fits]) => change[key] != null && !fits.test(name)))
    throw new ChartEditError(tr('Series of this kind of chart don’t have that.'));
}

/** What all series of a group share. */
export function writeGroup(group: LosslessNode, change: SeriesChange): void {
  // Checked here too, since this is also called from outside, without `changeSeries`.
  assertFitting(group, change);
  writeValue(group, 'gapWidth', change.gapWidth);
  writeValue(group, 'overlap', change.overlap);
  writeValue(group, 'firstSliceAng', change.firstSliceAngle);
  writeValue(group, 'holeSize', change.holeSize);
  writeValue(group, 'gapDepth', change.gapDepth);
  writeValue(group, 'bubbleScale', change.bubbleScale);
  writeValue(group, 'showNegBubbles', change.showsNegativeBubbles);
  // The flag has to be turned into a word first; without this condition, undefined would be
  // written as `area`.
  if (change.isSizeWidth !== undefined)
    writeValue(group, 'sizeRepresents', change.isSizeWidth ? 'w' : 'area');
  writeValue(group, 'splitType', change.split);
  // A list of chosen points has a meaning only for the split `cust`. A change that doesn't mention
  // the split leaves the list alone.
  if (change.split && change.split !== 'cust') removeChildren(group, 'custSplit');
  writeValue(group, 'splitPos', change.splitAt);
  // Comes after `split` and `splitAt`, because chosen points overrule both. An empty list counts
  // as a choice too.
  if (change.secondPoints) writeSecondPoints(group, change.secondPoints);
  writeValue(group, 'secondPieSize', change.secondSize);
}

function writeSecondPoints(group: LosslessNode, points: readonly number[]): void {
  const c = (local: string) => sameNamespace(group, local);
  writeValue(group, 'splitType', 'cust');
  writeValue(group, 'splitPos', null);
  // Each point once and in rising order: 5, 2, 5, 10 becomes 2, 5, 10. The comparison by number
  // matters, since sorting as text would put 10 first.
  const inOrder = [...new Set(points)].toSorted((one, other) => one - other);
  setChild(
    group,
    create(
      c('custSplit'),
      {},
      inOrder.map(val => create(c('secondPiePt'), { val })),
    ),
  );
}

/** Colors that were stated would hide those that the points get, or that they have in common. */
function writeVaried(group: LosslessNode, isVaried: boolean | undefined, writing: LookWriting): void {
  if (isVaried === undefined) return;
  writeValue(group, 'varyColors', isVaried);
  // Goes over the series and their single points alike. Those without `spPr` state no color, so
  // nothing is written to them.
  for (const series of elements(group, 'ser'))
    for (const each of [series, ...elements(series, 'dPt')])
      if (first(each, 'spPr')) writeLook(each, { fill: null }, writing);
}

/** Where a picture fills the bars. */
function writePictureForm(series: LosslessNode, { pictureForm, pictureUnit }: SeriesChange): void {
  if (pictureForm === undefined && pictureUnit === undefined) return;
  const options = ensureChild(series, 'pictureOptions');
  // A unit by itself means that pictures are stacked to scale; a change that only takes the unit
  // away leaves the form undefined.
  const form = pictureForm ?? (pictureUnit ? 'stackScale' : undefined);
  writeValue(options, 'pictureFormat', form);
  // The new unit, else the one already there, else 1. It is kept only for `stackScale`; any other
  // form drops it.
  const unit = pictureUnit ?? valueIn(options, 'pictureStackUnit') ?? 1;
  writeValue(options, 'pictureStackUnit', form === 'stackScale' ? unit : null);
}

const isFilledRadar = (group: LosslessNode) => valueIn(group, 'radarStyle') === 'filled';

/**
 * Narrower than `withMarkers`: stock charts and 3D lines may have marker values, but their fill is
 * written to the series itself.
 */
const marked = /^(?:line|scatter|radar)Chart$/;

/** What marks the points unless they say otherwise; nothing where each series has a symbol by its place. */
function usualSymbol(group: LosslessNode, series: LosslessNode): string | undefined {
  const stated = valueIn(first(series, 'marker'), 'symbol');
  return stated ?? (marksPoints(group) ? undefined : 'circle');
}

/** `usual` is the symbol without one of its own. */
function writeMarker(
  series: LosslessNode,
  usual: string | undefined,
  change: SeriesChange,
  writing: LookWriting,
): void {
  // Stands before the early return, because an outline can change without a new symbol or size.
  if (change.markerOutline !== undefined)
    writeLook(ensureChild(series, 'marker'), { outline: change.markerOutline }, writing);
  if (change.marker === undefined && change.markerSize === undefined) return;
  // Takes the whole element away, with its fill and outline; a size in the same change isn't
  // looked at.
  if (change.marker === null) {
    removeChildren(series, 'marker');
    return;
  }
  const marker = ensureChild(series, 'marker');
  // The new symbol wins over the one already there, and that over the usual one. A size for a
  // series whose symbol is `none` is therefore refused unless the change also chooses a marker.
  const symbol = change.marker ?? valueIn(marker, 'symbol') ?? usual;
  if (symbol === 'none' && change.markerSize != null)
    throw new ChartEditError(tr('Choose a marker before its size.'));
  writeValue(marker, 'symbol', symbol);
  writeValue(marker, 'size', change.markerSize);
  // A new symbol or size that comes together with a line color takes this color as its fill, over
  // any fill written before.
  const fill = change.outline?.color;
  if (fill) writeLook(marker, { fill: { type: 'solid', color: fill } }, writing);
}

/** Of a line chart, a point is its marker and the piece of the line that leads to it. */
export function changePoint(
  root: LosslessNode,
  position: number,
  index: number,
  change: SeriesChange | null,
  writing: LookWriting,
): void {
  const { group, series } = seriesAt(root, position);
  const found = elements(series, 'dPt').find(point => valueIn(point, 'idx') === String(index));
  // Without its `dPt` the point looks like its series again. For a point that never had one there
  // is nothing to do.
  if (change === null) {
    if (found) series.children.splice(series.children.indexOf(found), 1);
    return;
  }
  // Asked before `newPoint`, which already puts its element into the series.
  assertPoints(group);
  const point = found ?? newPoint(series, localName(group), index);
  const { fill, ...line } = change;
  if (marked.test(localName(group)) && fill !== undefined) {
    // The marker gets a symbol and a size before the fill, as a fill on a point without a visible
    // marker would show nothing.
    writeLook(ensureMarker(point, group, series), { fill }, writing);
    writeLook(point, line, writing);
  } else writeLook(point, change, writing);
  writeMarker(point, usualSymbol(group, series), change, writing);
  assertFitting(group, change);
  writeNegativeLook(point, change);
  writeValue(point, 'explosion', change.explosion);
}

/** That of a point looks like those of its series; a point of a plain line gets one. */
function ensureMarker(point: LosslessNode, group: LosslessNode, series: LosslessNode): LosslessNode {
  const marker = ensureChild(point, 'marker');
  const symbol = usualSymbol(group, series);
  // A series with the symbol `none` gives its points a circle. A symbol or size that the point
  // already has is kept.
  if (!first(marker, 'symbol')) writeValue(marker, 'symbol', symbol === 'none' ? 'circle' : symbol);
  if (!first(marker, 'size')) writeValue(marker, 'size', valueIn(first(series, 'marker'), 'size'));
  return marker;
}

/** It looks like its series until something is said of it. */
function newPoint(series: LosslessNode, group: string, index: number): LosslessNode {
  const c = (local: string) => sameNamespace(series, local);
  const point = create(c('dPt'), {}, [create(c('idx'), { val: index })]);
  // Stated for flat and 3D bars alike, as the names of both groups start with `bar`.
  if (group.startsWith('bar')) setChild(point, create(c('invertIfNegative'), { val: 0 }));
  setChild(point, create(c('bubble3D'), { val: 0 }));
  // Points stay in rising order: with 1 and 4 there, 3 goes in front of 4. Only a point behind all
  // others is left to `insertInOrder`.
  const next = elements(series, 'dPt').find(each => Number(valueIn(each, 'idx')) > index);
  if (next) series.children.splice(series.children.indexOf(next), 0, point);
  else insertInOrder(series, point);
  return point;
}
