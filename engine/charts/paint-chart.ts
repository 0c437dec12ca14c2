// A chart in its box as scene primitives, from back to front.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { tr } from '#types/tr.ts';
import { axesOf } from './layout/axis-facts.ts';
import { placeLegend } from './layout/legend.ts';
import { legendEntries } from './layout/legend-entries.ts';
import { layoutPlot, type Plot, statedBox } from './layout/plot.ts';
import { paintAreas } from './marks/areas.ts';
import { paintAxes, paintGridlines, placedTitle } from './marks/axis-marks.ts';
import { paintBars } from './marks/bars.ts';
import { paintDataTable, tableFrame } from './marks/data-table.ts';
import { type ChartFields, paintFieldButtons } from './marks/field-buttons.ts';
import type { GroupPainter, PaintTools } from './marks/group-painter.ts';
import { paintLegend } from './marks/legend-marks.ts';
import { paintLines } from './marks/lines.ts';
import { paintPie } from './marks/round/pies.ts';
import { paintRadar } from './marks/round/radar.ts';
import { paintSecondPie } from './marks/round/second-pie.ts';
import { paintBubbles, paintScatter } from './marks/scatter.ts';
import type { Chart, ChartDrawing, ChartGroup, ChartKind } from './model/chart.ts';
import { withoutHiddenSeries } from './model/hidden-series.ts';
import type { ChartTitle } from './model/looks.ts';
import { withMissingNumbers } from './model/missing-numbers.ts';
import type { ChartPlaces, ElementName } from './model/places.ts';
import { paintBoxes } from './newer/boxes.ts';
import { paintFunnel } from './newer/funnel.ts';
import { paintMap } from './newer/map/paint-map.ts';
import { colorStops } from './newer/map/region-colors.ts';
import { placeScale } from './newer/map/scale-legend.ts';
import { paintSunburst } from './newer/sunburst.ts';
import { paintTreemap } from './newer/treemap.ts';
import { paintWaterfall } from './newer/waterfall.ts';
import { ChartBrush, wrapped } from './paint/brush.ts';
import { roundedBox } from './paint/rounded-box.ts';
import { paintBlock, textBlock } from './paint/text-block.ts';
import { chartNumbers } from './scales/number-text.ts';
import { isSolid, paintSolid } from './solid/paint-solid.ts';
import { SeriesLooks } from './styles/series-look.ts';

/**
 * Turns a chart and a box into primitives and the places of its elements, all collected by one
 * ChartBrush. drawChart paints the ground, then either the content or a prompt, then the shapes
 * that lie over the chart. Within the content the order matters: the title takes its room first,
 * the legend is placed in what is left, and the plot gets the remainder. Painters share a
 * PaintTools object, through which they can queue work that has to wait until the plot is done.
 */
export interface ChartHost {
  readonly measure: TextMeasurer;
  /** The theme's colors by slot. */
  readonly colors: ColorsBySlot;
  /**
   * The brush hands this on to what it paints, adding the element's name while it is inside one.
   */
  readonly source: SceneSource;
  /** The address of a fill's picture. */
  readonly pictureOf?: (fill: Fill) => string | undefined;
  /**
   * Goes before the chart's own language when numbers are written.
   */
  readonly locale?: string;
  /** Of the document around a chart that doesn't say itself how its dates count. */
  readonly date1904?: boolean;
  /** The fields behind a PivotChart. */
  readonly fields?: ChartFields;
  /** Draws the shapes that lie over the chart. */
  readonly drawingOf?: (drawing: ChartDrawing, box: Box) => readonly DrawnShape[];
}

/** A shape that lies over a chart. */
export interface DrawnShape {
  readonly element: ElementName;
  /** Between its corners, whatever it shows there. */
  readonly box: Box;
  /**
   * Added as they come: the brush doesn't clip them to the chart's box.
   */
  readonly primitives: readonly Primitive[];
}

export interface DrawnChart {
  readonly primitives: readonly Primitive[];
  /**
   * In the order in which the elements were begun, so an outer element comes before those painted
   * within it.
   */
  readonly places: ChartPlaces;
}

/**
 * The kinds that need a pair of axes. Any other kind goes to paintRound, as long as it isn't in
 * the order below either.
 */
const painters: Readonly<Partial<Record<ChartKind, GroupPainter>>> = {
  bar: paintBars,
  line: paintLines,
  area: paintAreas,
  scatter: paintScatter,
  bubble: paintBubbles,
  waterfall: paintWaterfall,
  funnel: paintFunnel,
  boxWhisker: paintBoxes,
};

/** Areas lie behind bars, and these behind lines. */
const order: readonly ChartKind[] = [
  'area',
  'bar',
  'waterfall',
  'funnel',
  'boxWhisker',
  'line',
  'scatter',
  'bubble',
];

/**
 * The most that is kept free around the content. Small charts keep a tenth of their width or
 * height instead: a box 50 by 100 keeps 5.
 */
const margin = 7;

export const chartPrimitives = (chart: Chart, box: Box, host: ChartHost): readonly Primitive[] =>
  drawChart(chart, box, host).primitives;

/** The chart in its box, with the places of its elements. */
export function drawChart(stored: Chart, box: Box, page: ChartHost): DrawnChart {
  // Missing numbers are dealt with before hidden series are taken out; everything below works on
  // the result, not on the stored chart.
  const chart = withoutHiddenSeries(withMissingNumbers(stored));
  // Colors that the chart brings along replace those of the page for all that follows.
  const host = chart.colors ? { ...page, colors: chart.colors } : page;
  // Written as a negation so that NaN ends here, too, and not just zero or negative sizes.
  if (!(box.width > 0 && box.height > 0)) return { primitives: [], places: [] };
  const brush = new ChartBrush({ ...host, clip: box });
  // Comes first so that the chart's place precedes those of its elements. It takes the whole box,
  // not the one made smaller for the border.
  brush.reserve('chart', box);
  const ground = withinBorder(box, chart.area.line);
  // A shadow or glow of the whole chart lies around it.
  brush.beyond(() => {
    if (chart.hasRoundCorners) brush.path(roundedBox(ground), chart.area);
    else brush.rect(ground, chart.area);
  });
  // Field buttons take their part first; the prompts and the content share what they leave.
  const room = chart.showsFields && host.fields ? paintFieldButtons(host.fields, box, brush) : box;
  // Tested before the groups, since a chart with one empty cell does have a series and would
  // otherwise be painted as content.
  if (isUnfilled(chart))
    paintPrompt(tr('This chart has no numbers yet. Choose its data, or type some.'), chart, room, brush);
  else if (chart.groups.some(group => group.series.length > 0)) paintContent(chart, room, brush, host);
  else if (chart.isPivot)
    paintPrompt(
      tr('To build a PivotChart, choose fields from the PivotTable Fields list'),
      chart,
      room,
      brush,
    );
  // These shapes are laid out in the whole box, not in the room beside the field buttons, and come
  // last to lie on top.
  const over = chart.drawing && host.drawingOf?.(chart.drawing, box);
  for (const { element, box: own, primitives } of over ?? []) brush.add(element, own, primitives);
  // The brush itself serves as the result, as it has both primitives and places.
  return brush;
}

/** The chart ends with its frame, which would show half of a line along that. */
function withinBorder({ x, y, width, height }: Box, line: Outline | undefined): Box {
  const half = line && !line.none ? Math.min(line.widthPt ?? 0.75, width, height) / 2 : 0;
  return { x: x + half, y: y + half, width: width - 2 * half, height: height - 2 * half };
}

/** Made of a single empty cell, as charts are that somebody inserts before there are numbers. */
function isUnfilled({ groups }: Chart): boolean {
  // A chart without any series isn't unfilled in this sense: the first one is then undefined and
  // the length test fails.
  const [series, ...others] = groups.flatMap(group => group.series);
  return others.length === 0 && series?.values.length === 1 && series.values[0] === undefined;
}

/** What to do with a chart that shows nothing yet. */
function paintPrompt(text: string, { font }: Chart, box: Box, brush: ChartBrush): void {
  const letters = { family: font.family, size: 8, color: '#595959' };
  const shown = wrapped(text, box.width * 0.9, each => brush.widthOf(each, letters));
  // The text is centered on y, at 38 below the top or halfway down a box lower than 76.
  brush.text(shown, letters, { x: box.x + box.width / 2, y: box.y + Math.min(38, box.height / 2) });
}

function paintContent(chart: Chart, box: Box, brush: ChartBrush, host: ChartHost): void {
  const looks = new SeriesLooks(chart, host.colors);
  // Numbers are written as in the region, or at least as in the chart's own language.
  const { locale = chart.language, date1904 } = host;
  // The chart's own word on dates comes first, then that of the document around it, then false.
  // The painters get this copy, so they count dates just as the number format does.
  const dated = { ...chart, date1904: chart.date1904 ?? date1904 ?? false };
  const format = chartNumbers({ ...(locale && { locale }), date1904: dated.date1904 });
  // What painters put off with later. It runs in the order of queuing, once the plot is done.
  const waiting: (() => void)[] = [];
  const later = (paint: () => void) => waiting.push(paint);
  const tools: PaintTools = { chart: dated, brush, looks, format, later, equations: [], texts: [] };
  const inside = inset(box, Math.min(margin, box.width / 10, box.height / 10));
  const below = chart.title ? paintTitle(chart.title, inside, box, brush) : inside;
  const { legend } = chart;
  // A map colored by numbers gets a scale; where there are no stops for one, the usual entries are
  // placed. Without a legend both are skipped.
  const placed =
    legend &&
    (placedScale(chart, below, tools) ??
      placeLegend(legend, legendEntries(chart, looks, format), below, box, brush));
  // Looked up on the brush because the title's box is known only after painting. It is missing
  // when the title showed nothing.
  const title = brush.places.find(({ element }) => element === 'title');
  // Has to happen before the plot is painted, so that its painters find the boxes of title and
  // legend in the tools.
  tools.texts.push(...[title, placed].flatMap(each => each?.box ?? []));
  // A legend that overlays the chart takes nothing from the plot.
  const room = placed && !legend.overlay ? beside(below, placed.room, legend.position) : below;
  paintPlot(dated, room, box, tools);
  // Anything that a waiting painter queues in turn still runs, as the loop reads the array while
  // it grows.
  for (const paint of waiting) paint();
  if (placed) paintLegend(legend, placed, brush);
}

const inset = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x + by,
  y: y + by,
  width: width - 2 * by,
  height: height - 2 * by,
});

/** The legend of a map that is colored by numbers. */
function placedScale({ legend, groups }: Chart, room: Box, { brush, looks, format }: PaintTools) {
  // The first series of the first group alone decides whether there is a scale.
  const [series] = groups[0]?.series ?? [];
  const stops = series && colorStops(groups[0]!, series, looks, brush.context.colors);
  return (
    stops &&
    legend &&
    placeScale(legend, { stops, write: value => format(value, series.valueFormat) }, room, brush)
  );
}

/** Gives the room below it. */
function paintTitle(title: ChartTitle, room: Box, chart: Box, brush: ChartBrush): Box {
  const { place, overlay, look } = title;
  const rotation = title.rotation ?? 0;
  const block = textBlock(title, brush, chart.width * 0.8);
  // Centered at the top of the room, 2 below its edge. This is just the proposal that placedTitle
  // starts from.
  const automatic = { x: room.x + room.width / 2, y: room.y + block.height / 2 + 2 };
  const middle = placedTitle(automatic, block, title, rotation, brush);
  brush.within('title', () => paintBlock(brush, block, look, { ...middle, rotation }));
  // A title 18 high takes 23 from the top. It takes nothing if it overlays the chart or has a
  // stated place, not an offset, more than 0.3 down.
  const taken = overlay || (place && !place.isOffset && (place.y ?? 0) > 0.3) ? 0 : block.height + 5;
  return { ...room, y: room.y + taken, height: Math.max(room.height - taken, 1) };
}

/** What a legend leaves of the room. */
function beside(room: Box, legend: Box, position: 'r' | 'l' | 't' | 'b' | 'tr'): Box {
  // Each case leaves 4 between legend and plot. With a room from 10 to 310 and a legend on the
  // left from 10 to 70, the plot starts at 74 and is 236 wide. Both r and tr take the default.
  const right = room.x + room.width;
  const bottom = room.y + room.height;
  switch (position) {
    case 'l':
      return { ...room, x: legend.x + legend.width + 4, width: right - legend.x - legend.width - 4 };
    case 't':
      return { ...room, y: legend.y + legend.height + 4, height: bottom - legend.y - legend.height - 4 };
    case 'b':
      return { ...room, height: Math.max(legend.y - room.y - 4, 1) };
    default:
      return { ...room, width: Math.max(legend.x - room.x - 4, 1) };
  }
}

function paintPlot(chart: Chart, room: Box, whole: Box, tools: PaintTools): void {
  const { brush, format } = tools;
  // One solid group takes over the whole plot: the others, the gridlines and the flat axes aren't
  // painted then.
  const solid = chart.groups.find(isSolid);
  if (solid) {
    const stated = statedBox(chart, whole);
    paintSolid(solid, stated ?? room, stated !== undefined && chart.plotPlace!.isInner, tools);
    return;
  }
  const plot = layoutPlot(chart, room, whole, brush, format);
  // Kinds missing from the order list are round. They fill the plot's box without axes and are
  // painted before the flat ones.
  const round = chart.groups.filter(group => !order.includes(group.kind));
  // Gives the plot a place even when its background shows nothing.
  brush.reserve('plot', plot.box);
  brush.rect(plot.box, chart.plot);
  paintGridlines(brush, plot);
  for (const group of round) paintRound(chart, group, plot.box, tools);
  const flat = chart.groups.filter(group => order.includes(group.kind));
  // Sorts a copy, so the chart's groups stay as they are. Line, bar, area becomes area, bar, line;
  // groups of the same kind keep their order.
  for (const group of flat.toSorted((one, other) => order.indexOf(one.kind) - order.indexOf(other.kind))) {
    paintFlat(chart, group, plot, tools);
  }
  // Follows the groups, so that axes lie over the marks.
  paintAxes(brush, plot);
  const table = tableFrame(plot);
  if (table) paintDataTable(table, tools);
}

function paintFlat(chart: Chart, group: ChartGroup, plot: Plot, tools: PaintTools): void {
  const axes = axesOf(chart, group);
  // Finds the laid-out axes by identity, so the axes of the plot must be the very objects that
  // axesOf gives.
  const [across, values] = [axes?.across, axes?.values].map(axis =>
    plot.axes.find(each => each.axis === axis),
  );
  // Without both axes, or without a scale for the values, the group can't be positioned and is
  // left out.
  if (!across || !values?.scale) return;
  // Counts in the chart's own order, not in that of painting, so the name stays the same however
  // the groups are sorted.
  const name = `group:${chart.groups.indexOf(group)}`;
  painters[group.kind]?.(group, { across, values, box: plot.box, name }, tools);
}

function paintRound(chart: Chart, group: ChartGroup, box: Box, tools: PaintTools): void {
  // The kinds are tested before secondPie, and what is left is painted as a pie. A pie with a
  // stated inner place fills its box exactly; others stay 4 away from its sides.
  if (group.kind === 'radar') paintRadar(group, box, tools);
  else if (group.kind === 'treemap') paintTreemap(group, box, tools);
  else if (group.kind === 'regionMap') paintMap(group, inset(box, 4), tools);
  else if (group.kind === 'sunburst') paintSunburst(group, box, tools);
  else if (group.secondPie) paintSecondPie(group, group.secondPie, inset(box, 4), tools);
  else if (chart.plotPlace?.isInner && !chart.plotPlace.isOffset) paintPie(group, box, false, tools);
  else paintPie(group, inset(box, 4), true, tools);
}
