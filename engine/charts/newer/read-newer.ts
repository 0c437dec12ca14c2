// Newer chart parts (`cx:chartSpace`) as the record that all charts have: waterfalls, funnels, histograms, Pareto charts,
// boxes with whiskers, treemaps, sunbursts and maps.

import type { Binning } from '#charts/model/binning.ts';
import type { Chart, ChartGroup, ChartKind, ChartLegend } from '#charts/model/chart.ts';
import { newerFormOfLayouts } from '#charts/model/newer-kinds.ts';
import type { ChartSeries, DataLabels } from '#charts/model/series.ts';
import { choiceOf, type ReadContext, readLook, stated } from '#charts/read/looks.ts';
import { readFormat } from '#charts/read/read-axis.ts';
import { isGapped, type ShownPoints, saidOfShown } from '#charts/read/shown-points.ts';
import { readFont, unnamedSeries } from '#charts/read/texts.ts';
import { chartNumbers } from '#charts/scales/number-text.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { binsOf, sumsOf } from './bins.ts';
import { readMap } from './map/read-map.ts';
import { spreadOf } from './quartiles.ts';
import { type NewerData, readNewerData } from './read-data.ts';
import { type NewerAxes, readNewerAxes } from './read-newer-axes.ts';
import { readNewerTitle } from './read-newer-title.ts';
import { type ElementStyle, elementStyles, readPalette, type StyleOf, seriesStyle } from './style-part.ts';

/**
 * Each step may be missing: child takes undefined and hands it on, so a root of another kind ends
 * as undefined here, which is what isNewer tests.
 */
const regionOf = (root: XmlNode) => child(child(child(root, 'chart'), 'plotArea'), 'plotAreaRegion');

export const isNewer = (root: XmlNode): boolean => regionOf(root) !== undefined;

/**
 * Also the list of what can be drawn: readNewerChart gives nothing for a layout that isn't here.
 * Histograms and the bars of Pareto charts both come as clusteredColumn; `counted` tells them
 * apart by their layoutPr.
 */
const kinds: Readonly<Record<string, ChartKind>> = {
  waterfall: 'waterfall',
  funnel: 'funnel',
  clusteredColumn: 'bar',
  paretoLine: 'line',
  boxWhisker: 'boxWhisker',
  treemap: 'treemap',
  sunburst: 'sunburst',
  regionMap: 'regionMap',
};

/** The roots of the parts beside a chart that say how its elements look. */
export interface NewerStyles {
  readonly style?: XmlNode | undefined;
  readonly palette?: XmlNode | undefined;
}

/** Nothing for a part whose kind isn't drawn. */
export function readNewerChart(
  root: XmlNode,
  { style, palette }: NewerStyles,
  context: ReadContext,
): Chart | undefined {
  const chart = child(root, 'chart');
  const plot = child(chart, 'plotArea');
  // Hidden series are in here too, so that the places, and the names made from them, stay the same
  // when a series is hidden.
  const all = placedSeries(root);
  const nodes = all.filter(({ node }) => !booleanAttr(node, 'hidden')).map(({ node }) => node);
  const layouts = nodes.map(node => attr(node, 'layoutId'));
  // One series of an unknown layout is enough to give up the whole chart. Later code relies on
  // this: groupOf looks up the kind without a check, and readGroups takes it that there is a first
  // node.
  if (!plot || layouts.length === 0 || layouts.some(layout => !kinds[layout])) return undefined;
  const styleOf = elementStyles(style, context);
  const area = styleOf('chartArea');
  // The first visible series decides for the whole chart whether it lies on its side.
  const axes = readNewerAxes(plot, layouts[0] === 'funnel', styleOf, context);
  const groups = readGroups(root, nodes, axes, styleOf, context);
  const filtered = all
    .filter(({ node }) => !nodes.includes(node))
    .map(({ node, position }) => ({ position, name: nameOf(node, position) }));
  return {
    ...stated({ newerForm: newerFormOfLayouts(layouts) }),
    style: { ...seriesStyle(style, context), ...stated({ palette: readPalette(palette, context) }) },
    area: readLook(root, context, { ...context.area, ...area.look }),
    hasRoundCorners: false,
    plot: readLook(child(regionOf(root), 'plotSurface'), context, styleOf('plotArea').look),
    view: { tilt: 15, turn: 20, perspective: 30, isOblique: true, depth: 100 },
    walls: { floor: {}, side: {}, back: {} },
    groups,
    axes: [axes.across, axes.values, axes.second],
    font: readFont(child(root, 'txPr'), area.font, context),
    blanks: 'gap',
    filtered,
    ...stated({
      title: readNewerTitle(
        child(chart, 'title'),
        { text: tr('Chart Title'), font: styleOf('title').font },
        context,
      ),
      legend: readLegend(chart, styleOf('legend'), context),
    }),
  };
}

/** The line of a Pareto chart, which goes with its bars. */
const isShares = (node: XmlNode) => attr(node, 'layoutId') === 'paretoLine';

/** Each with its place among the series that a person knows; the lines of Pareto charts come behind these. */
function placedSeries(root: XmlNode): readonly { readonly node: XmlNode; readonly position: number }[] {
  const nodes = children(regionOf(root), 'series');
  // Bars, line, bars in the part get the places 0, 2, 1. The result itself stays in the order of
  // the part, because ownerIdx in readGroups counts in that order.
  const known = [...nodes.filter(node => !isShares(node)), ...nodes.filter(isShares)];
  return nodes.map(node => ({ node, position: known.indexOf(node) }));
}

/** Points are cells, or the names of boxes; steps of a histogram have nothing that could be hidden. */
function shownOf(
  root: XmlNode,
  node: XmlNode,
  { shown, levels }: NewerData,
  context: ReadContext,
): ShownPoints | undefined {
  const layout = child(node, 'layoutPr');
  // After binning or adding up by name, a point no longer stands for one cell, so numbers of cells
  // would point at the wrong bars. The shares of a Pareto line follow such bars.
  if (child(layout, 'binning') || child(layout, 'aggregation') || isShares(node)) return undefined;
  if (!shown || attr(node, 'layoutId') !== 'boxWhisker') return shown;
  const { cells } = context;
  // Reads the same series again, with the second argument of `cells` set, to get the whole list of
  // names that the shown ones are numbered by.
  const whole = readNewerData(root, node, { ...context, cells: reference => cells?.(reference, true) });
  const names = [...new Set(whole.levels[0])];
  // With the whole names A, A, B, C and the shown ones A, C, the boxes get the numbers 0 and 2.
  // Repeated names count once, as in `sampled`, which makes one box for each name.
  return { numbers: [...new Set(levels[0])].map(name => names.indexOf(name)), countsShown: false };
}

/**
 * Takes the first `v` at any depth below `tx`. A name of nothing but spaces counts as none.
 */
const nameOf = (node: XmlNode, position: number): string =>
  textContent(descendants(child(node, 'tx'), 'v')[0]).trim() ||
  (isShares(node) ? tr('Pareto Line') : unnamedSeries(position));

/** A corner is a side and an alignment here. */
function sideOf(legend: XmlNode): ChartLegend['position'] {
  const side = attrIfAny(legend, 'pos');
  if (side === 'l' || side === 't' || side === 'b') return side;
  // Reached for the right side and for a missing or unknown one: with the alignment `min` the
  // legend goes to the top right corner, else to the right. For the three sides above, the
  // alignment has no effect.
  return attrIfAny(legend, 'align') === 'min' ? 'tr' : 'r';
}

function readLegend(
  chart: XmlNode | undefined,
  { font, look }: ElementStyle,
  context: ReadContext,
): ChartLegend | undefined {
  const node = child(chart, 'legend');
  if (!node) return undefined;
  return {
    position: sideOf(node),
    overlay: booleanAttr(node, 'overlay') ?? false,
    font: readFont(child(node, 'txPr'), font, context),
    look: readLook(node, context, look),
    hidden: [],
    entryFonts: {},
  };
}

/** One group for each kind; boxes of several series stand beside each other. */
function readGroups(
  root: XmlNode,
  nodes: readonly XmlNode[],
  axes: NewerAxes,
  styleOf: StyleOf,
  context: ReadContext,
): ChartGroup[] {
  // Nodes are matched by identity, so `nodes` must come from this same root. The list holds hidden
  // series as well, which ownerIdx below needs.
  const placed = placedSeries(root);
  const series = nodes.map(node => {
    const { position } = placed.find(each => each.node === node)!;
    return readSeries(root, node, position, styleOf, context);
  });
  const first = attr(nodes[0], 'layoutId');
  // All series go into one group, and groupOf reads the settings of the boxes, such as the
  // quartile method, from the first node alone.
  if (first === 'boxWhisker') return [groupOf(nodes[0]!, series.map(sampled), axes, styleOf)];
  return nodes.flatMap((node, index): ChartGroup[] => {
    if (!isShares(node))
      return [
        {
          ...groupOf(node, [counted(node, series[index]!)], axes, styleOf),
          ...(attr(node, 'layoutId') === 'regionMap' && { map: readMap(root, node, context) }),
        },
      ];
    // ownerIdx counts all series of the part, `nodes` just the visible ones. With a hidden series,
    // bars and a line, an ownerIdx of 1 finds the bars, which are at 0 among the visible. An index
    // beyond the list falls back to the line itself.
    const owner = nodes.indexOf(placed[numberAttr(node, 'ownerIdx', 0)]?.node ?? node);
    // -1 means that the bars are hidden, the line's own index that no owner was found. A line
    // without bars has nothing to add up, so it is left out.
    if (owner < 0 || owner === index) return [];
    // `series` holds the values as read, so the owner is counted again here; otherwise the shares
    // would follow single cells and not the bars that are drawn.
    const shares = sharesOf(counted(nodes[owner]!, series[owner]!), series[index]!);
    return [{ ...groupOf(node, [shares], axes, styleOf), axisIds: [axes.across.id, axes.second.id] }];
  });
}

/** Histograms count numbers in steps, Pareto charts add them up by name. */
function counted(node: XmlNode, series: ChartSeries): ChartSeries {
  // The order of the cases matters: adding up by name goes before binning when a series states
  // both. A series with none of these settings comes back as it is.
  const layout = child(node, 'layoutPr');
  const binning = child(layout, 'binning');
  if (child(layout, 'aggregation')) {
    const sums = sumsOf(series.categories, series.values);
    return { ...series, categories: sums.map(({ name }) => name), values: sums.map(({ sum }) => sum) };
  }
  if (attr(node, 'layoutId') === 'waterfall') return summedUp(node, series);
  if (!binning) return series;
  const format = chartNumbers({});
  // Empty cells belong to no step and must not be counted as zeros.
  const numbers = series.values.filter(value => value !== undefined);
  const bins = binsOf(numbers, rulesOf(binning), value => format(value, series.valueFormat));
  // The values are now counts, so the format of the numbers must not stay on them; the texts of
  // the steps have used it already.
  const { valueFormat: _, ...plain } = series;
  return { ...plain, categories: bins.map(({ text }) => text), values: bins.map(({ count }) => count) };
}

function rulesOf(binning: XmlNode): Binning {
  // The size may stand in a `val` attribute or as the text of the element. Zero and text that is
  // no number both become undefined below, so neither reaches binsOf as a width or a count.
  const size = (name: string) =>
    numberAttr(child(binning, name), 'val') ?? Number(textContent(child(binning, name)));
  // Steps are closed on the left just for 'l'; a missing or other value means closed on the right.
  return {
    isLeftClosed: attrIfAny(binning, 'intervalClosed') === 'l',
    ...stated({
      width: size('binSize') || undefined,
      count: size('binCount') || undefined,
      underflow: numberAttr(binning, 'underflow'),
      overflow: numberAttr(binning, 'overflow'),
    }),
  };
}

/** A total whose cell is empty tells what the bars before it add up to. */
function summedUp(node: XmlNode, series: ChartSeries): ChartSeries {
  const totals = totalsOf(node, series);
  let sum = 0;
  const values = series.values.map((value, index) => {
    const shown = value ?? (totals.includes(index) ? sum : undefined);
    // A total sets the sum anew, other bars add to it. For 100, -30 and an empty total, the total
    // shows 70. Had its cell held 80, it would show 80 and the bars after it would go on from
    // there. An empty bar that is no total stays empty and leaves the sum alone.
    sum = totals.includes(index) ? (shown ?? sum) : sum + (value ?? 0);
    return shown;
  });
  return { ...series, values };
}

/** Their places among the bars that are drawn. */
function totalsOf(node: XmlNode, { numbers }: ChartSeries): readonly number[] {
  const stored = children(child(child(node, 'layoutPr'), 'subtotals'), 'idx');
  const totals = stored.map(each => numberAttr(each, 'val', -1));
  // The part counts all points, the drawn bars may be fewer. If the points 0, 2 and 3 are shown, a
  // total stored as 3 is at place 2, and one stored as 1 is dropped. Without `numbers` the stored
  // places hold as they are; a total without `val` becomes -1 and matches no bar.
  return numbers ? totals.map(number => numbers.indexOf(number)).filter(place => place >= 0) : totals;
}

/** The numbers of each name, in the order in which names come first. */
function sampled(series: ChartSeries): ChartSeries {
  const names = new Map<string, number[]>();
  for (const [index, value] of series.values.entries()) {
    const name = series.categories[index] ?? '';
    // The name is entered before its value is looked at, so a name with nothing but empty cells
    // keeps its place, with an empty sample and no middle.
    if (!names.has(name)) names.set(name, []);
    if (value !== undefined) names.get(name)!.push(value);
  }
  const samples = [...names.values()];
  // A, B, A with 1, empty, 3 gives the samples [1, 3] and [] and the values 2 and undefined.
  // Passing `false` does no harm to exclusive boxes: the middle of n numbers is at place (n + 1) /
  // 2 by both methods.
  const middles = samples.map(sample => spreadOf(sample, false)?.middle);
  return { ...series, categories: [...names.keys()], samples, values: middles };
}

/** Which share of the whole the bars up to each one make. */
function sharesOf(owner: ChartSeries, line: ChartSeries): ChartSeries {
  // The 1 keeps shares from being divided by zero when the bars add up to nothing.
  const total = owner.values.reduce<number>((sum, value) => sum + (value ?? 0), 0) || 1;
  let sum = 0;
  // The sum grows before it is divided, so each share includes its own bar: 50, 30, 20 give 0.5,
  // 0.8 and 1.
  const values = owner.values.map(value => (sum += value ?? 0) / total);
  return { ...line, categories: owner.categories, values, valueFormat: '0%' };
}

function groupOf(
  node: XmlNode,
  series: readonly ChartSeries[],
  axes: NewerAxes,
  styleOf: StyleOf,
): ChartGroup {
  const connector = styleOf('seriesLine').look.line;
  const kind = kinds[attr(node, 'layoutId')]!;
  const layout = child(node, 'layoutPr');
  const shown = child(layout, 'visibility');
  const binning = child(layout, 'binning');
  // What the part leaves unsaid falls to the usual setting given by the caller: connectors, mean
  // markers and outliers are on, mean lines and inner points off.
  const shows = (name: string, usual: boolean) => booleanAttr(shown, name) ?? usual;
  // Expects series that `counted` or `sampled` has been through. Totals are looked up with the
  // same totalsOf as in summedUp, so the bars marked as totals are those whose values were filled
  // in. Connectors need both the setting and a line from the style.
  return {
    kind,
    isSolid: false,
    level: kind === 'funnel',
    grouping: kind === 'line' ? 'standard' : 'clustered',
    gapWidth: axes.gapWidth ?? 50,
    overlap: 0,
    firstSliceAngle: 0,
    holeSize: 25,
    bubbleScale: 100,
    isSizeWidth: false,
    showsNegativeBubbles: false,
    varied: false,
    filledRadar: false,
    gapDepth: 0,
    shape: 'box',
    axisIds: [axes.across.id, axes.values.id],
    series,
    ...(kind === 'waterfall' && {
      totals: totalsOf(node, series[0]!),
      ...(shows('connectorLines', true) && connector && { seriesLines: connector }),
    }),
    ...(binning && { bins: rulesOf(binning) }),
    ...(kind === 'boxWhisker' && {
      boxes: {
        isExclusive: attrIfAny(child(layout, 'statistics'), 'quartileMethod') !== 'inclusive',
        meanLine: shows('meanLine', false),
        meanMarker: shows('meanMarker', true),
        outliers: shows('outliers', true),
        innerPoints: shows('nonoutliers', false),
      },
    }),
    ...(kind === 'treemap' && {
      branchNames: choiceOf(layout, 'parentLabelLayout', ['none', 'overlapping', 'banner'], 'none'),
    }),
  };
}

function readSeries(
  root: XmlNode,
  node: XmlNode,
  position: number,
  styleOf: StyleOf,
  context: ReadContext,
): ChartSeries {
  // Values stay as the part or the cells have them; counting, adding up and sampling come later,
  // in readGroups, because a Pareto line needs the results of another series.
  const data = readNewerData(root, node, context);
  const shown = shownOf(root, node, data, context);
  const [categories = [], ...outer] = data.levels;
  // Names in slices and tiles are white.
  const isFilled = ['treemap', 'sunburst'].includes(attr(node, 'layoutId'));
  const { font } = styleOf('dataLabel');
  const letters = isFilled ? { ...font, color: '#FFFFFF' } : font;
  const labels = readLabels(child(node, 'dataLabels'), letters, context);
  const points = children(node, 'dataPt').map(point => [
    numberAttr(point, 'idx', 0),
    { look: readLook(point, context) },
  ]);
  // `numbers` is stated just when there are gaps between the shown points, and totalsOf takes its
  // absence to mean that stored places fit the bars. Points and their labels are keyed by `idx`
  // and go through saidOfShown for the same reason.
  return {
    position,
    name: nameOf(node, position),
    categories,
    values: data.values,
    look: readLook(node, context),
    points: saidOfShown(Object.fromEntries(points), shown),
    smooth: false,
    pointLabels: saidOfShown(readPointLabels(child(node, 'dataLabels'), letters, context), shown),
    trendlines: [],
    errorBars: [],
    ...stated({
      numbers: shown && isGapped(shown.numbers) ? shown.numbers : undefined,
      outerCategories: outer.length > 0 ? outer : undefined,
      valueFormat: data.format,
      labels,
    }),
  };
}

/** `null` for a point whose label was taken away. */
function readPointLabels(node: XmlNode | undefined, font: SceneFont, context: ReadContext) {
  const of = (name: string) =>
    children(node, name).map(each => ({ each, index: numberAttr(each, 'idx', 0) }));
  // Fonts build on each other: the font of the style, then that of all labels of the series, then
  // that of the single label.
  const own = readFont(child(node, 'txPr'), font, context);
  // Of two entries with the same index the later one wins, so a label that is listed both as
  // changed and as hidden is hidden.
  return Object.fromEntries([
    ...of('dataLabel').map(({ each, index }) => [index, readLabels(each, own, context) ?? null] as const),
    ...of('dataLabelHidden').map(({ index }) => [index, null] as const),
  ]);
}

function readLabels(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
): DataLabels | undefined {
  // No node means no labels at all, while a node without `visibility` means labels that show the
  // value alone.
  if (!node) return undefined;
  const shown = child(node, 'visibility');
  const format = readFormat(node);
  // `isLightInside` holds as long as the text properties of the labels name no solid fill. The
  // format General is passed on as undefined, so it doesn't count as a format of the labels' own.
  return {
    value: booleanAttr(shown, 'value') ?? true,
    category: booleanAttr(shown, 'categoryName') ?? false,
    series: booleanAttr(shown, 'seriesName') ?? false,
    percent: false,
    size: false,
    cell: false,
    key: false,
    separator: textContent(child(node, 'separator')) || ', ',
    font: readFont(child(node, 'txPr'), font, context),
    look: readLook(node, context),
    isLightInside: descendants(child(node, 'txPr'), 'solidFill').length === 0,
    ...stated({ position: attrIfAny(node, 'pos'), format: format === 'General' ? undefined : format }),
  };
}
