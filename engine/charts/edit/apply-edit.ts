// Carries out an edit of a chart in its part's tree. All that it doesn't touch stays as it is written.
import { areasOf, areaText } from '#charts/data/area.ts';
import { refreshCaches } from '#charts/data/caches.ts';
import type { RangeUse } from '#charts/data/data-range.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { sourcesOfAreas, switchedSources } from '#charts/data/parted-range.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { groupsOf, plotOf, readSources, writeSources } from '#charts/data/series-sources.ts';
import { formOf, isOfForm } from '#charts/design/change-form.ts';
import { fitDateAxes, writeAxisType } from '#charts/design/date-axes.ts';
import { followNumbers } from '#charts/design/follow-numbers.ts';
import { isNewerForm, newerFormOf, rangeUseOf } from '#charts/design/forms.ts';
import { chartPrefixes } from '#charts/design/new-chart.ts';
import { newerPrefixes } from '#charts/design/newer-chart.ts';
import { isRound, recolor } from '#charts/design/recolor.ts';
import { isStockCount, StockSeriesError } from '#charts/design/stock.ts';
import { takeForm } from '#charts/design/take-form.ts';
import { filterSeries, showFiltered, withFiltered } from '#charts/edit/series/filtered-series.ts';
import { changeGroupLines, changeUpDownBars, type GroupLines } from '#charts/edit/series/group-lines.ts';
import { changeLabels, changePointLabel } from '#charts/edit/series/labels.ts';
import { showMissingAsBlank } from '#charts/edit/series/missing-cells.ts';
import { movePoints } from '#charts/edit/series/own-points.ts';
import { dropPiledTexts, writePiledTexts } from '#charts/edit/series/piled-texts.ts';
import { changePoint, changeSeries, seriesAt, writeGroup } from '#charts/edit/series/series.ts';
import { changeStackTotals } from '#charts/edit/series/stack-totals.ts';
import { takePoints } from '#charts/edit/series/switched-points.ts';
import { changeErrorBars, changeTrendLabel, changeTrendline } from '#charts/edit/series/trends.ts';
import {
  fullReference,
  invalid,
  typedAmounts,
  typedSeries,
  typedTitle,
} from '#charts/edit/series/typed-series.ts';
import { ChartEditError, cannotChange, notThere } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { axisAt, changeAxis, changeGridlines, changeUnitLabel, isUpright } from './axes.ts';
import type { ChartEdit } from './chart-edit.ts';
import type { EditHost } from './edit-host.ts';
import type { AnyChange } from './element-change.ts';
import { type ElementWriter, elementWriter } from './element-writers.ts';
import { showFieldButtons } from './field-buttons.ts';
import { applyLayout } from './galleries/quick-layouts.ts';
import { changeDataTable, changeLegend, changeLegendEntry, tellApart } from './legend.ts';
import { writeAllFonts, writeLook, writePlace } from './looks.ts';
import { applyNewerEdit } from './newer/apply-newer-edit.ts';
import { dropOwnLooks } from './own-looks.ts';
import { changeTitle } from './titles.ts';
import { changeView } from './view.ts';

/** Throws a `ChartEditError` for what can't be done; the tree may then hold a part of it, and is to be dropped. */
export function applyChartEdit(root: LosslessNode, edit: ChartEdit, host: EditHost): void {
  const chart = first(root, 'chart');
  // Both the chart and its plot must exist before anything is changed. Helpers further down, such
  // as `chartIn`, rely on this check and use `!` instead of testing again.
  if (!chart || !plotOf(root)) throw cannotChange();
  // The piled texts are taken out first and written anew by `writePiledTexts` as nearly the last
  // step, so the steps between work on a tree without them. Newer charts go through neither call.
  if (!isNewerRoot(root)) dropPiledTexts(root);
  // An empty `range` string counts as no change of data, but an empty `series` array is truthy and
  // does count.
  const hasOtherData = Boolean(edit.range || edit.series || edit.switched);
  if (hasOtherData && first(root, 'pivotSource'))
    throw new ChartEditError(tr('A PivotChart shows its PivotTable. Move the fields there instead.'));
  if (edit.switched && !isNewerRoot(root)) showFiltered(root);
  // Read before any source is written, since `from` in the edit and the matching in `withKnown`
  // both refer to positions in this old list. It stays empty when the data aren't touched, and
  // `tellApart` gets it in that case too.
  const before = hasOtherData ? readSources(root) : [];
  // Called in two halves: this one sees the chart with its old numbers, and the function it
  // returns runs only after the caches hold the new ones.
  const follow = hasOtherData ? followNumbers(root) : undefined;
  const { range } = edit;
  if (range && isNewerRoot(root)) showRange(root, range, host);
  else if (range) withFiltered(root, () => showRange(root, range, host));
  if (edit.series) {
    // Points move while the old series are still in place, because `from` is a position among
    // those. After `writeSources` the same number could mean another series.
    for (const { from, points } of edit.series)
      if (from !== undefined && points) movePoints(root, from, new Map(points));
    writeSources(root, withKnown(typedSeries(edit.series, before, host), before));
  }
  if (edit.switched) switchData(root);
  // Runs once for range, series and switch together, after the last of them has written its
  // sources and before `follow` needs the new numbers.
  if (hasOtherData) refreshCaches(root, host.cells);
  follow?.();
  // A newer chart ends here: `applyNewerEdit` gets the whole edit, and nothing below runs for it.
  // A step meant for both kinds of chart has to stand above this line.
  if (isNewerRoot(root)) {
    applyNewerEdit(root, edit, host);
    declarePrefixes(root, newerPrefixes, {});
    return;
  }
  if (isNewerForm(edit.form)) throw cannotChange();
  // Whether the chart sets a letter size is looked up once, before layout and elements are
  // written, so all writers get the same answer even if one of them adds a size to the chart.
  const writing = { ...host, inheritsLetters: hasLetters(root) };
  tellApart(root, before, writing);
  // A chart that is of that kind already keeps the looks that a person gave it.
  if (edit.form && !isOfForm(root, edit.form)) {
    // Has to be asked before `takeForm`, which changes the groups. Compared with the state
    // afterwards, it tells a chart that has just become round from one that already was.
    const hadSlices = groupsOf(root).some(isRound);
    const { form } = edit;
    withFiltered(root, () => takeForm(root, form));
    // Slices have no axis that names them.
    const isUnnamed = !hadSlices && groupsOf(root).some(isRound) && !first(chart, 'legend');
    // Only a chart that turned round in this edit and has no legend gets one, at the bottom. A
    // round chart whose legend was removed earlier doesn't get it back by a change to another
    // round form.
    if (isUnnamed) changeLegend(chart, { position: 'b' }, writing);
  }
  // Comes after both the new form and the new data, as either can be a reason to fit the axes
  // again.
  if (edit.form || hasOtherData) fitDateAxes(root);
  // A layout is a list of element changes that go through the same writers as the edit's own. It
  // comes before reset, colors and `elements`, so what the edit says about a single element is
  // written last and wins over the layout.
  if (edit.layout !== undefined)
    for (const [name, change] of applyLayout(root, edit.layout)) changeElement(root, name, change, writing);
  if (edit.reset) dropOwnLooks(root, edit.reset);
  if (edit.colors) recolor(root, edit.colors);
  writeValue(chart, 'dispBlanksAs', edit.blanks);
  // The stored value says the opposite of the edit: `showsHidden: true` writes `plotVisOnly` as
  // false. The test against undefined matters, since negating a missing value would write true.
  if (edit.showsHidden !== undefined) writeValue(chart, 'plotVisOnly', !edit.showsHidden);
  if (edit.naIsBlank !== undefined) showMissingAsBlank(chart, edit.naIsBlank);
  if (edit.filter) filterSeries(root, edit.filter.series, edit.filter.shows);
  const changes = Object.entries(edit.elements ?? {});
  for (const [name, change] of changes) {
    // The last part of the name decides how typed text is read. `title`, `axis:0/title`,
    // `axis:0/unit` and `series:1/point:2/label` go to `typedTitle`, while `series:1/labels` and
    // `series:1/errorBars:y` go to `typedAmounts`. A null change passes by both and reaches the
    // writer as null.
    const typed = /(?:^|\/)(?:title|label|unit)$/.test(name) ? typedTitle : typedAmounts;
    changeElement(root, name, change && typed(change, host), writing);
  }
  const namesCells = ({ plus, minus, cellTexts, text }: AnyChange) =>
    plus || minus || cellTexts || text?.startsWith('=');
  // Elements may name cells of their own, in error bar amounts, label texts or a text that starts
  // with `=`. These are written after the first refresh, so their caches need another one.
  if (changes.some(([, change]) => change && namesCells(change))) refreshCaches(root, host.cells);
  // Checked on the finished tree, because form, series and range can each alter how many series a
  // stock group holds.
  assertStocks(root);
  writePiledTexts(root);
  declarePrefixes(root, chartPrefixes, {});
}

/**
 * Without a `txPr` an empty node is walked, which yields false. Text properties that set no `sz`
 * yield false as well.
 */
const hasLetters = (root: LosslessNode): boolean =>
  walk(first(root, 'txPr') ?? create('none'), 'defRPr').some(each => attribute(each, 'sz') !== undefined);

const rangeUse = (root: LosslessNode): RangeUse => {
  const form = isNewerRoot(root) ? newerFormOf(root) : formOf(root);
  return form ? rangeUseOf(form) : {};
};

function showRange(root: LosslessNode, text: string, host: EditHost): void {
  const { cells } = host;
  // Two refusals follow: one for text that can't be read as areas at all, and one for areas that
  // can be read but for which the host gives no cells.
  const areas = areasOf(fullReference(text, host));
  if (!areas) throw new ChartEditError(tr('Name the cells as a range, such as A1:D5 or A1:A5,C1:D5.'));
  if (areas.some(area => !cells(areaText(area)))) throw invalid(host);
  keepLooks(root, sourcesOfAreas(areas, cells, rangeUse(root)));
}

/**
 * Where some series came to the others or left them, those that are still there stay what they were. Otherwise all do in
 * their order, and further ones are new.
 */
function keepLooks(root: LosslessNode, sources: readonly SeriesSource[]): void {
  const before = readSources(root);
  const same = withKnown(sources, before);
  // Counts the new sources that were matched to an old series.
  const stayed = same.filter(({ from }) => from !== undefined).length;
  // True when each series on the shorter side has found its partner. With 3 old series and 4
  // sources of which 3 match, 3 equals min(4, 3), so one came. With 3 and 3 of which 2 match, 2
  // isn't 3, and the order decides instead.
  const cameOrLeft = stayed > 0 && stayed === Math.min(sources.length, before.length);
  // With 2 old series and 3 sources, the first two get `from` 0 and 1, and the third is left
  // without one by this step.
  const inOrder = () => sources.map((source, at) => (at < before.length ? { ...source, from: at } : source));
  writeSources(root, cameOrLeft ? same : inOrder());
}

/** Series of the same cells are the same ones, though nobody says from where they come. */
function withKnown(
  sources: readonly SeriesSource[],
  before: readonly SeriesSource[],
): readonly SeriesSource[] {
  // Positions that sources already claim are reserved first, so a source without `from` can't take
  // one that a later source names.
  const taken = new Set(sources.map(({ from }) => from));
  return sources.map(source => {
    if (source.from !== undefined) return source;
    // A name counts only if it is a reference. Two series that both carry the plain text "Sales"
    // aren't held to be the same for that.
    const isSame = ({ name, values }: SeriesSource) =>
      values === source.values || (name?.startsWith('=') && name === source.name);
    const from = before.findIndex((each, at) => isSame(each) && !taken.has(at));
    // Each old series is given away once: of two sources with equal values, the first gets
    // position 0 and the second position 1, if both old ones have those values. Adding -1 for no
    // match does no harm, as no position is negative.
    taken.add(from);
    return from < 0 ? source : { ...source, from };
  });
}

/** Series become categories, and the other way round. */
function switchData(root: LosslessNode): void {
  const sources = switchedSources(readSources(root), rangeUse(root));
  if (!sources) {
    throw new ChartEditError(
      tr('Rows and columns can’t be exchanged: the chart’s data don’t lie in one rectangle of cells.'),
    );
  }
  // The points are taken before the sources are rewritten and put back after `keepLooks`, when the
  // switched series exist.
  const putPoints = isNewerRoot(root) ? undefined : takePoints(root);
  keepLooks(root, sources);
  putPoints?.();
}

function assertStocks(root: LosslessNode): void {
  const isWrong = (group: LosslessNode) =>
    localName(group) === 'stockChart' && !isStockCount(elements(group, 'ser').length);
  // Only stock groups are tested, each by its own number of series, so other groups in the same
  // chart may hold any number.
  if (groupsOf(root).some(isWrong)) throw new StockSeriesError();
}

const chartIn = (root: LosslessNode) => first(root, 'chart')!;

const gridlines =
  (name: 'majorGridlines' | 'minorGridlines'): ElementWriter =>
  (root, [axis], change, host) =>
    changeGridlines(axisAt(plotOf(root)!, axis!), name, change, host);

const groupAt = (root: LosslessNode, index: number): LosslessNode => {
  const group = groupsOf(root)[index];
  // An index past the last group is refused, so the writers for lines and bars get a group that
  // exists.
  if (!group) throw notThere();
  return group;
};

const lines =
  (name: GroupLines): ElementWriter =>
  (root, [index], change, host) =>
    changeGroupLines(groupAt(root, index!), name, change, host);

const bars =
  (name: 'upBars' | 'downBars'): ElementWriter =>
  (root, [index], change, host) =>
    changeUpDownBars(groupAt(root, index!), name, change, host);

/**
 * Null doesn't remove the element here. It is created if need be and given a fill of type `none`,
 * so the wall or floor is there but unfilled.
 */
const wall =
  (name: string): ElementWriter =>
  (root, _, change, host) =>
    writeLook(ensureChild(chartIn(root), name), change ?? { fill: { type: 'none' } }, host);

const errorBars =
  (direction: 'x' | 'y'): ElementWriter =>
  (root, [position], change, host) => {
    const { group, series } = seriesAt(root, position!);
    changeErrorBars(group, series, direction, change, host);
  };

/**
 * Each `#` in a key is a number in the name, handed to the writer in the same order:
 * `series:2/point:5` arrives as position 2 and index 5. A change of null asks for removal where
 * the element allows it.
 */
const changeElement = elementWriter({
  chart(root, _, change, host) {
    if (change === null) throw cannotChange();
    writeLook(root, change, host);
    writeAllFonts(root, change.font);
  },
  plot(root, _, change, host) {
    if (change === null) throw cannotChange();
    writeLook(plotOf(root)!, change, host);
    writePlace(plotOf(root)!, change.place, 'plot');
    // The view is written to the chart element, unlike the look and the place, which belong to the
    // plot.
    changeView(chartIn(root), change);
  },
  title(root, _, change, host) {
    changeTitle(chartIn(root), change, host);
    // Removing the title has to be recorded too, because a chart without a title element may
    // otherwise be shown with an automatic one. Any other change sets the value back to false.
    writeValue(chartIn(root), 'autoTitleDeleted', change === null);
  },
  legend: (root, _, change, host) => changeLegend(chartIn(root), change, host),
  'legend/entry:#': (root, [index], change) => changeLegendEntry(chartIn(root), index!, change),
  // Anything but null shows the buttons; what the change contains isn't looked at.
  fieldButtons: (root, _, change) => showFieldButtons(root, change !== null),
  stackTotals: (root, _, change) => changeStackTotals(root, change),
  dataTable: (root, _, change, host) => changeDataTable(plotOf(root)!, change, host),
  'axis:#': (root, [index], change, host) => {
    const plot = plotOf(root)!;
    const axis = axisAt(plot, index!);
    changeAxis(plot, axis, change, host);
    // Done last and with the root, as the type concerns more than this axis element. The other
    // changes are already on the axis by then.
    if (change?.axisType) writeAxisType(root, axis, change.axisType);
  },
  'axis:#/title': (root, [index], change, host) => {
    const axis = axisAt(plotOf(root)!, index!);
    // A title on an upright axis is written differently from one on a level axis, so the direction
    // is passed along.
    changeTitle(axis, change, host, isUpright(axis));
  },
  'axis:#/gridlines': gridlines('majorGridlines'),
  'axis:#/minorGridlines': gridlines('minorGridlines'),
  'axis:#/unit': (root, [index], change, host) =>
    changeUnitLabel(axisAt(plotOf(root)!, index!), change, host),
  'series:#': (root, [position], change, host) => changeSeries(root, position!, change, host),
  'series:#/labels': (root, [position], change, host) => {
    const { group, series } = seriesAt(root, position!);
    changeLabels(group, series, change, host);
  },
  'series:#/point:#': (root, [position, index], change, host) =>
    changePoint(root, position!, index!, change, host),
  'series:#/point:#/label': (root, [position, index], change, host) => {
    const { group, series } = seriesAt(root, position!);
    changePointLabel(group, series, index!, change, host);
  },
  'series:#/trendline:#': (root, [position, index], change, host) => {
    const { group, series } = seriesAt(root, position!);
    changeTrendline(group, series, index!, change, host);
  },
  'series:#/trendline:#/label': (root, [position, index], change, host) =>
    changeTrendLabel(seriesAt(root, position!).series, index!, change, host),
  'series:#/errorBars:x': errorBars('x'),
  'series:#/errorBars:y': errorBars('y'),
  'group:#': (root, [index], change) => {
    // A missing group or a null change is passed over silently here, whereas the entries below go
    // through `groupAt`, which throws for a missing group.
    const group = groupsOf(root)[index!];
    if (group && change) writeGroup(group, change);
  },
  'group:#/dropLines': lines('dropLines'),
  'group:#/highLowLines': lines('highLowLines'),
  'group:#/seriesLines': lines('seriesLines'),
  'group:#/upBars': bars('upBars'),
  'group:#/downBars': bars('downBars'),
  floor: wall('floor'),
  sideWall: wall('sideWall'),
  backWall: wall('backWall'),
});
