// A chart in its box as scene primitives, from back to front.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { axesOf } from './layout/axis-facts.ts';
import { legendEntries, placedAt, placeLegend } from './layout/legend.ts';
import { type FormatValue, layoutPlot } from './layout/plot.ts';
import { paintAxes, paintGridlines } from './marks/axis-marks.ts';
import { paintBars } from './marks/bars.ts';
import type { GroupPainter, PaintTools } from './marks/group-painter.ts';
import { paintAreas, paintLines } from './marks/lines.ts';
import { paintPie } from './marks/pies.ts';
import { paintRadar } from './marks/radar.ts';
import { paintBubbles, paintScatter } from './marks/scatter.ts';
import type { Chart, ChartGroup, ChartKind } from './model/chart.ts';
import type { ChartTitle } from './model/looks.ts';
import type { ChartPlaces } from './model/places.ts';
import { ChartBrush, lineStep, wrapped } from './paint/brush.ts';
import { SeriesLooks } from './styles/series-look.ts';

export interface ChartHost {
  readonly measure: TextMeasurer;
  /** The theme's colors by slot. */
  readonly colors: ColorsBySlot;
  readonly source: SceneSource;
  /** The address of a fill's picture. */
  readonly pictureOf?: (fill: Fill) => string | undefined;
  readonly locale?: string;
  readonly date1904?: boolean;
}

const painters: Readonly<Partial<Record<ChartKind, GroupPainter>>> = {
  bar: paintBars,
  line: paintLines,
  area: paintAreas,
  scatter: paintScatter,
  bubble: paintBubbles,
};

/** Areas lie behind bars, and these behind lines. */
const order: readonly ChartKind[] = ['area', 'bar', 'line', 'scatter', 'bubble'];

const margin = 7;

export interface DrawnChart {
  readonly primitives: readonly Primitive[];
  readonly places: ChartPlaces;
}

export const chartPrimitives = (chart: Chart, box: Box, host: ChartHost): readonly Primitive[] =>
  drawChart(chart, box, host).primitives;

/** The chart in its box, with the places of its elements. */
export function drawChart(chart: Chart, box: Box, page: ChartHost): DrawnChart {
  const host = chart.colors ? { ...page, colors: chart.colors } : page;
  if (!(box.width > 0 && box.height > 0)) return { primitives: [], places: [] };
  const brush = new ChartBrush({ ...host, clip: box });
  brush.reserve('chart', box);
  brush.rect(box, chart.area);
  if (!chart.groups.some(group => group.series.length > 0)) return brush;
  const looks = new SeriesLooks(chart, host.colors);
  const inside = inset(box, Math.min(margin, box.width / 10, box.height / 10));
  const below = chart.title ? paintTitle(chart.title, inside, box, brush) : inside;
  const legend = chart.legend && placeLegend(chart.legend, legendEntries(chart, looks), below, box, brush);
  const room = legend && !chart.legend!.overlay ? beside(below, legend.box, chart.legend!.position) : below;
  paintPlot(chart, room, box, { host, brush, looks });
  if (legend) brush.within('legend', () => legend.paint(brush));
  return brush;
}

const inset = ({ x, y, width, height }: Box, by: number): Box => ({
  x: x + by,
  y: y + by,
  width: width - 2 * by,
  height: height - 2 * by,
});

/** Gives the room below it. */
function paintTitle(title: ChartTitle, room: Box, chart: Box, brush: ChartBrush): Box {
  const { font, place, overlay } = title;
  const text = wrapped(title.text, chart.width * 0.8, each => brush.widthOf(each, font));
  const height = text.split('\n').length * font.size * lineStep;
  const width = brush.widthOf(text, font);
  const corner = placedAt({ x: room.x + (room.width - width) / 2, y: room.y }, place, chart);
  const middle = { x: corner.x + width / 2, y: corner.y + height / 2, rotation: title.rotation ?? 0 };
  brush.within('title', () => brush.text(text, font, middle));
  const taken = overlay || (place && !place.isOffset && (place.y ?? 0) > 0.3) ? 0 : height + 5;
  return { ...room, y: room.y + taken, height: Math.max(room.height - taken, 1) };
}

/** What a legend leaves of the room. */
function beside(room: Box, legend: Box, position: 'r' | 'l' | 't' | 'b' | 'tr'): Box {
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

function paintPlot(
  chart: Chart,
  room: Box,
  whole: Box,
  {
    host,
    brush,
    looks,
  }: { readonly host: ChartHost; readonly brush: ChartBrush; readonly looks: SeriesLooks },
): void {
  const { locale, date1904 } = host;
  const format: FormatValue = (value, code = 'General') =>
    withoutMarks(
      formatNumberValueWithFill(value, code, { ...(locale && { locale }), ...(date1904 && { date1904 }) }),
    );
  const waiting: (() => void)[] = [];
  const tools: PaintTools = {
    brush,
    looks,
    format,
    blanks: chart.blanks,
    view: chart.view,
    later: paint => waiting.push(paint),
  };
  const plot = layoutPlot(chart, room, whole, brush, format);
  const round = chart.groups.filter(group => !order.includes(group.kind));
  brush.reserve('plot', plot.box);
  if (round.length === 0 || plot.axes.length > 0) brush.rect(plot.box, chart.plot);
  paintGridlines(brush, plot);
  for (const group of round) paintRound(chart, group, plot.box, tools);
  const flat = chart.groups.filter(group => order.includes(group.kind));
  for (const group of flat.toSorted((one, other) => order.indexOf(one.kind) - order.indexOf(other.kind))) {
    const axes = axesOf(chart, group);
    const [across, values] = [axes?.across, axes?.values].map(axis =>
      plot.axes.find(each => each.axis === axis),
    );
    if (across && values) painters[group.kind]!(group, { across, values }, tools);
  }
  paintAxes(brush, plot);
  for (const paint of waiting) paint();
}

function paintRound(chart: Chart, group: ChartGroup, box: Box, tools: PaintTools): void {
  if (group.kind === 'radar') paintRadar(chart, group, box, tools);
  else if (chart.plotPlace?.isInner && !chart.plotPlace.isOffset) paintPie(group, box, false, tools);
  else paintPie(group, inset(box, 4), true, tools);
}
