// The bodies of a chart part: each holds series that are drawn in one way over the same axes.

import type { ChartGroup, ChartKind, ChartStyle, SecondPie, Surface } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import { barShapes, type ChartSeries } from '#charts/model/series.ts';
import { canHaveTrends } from '#charts/model/trends.ts';
import { child, children, type XmlNode } from '#core/xml/node.ts';
import type { SceneFont } from '#types/scene.ts';
import { choiceOf, flagOf, numberOf, type ReadContext, readLook, stated, textOf } from './looks.ts';
import { readSeries } from './read-series.ts';

/**
 * Turns the plot element of a chart part into chart groups. `readGroups` walks the plot's
 * children, looks each element name up in this table and passes over names that aren't in it. For
 * a known one the series are read first, through `readSeries`, and `readGroup` then joins them
 * with the settings of the element itself. Flat and solid elements share a kind here, so later
 * steps go back to `node.name` where the difference counts. A number that runs on from group to
 * group serves series that state none.
 */
const kinds: Readonly<Record<string, ChartKind>> = {
  barChart: 'bar',
  bar3DChart: 'bar',
  lineChart: 'line',
  line3DChart: 'line',
  stockChart: 'line',
  areaChart: 'area',
  area3DChart: 'area',
  surfaceChart: 'surface',
  surface3DChart: 'surface',
  pieChart: 'pie',
  pie3DChart: 'pie',
  ofPieChart: 'pie',
  doughnutChart: 'doughnut',
  scatterChart: 'scatter',
  bubbleChart: 'bubble',
  radarChart: 'radar',
};

/** What elements have that state nothing of their own. */
export interface UsualLooks {
  readonly font: SceneFont;
  /**
   * `readMarker` takes the marker size from it where a marker states none.
   */
  readonly style: ChartStyle;
  /**
   * Goes on to `readCategories` with each series.
   */
  readonly date1904: boolean;
}

/**
 * Groups come out in the order of their elements in the plot. One without series is still
 * returned, with an empty list.
 */
export function readGroups(plot: XmlNode, usual: UsualLooks, context: ReadContext): ChartGroup[] {
  // Declared outside the walk so that it runs on over all groups: after a bar group with two
  // series, a line series without `idx` gets 2. Starting anew in each group would give series of
  // different groups the same fallback name and symbol.
  let count = 0;
  return plot.children.flatMap(node => {
    const kind = kinds[node.name];
    if (!kind) return [];
    const marked = marksPoints(node, kind);
    const order = (each: XmlNode) => numberOf(each, 'order') ?? 0;
    // Sorting comes before numbering, so fallback positions follow `order` and not the order in
    // the file. The sort is stable: series with equal or absent `order` stay as they are stored.
    const stored = children(node, 'ser').toSorted((one, other) => order(one) - order(other));
    const series = stored.map((each): ChartSeries => {
      const position = numberOf(each, 'idx') ?? count;
      count++;
      // The labels of the group go along as raw XML, since `readSeries` turns to them only for a
      // series that has no `dLbls` of its own.
      return readSeries(each, { kind, position, marked, labels: child(node, 'dLbls'), ...usual }, context);
    });
    return [readGroup(node, kind, series, context)];
  });
}

/**
 * The answer is only the usual case for a group; a series that names a symbol overrides it in
 * `readMarker`. Scatter groups are always marked, radar ones only by their style.
 */
function marksPoints(node: XmlNode, kind: ChartKind): boolean {
  if (kind === 'line') return flagOf(node, 'marker');
  return kind === 'scatter' || textOf(node, 'radarStyle') === 'marker';
}

function readGroup(
  node: XmlNode,
  kind: ChartKind,
  series: readonly ChartSeries[],
  context: ReadContext,
): ChartGroup {
  // 'standard' isn't among the listed choices, hence the cast. It stands for "not stacked" and
  // gives way to `plain` further down.
  const stacked = choiceOf(node, 'grouping', ['stacked', 'percentStacked'], 'standard' as never);
  // Columns that stand behind each other are those of solid charts alone.
  const isRow = node.name === 'bar3DChart' && textOf(node, 'grouping') === 'standard';
  // Counts only where nothing is stacked. A `barChart` becomes 'clustered' even if it says
  // 'standard'; lines and areas become 'standard'.
  const plain = kind === 'bar' && !isRow ? 'clustered' : 'standard';
  // An absent element gives undefined, so no lines are made up. One that is there but says nothing
  // of its look falls back to thin black.
  const linesOf = (name: string) => {
    const lines = child(node, name);
    return lines && readLook(lines, context, { line: { color: '#000000', widthPt: 0.75 } }).line;
  };
  // Round kinds vary their colors unless told not to, with any number of series. Others do so only
  // with a single series: two bar series with `varyColors` on still give false.
  const isRound = kind === 'pie' || kind === 'doughnut';
  // Numbers are forced into their range rather than refused: a `gapWidth` of 700 becomes 500, an
  // absent one 150. `isStock` and `canHaveTrends` are either true or not there at all.
  return {
    kind,
    isSolid: node.name.includes('3D'),
    level: textOf(node, 'barDir') === 'bar',
    grouping: (stacked as string) === 'standard' ? plain : stacked,
    gapWidth: clamped(numberOf(node, 'gapWidth') ?? 150, 0, 500),
    overlap: clamped(numberOf(node, 'overlap') ?? 0, -100, 100),
    firstSliceAngle: numberOf(node, 'firstSliceAng') ?? 0,
    holeSize: clamped(numberOf(node, 'holeSize') ?? 50, 1, 90),
    bubbleScale: clamped(numberOf(node, 'bubbleScale') ?? 100, 0, 300),
    isSizeWidth: textOf(node, 'sizeRepresents') === 'w',
    showsNegativeBubbles: flagOf(node, 'showNegBubbles'),
    varied: (series.length === 1 || isRound) && flagOf(node, 'varyColors', isRound),
    filledRadar: textOf(node, 'radarStyle') === 'filled',
    gapDepth: clamped(numberOf(node, 'gapDepth') ?? 150, 0, 500),
    shape: choiceOf(node, 'shape', barShapes, 'box'),
    axisIds: children(node, 'axId').map(each => each.attributes.val ?? ''),
    series,
    ...(node.name === 'stockChart' && { isStock: true }),
    ...(canHaveTrends(node.name, textOf(node, 'grouping')) && { canHaveTrends: true }),
    ...stated({
      highLowLines: linesOf('hiLowLines'),
      dropLines: linesOf('dropLines'),
      seriesLines: linesOf('serLines'),
      upDownBars: readUpDownBars(child(node, 'upDownBars'), context),
      secondPie: node.name === 'ofPieChart' ? readSecondPie(node) : undefined,
      surface: kind === 'surface' ? readSurface(node, context) : undefined,
    }),
  };
}

/**
 * Both ends belong to the range: an overlap of -130 gives -100, and 100 stays 100.
 */
const clamped = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/**
 * Once the element is there, both looks are filled in, even if `upBars` or `downBars` is absent:
 * white for up, dark grey for down.
 */
function readUpDownBars(node: XmlNode | undefined, context: ReadContext): ChartGroup['upDownBars'] {
  if (!node) return undefined;
  const look = (name: string, color: string) =>
    readLook(child(node, name), context, {
      fill: { type: 'solid', color },
      line: { color: '#000000', widthPt: 0.75 },
    });
  return {
    gapWidth: numberOf(node, 'gapWidth') ?? 150,
    up: look('upBars', '#FFFFFF'),
    down: look('downBars', '#404040'),
  };
}

/**
 * `at` is left out rather than set to 0 when nothing is stated, so a split position of 0 stays
 * distinct from none.
 */
function readSecondPie(node: XmlNode): SecondPie {
  const at = numberOf(node, 'splitPos');
  return {
    form: choiceOf(node, 'ofPieType', ['pie', 'bar'], 'pie'),
    split: choiceOf(node, 'splitType', ['pos', 'val', 'percent', 'cust', 'auto'], 'auto'),
    points: children(child(node, 'custSplit'), 'secondPiePt').map(point => Number(point.attributes.val)),
    size: clamped(numberOf(node, 'secondPieSize') ?? 75, 5, 200),
    gapWidth: clamped(numberOf(node, 'gapWidth') ?? 150, 0, 500),
    ...(at !== undefined && { at }),
  };
}

function readSurface(node: XmlNode, context: ReadContext): Surface {
  // Bands without `spPr` are dropped, so an entry means that the file says something of that
  // band's look. Where two share an `idx`, the later one wins.
  const bands = children(child(node, 'bandFmts'), 'bandFmt').flatMap((band): [number, MarkLook][] =>
    child(band, 'spPr') ? [[numberOf(band, 'idx') ?? 0, readLook(band, context)]] : [],
  );
  return {
    isWireframe: flagOf(node, 'wireframe'),
    isContour: node.name === 'surfaceChart',
    bands: Object.fromEntries(bands),
  };
}
