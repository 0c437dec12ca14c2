// The tree of a chart part as the chart that is drawn.

import type {
  Chart,
  ChartGroup,
  ChartKind,
  ChartLegend,
  ChartSeries,
  ChartStyle,
  MarkLook,
} from '#charts/chart.ts';
import { child, children, descendants, type XmlNode } from '#core/xml/node.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { SceneFont } from '#types/scene.ts';
import { readClassicStyle } from './classic-style.ts';
import {
  flagOf,
  numberOf,
  type ReadContext,
  readFont,
  readLook,
  readPlace,
  readTitle,
  textOf,
} from './looks.ts';
import { isAxis, readAxis } from './read-axis.ts';
import { readSeries } from './read-series.ts';

/** Solid forms are drawn flat. */
const kinds: Readonly<Record<string, ChartKind>> = {
  barChart: 'bar',
  bar3DChart: 'bar',
  lineChart: 'line',
  line3DChart: 'line',
  stockChart: 'line',
  areaChart: 'area',
  area3DChart: 'area',
  surfaceChart: 'area',
  surface3DChart: 'area',
  pieChart: 'pie',
  pie3DChart: 'pie',
  ofPieChart: 'pie',
  doughnutChart: 'doughnut',
  scatterChart: 'scatter',
  bubbleChart: 'bubble',
  radarChart: 'radar',
};

/** Behind a chart that states nothing of it. */
const sheetArea: MarkLook = {
  fill: { type: 'solid', color: '#FFFFFF' },
  line: { color: '#868686', widthPt: 0.75 },
};

function textColor({ theme, colors }: ReadContext): string {
  const slot = colors.colorMap?.tx1 ?? 'dk1';
  return (theme.colors as ColorsBySlot)[slot] ?? theme.colors.dk1;
}

/** What elements have that state nothing of their own. */
export interface UsualLooks {
  readonly font: SceneFont;
  readonly style: ChartStyle;
}

/** Nothing for a part without a chart. */
export function readChart(root: XmlNode, context: ReadContext): Chart | undefined {
  const chart = child(root, 'chart');
  const plot = child(chart, 'plotArea');
  if (!chart || !plot) return undefined;
  const usual: SceneFont = {
    family: context.theme.fonts.minor.latin || 'Calibri',
    size: 10,
    color: textColor(context),
  };
  const font = readFont(child(root, 'txPr'), usual, context);
  const statedSize = readFont(child(root, 'txPr'), { ...usual, size: 0 }, context).size || undefined;
  const titleFont = { ...font, size: 1.2 * (statedSize ?? 15), bold: true };
  const tilt = numberOf(child(chart, 'view3D'), 'rotX') ?? 30;
  const style = readClassicStyle(root, context);
  const groups = readGroups(plot, { font, style }, context).map(group =>
    group.tilt ? { ...group, tilt } : group,
  );
  const title = chartTitle(chart, groups, titleFont, context);
  const legend = readLegend(child(chart, 'legend'), font, context);
  const place = readPlace(plot);
  const blanks = textOf(chart, 'dispBlanksAs');
  return {
    style,
    ...(title && { title }),
    ...(legend && { legend }),
    area: readLook(root, context, context.area ?? sheetArea),
    plot: readLook(plot, context),
    ...(place && { plotPlace: place }),
    groups,
    axes: plot.children.filter(isAxis).map(axis => readAxis(axis, { font, style }, context)),
    font,
    blanks: blanks === 'zero' || blanks === 'span' ? blanks : 'gap',
  };
}

/** The only series gives its name to a chart without a title of its own, unless that was taken away. */
function chartTitle(
  chart: XmlNode,
  groups: readonly ChartGroup[],
  font: SceneFont,
  context: ReadContext,
): Chart['title'] {
  const series = groups.flatMap(group => group.series);
  const isNamed = series.length === 1 && descendants(chart, 'ser').some(each => child(each, 'tx'));
  const text = isNamed ? series[0].name : '';
  const usual = { text: text || 'Chart Title', font };
  const stated = child(chart, 'title');
  if (stated) return readTitle(stated, usual, context);
  if (!text || flagOf(chart, 'autoTitleDeleted')) return undefined;
  return { ...usual, overlay: false };
}

function readGroups(plot: XmlNode, usual: UsualLooks, context: ReadContext): ChartGroup[] {
  let count = 0;
  return plot.children.flatMap(node => {
    const kind = kinds[node.name];
    if (!kind) return [];
    const marked =
      kind === 'line'
        ? flagOf(node, 'marker')
        : kind === 'scatter' || textOf(node, 'radarStyle') === 'marker';
    const order = (each: XmlNode) => numberOf(each, 'order') ?? 0;
    const stored = children(node, 'ser').toSorted((one, other) => order(one) - order(other));
    const series = stored.map((each): ChartSeries => {
      const position = numberOf(each, 'idx') ?? count;
      count++;
      return readSeries(each, { kind, position, marked, labels: child(node, 'dLbls'), ...usual }, context);
    });
    return [readGroup(node, kind, series, context)];
  });
}

function readGroup(
  node: XmlNode,
  kind: ChartKind,
  series: readonly ChartSeries[],
  context: ReadContext,
): ChartGroup {
  const grouping = textOf(node, 'grouping');
  const isStacked = grouping === 'stacked' || grouping === 'percentStacked';
  const bars = child(node, 'upDownBars');
  const highLow = child(node, 'hiLowLines');
  const line = { color: '#000000', widthPt: 0.75 };
  const barLook = (name: string, color: string) =>
    readLook(child(bars, name), context, { fill: { type: 'solid', color }, line });
  return {
    kind,
    level: textOf(node, 'barDir') === 'bar',
    grouping: isStacked ? grouping : kind === 'bar' ? 'clustered' : 'standard',
    gapWidth: numberOf(node, 'gapWidth') ?? 150,
    overlap: numberOf(node, 'overlap') ?? 0,
    firstSliceAngle: numberOf(node, 'firstSliceAng') ?? 0,
    holeSize: numberOf(node, 'holeSize') ?? 50,
    bubbleScale: numberOf(node, 'bubbleScale') ?? 100,
    varied: series.length === 1 && flagOf(node, 'varyColors', kind === 'pie' || kind === 'doughnut'),
    ...(node.name === 'pie3DChart' && { tilt: 30 }),
    filledRadar: textOf(node, 'radarStyle') === 'filled',
    ...(highLow && { highLowLines: readLook(highLow, context, { line }).line }),
    ...(bars && {
      upDownBars: {
        gapWidth: numberOf(bars, 'gapWidth') ?? 150,
        up: barLook('upBars', '#FFFFFF'),
        down: barLook('downBars', '#404040'),
      },
    }),
    axisIds: children(node, 'axId').map(each => each.attributes.val ?? ''),
    series,
  };
}

function readLegend(
  node: XmlNode | undefined,
  font: SceneFont,
  context: ReadContext,
): ChartLegend | undefined {
  if (!node) return undefined;
  const position = textOf(node, 'legendPos') as ChartLegend['position'] | undefined;
  const place = readPlace(node);
  const hidden = children(node, 'legendEntry').filter(entry => flagOf(entry, 'delete'));
  return {
    position: position ?? 'r',
    overlay: flagOf(node, 'overlay'),
    font: readFont(child(node, 'txPr'), font, context),
    look: readLook(node, context),
    hidden: hidden.map(entry => numberOf(entry, 'idx') ?? -1),
    ...(place && { place }),
  };
}
