// Lines over categories, with what stocks show between them.
import { isStacked, shareOfPile, stacks } from '#charts/layout/data-ranges.ts';
import { categoryAt, reachOf, slotWidth } from '#charts/layout/place-axis.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import { curve, thinned } from '#charts/paint/curve.ts';
import type { Outline } from '#drawing/model/paint.ts';
import { labelOf, type PointLabel, paintDataLabel } from './data-labels.ts';
import { paintErrorBars } from './error-bars.ts';
import {
  type GroupFrame,
  type GroupPainter,
  type PaintTools,
  pointName,
  seriesName,
} from './group-painter.ts';
import { paintMarker } from './markers.ts';
import { paintTrendlines } from './trendlines.ts';
import { cutAtPlot, isInPlot } from './within-plot.ts';

/**
 * The position in the list is the index of the point in its series, so a point without a place
 * stays as `undefined` and must not be filtered out early.
 */
export type Places = readonly (Point | undefined)[];

/**
 * What belongs to the whole group is painted first, then each series in turn: its error bars, its
 * line with markers, its trendlines. Labels wait for `tools.later`.
 */
export const paintLines: GroupPainter = (group, frame, tools) => {
  const { blanks } = tools.chart;
  const spans = isStacked(group) ? stacks(group) : undefined;
  // Gives the value at which a point of the series stands: the far end of its share of the pile in
  // a stacked group, else its own number. A blank cell counts as 0 if the chart says so, but not
  // one over which the line goes on.
  const heightsOf = (series: ChartSeries, place: number) => {
    const passed = passedHoles(series, tools.chart);
    const blank = (index: number) => (blanks === 'zero' && !passed.has(index) ? 0 : undefined);
    return (index: number) => (spans ? spans[place]![index]?.[1] : (series.values[index] ?? blank(index)));
  };
  const places = group.series.map((series, place) => {
    const heightOf = heightsOf(series, place);
    return series.values.map((_, index) => pointAt(index, heightOf(index), frame));
  });
  cutAtPlot(places.flat(), frame, tools, () => {
    if (group.dropLines) paintDropLines(group.dropLines, places, frame, tools);
    if (group.highLowLines) paintHighLow(group.highLowLines, places, frame, tools);
    if (group.upDownBars) paintUpDown(group, places, frame, tools);
  });
  for (const [place, series] of group.series.entries()) {
    const alongOf = (index: number) => categoryAt(frame.across, index);
    // The same heights as for the line, so in a stacked group the bars start from the pile and not
    // from the series' own number.
    paintErrorBars(series, frame, tools, { alongOf, heightOf: heightsOf(series, place) });
    paintSeries(group, series, places[place]!, frame, tools);
    if (!spans) paintTrendlines(series, frame, tools);
  }
};

/** Over which the line goes on, whatever becomes of blank cells. */
const passedHoles = ({ missing }: ChartSeries, { naIsBlank }: Chart): ReadonlySet<number> =>
  new Set(naIsBlank ? [] : missing);

/** Nothing where the point has no value, or no date among dates; outside of the plot for values beyond the axis. */
export function pointAt(
  index: number,
  value: number | undefined,
  { across, values }: GroupFrame,
): Point | undefined {
  // Without a finite place along the categories there is no point, whatever its value.
  const along = categoryAt(across, index);
  if (value === undefined || !Number.isFinite(along)) return undefined;
  const height = reachOf(values, value);
  return values.upright ? { x: along, y: height } : { x: height, y: along };
}

/** The order in which a line goes through its points: that of their dates, where they have some. */
export function wayThrough<Item>(items: readonly Item[], { across }: GroupFrame): readonly Item[] {
  const slots = across.dates?.slots;
  if (!slots) return items;
  // Items without a slot go to the end. Two of them give Infinity minus Infinity, which is NaN,
  // and `|| 0` makes that a tie, so they keep their order. Slots of 3, 1 and none give the items
  // 1, 0, 2.
  return items
    .map((item, index) => ({ item, slot: slots[index] ?? Number.POSITIVE_INFINITY }))
    .sort((one, other) => one.slot - other.slot || 0)
    .map(({ item }) => item);
}

/** The line of one series with its markers and labels. */
export function paintSeries(
  group: ChartGroup,
  series: ChartSeries,
  places: Places,
  frame: GroupFrame,
  tools: PaintTools,
): void {
  const { brush, looks, chart } = tools;
  const { effects } = series.look;
  const line = looks.line(group, series);
  const passed = passedHoles(series, chart);
  // From here on `null` is a hole that the line passes over, and `undefined` one that may break
  // it.
  const way = places.map((place, index) => place ?? (passed.has(index) ? null : undefined));
  for (const all of runsOf(wayThrough(way, frame), chart.blanks)) {
    const run = frame.values.upright ? thinned(all) : all;
    // A lone point between two gaps has no line, but its marker is still painted below.
    if (run.length < 2) continue;
    const paint = () => brush.path(curve(run, series.smooth), { line, ...(effects && { effects }) });
    const paintRun = () => brush.within(seriesName(series), paint, { points: run, isLine: true });
    cutAtPlot(run, frame, tools, paintRun, line.widthPt);
  }
  paintOwnPieces(group, series, places, frame, tools);
  let last: Point | undefined;
  // Markers and labels go by the index of the points, not by their dates, since names and looks
  // are looked up by index.
  for (const [index, place] of places.entries()) {
    // The comparison is with the last marker drawn, not with the point before, so points that
    // creep along slowly still get a marker now and then. A point that is skipped here gets no
    // label either.
    if (!place || !isInPlot(place, frame) || (places.length > manyMarkers && last && isSame(place, last)))
      continue;
    last = place;
    const marker = looks.marker(group, series, index);
    if (marker) {
      brush.within(pointName(series, index), () => paintMarker(brush, marker.marker, marker.look, place));
    }
    // A point may have a place without a number of its own, such as a blank cell that counts as
    // zero.
    const value = series.values[index] ?? 0;
    const label = labelOf(group, series, { index, value, ...shareOfPile(group, index, value) }, tools);
    if (label) tools.later(() => paintLabel(tools, label, place, (marker?.marker.size ?? 0) / 2));
  }
}

/** From here on, markers that lie on each other are drawn once. */
const manyMarkers = 2000;

/**
 * The two distances are added: 0.2 across and 0.2 down are the same place, 0.3 and 0.3 are not.
 */
const isSame = (one: Point, other: Point) => Math.abs(one.x - other.x) + Math.abs(one.y - other.y) < 0.5;

/** The pieces that lead to points with a line of their own, over the line of the series. */
function paintOwnPieces(
  group: ChartGroup,
  series: ChartSeries,
  places: Places,
  frame: GroupFrame,
  tools: PaintTools,
) {
  const { brush, looks } = tools;
  for (const [key, { look }] of Object.entries(series.points)) {
    const index = Number(key);
    // For the first point this asks for the place at -1, which is `undefined`, so no piece leads
    // to it.
    const [start, end] = [places[index - 1], places[index]];
    if (!look?.line || !start || !end) continue;
    const line = looks.line(group, series, index);
    cutAtPlot([start, end], frame, tools, () => brush.line(start, end, line), line.widthPt);
  }
}

function paintLabel(tools: PaintTools, label: PointLabel, { x, y }: Point, radius: number): void {
  const { labels, block } = label;
  // Distances from the middle of the point: a radius of 3 and a text 10 high put the middle of the
  // text 10 above or below, or its edge 6 beside.
  const [beside, above] = [radius + 3, radius + 2 + block.height / 2];
  const places = {
    r: { x: x + beside, y, align: 'left' },
    l: { x: x - beside, y, align: 'right' },
    t: { x, y: y - above },
    b: { x, y: y + above },
    ctr: { x, y },
  } as const;
  // Right of the point if no position is given, on the point if the position isn't in the list.
  const place = places[(labels.position ?? 'r') as keyof typeof places] ?? places.ctr;
  paintDataLabel(tools, label, { ...place, anchor: { x, y } });
}

/** Blank cells break a line unless it is to go on over them, as it does over `null`. */
function runsOf(places: readonly (Point | null | undefined)[], blanks: Chart['blanks']): Point[][] {
  // Both kinds of holes go, which leaves a single run. It may be empty, so callers have to check
  // its length.
  if (blanks === 'span') return [places.filter(place => place != null)];
  const runs: Point[][] = [[]];
  // A break opens a new run only if the current one has points, so several blanks in a row count
  // as one: a, null, b, undefined, undefined, c gives [a, b] and [c].
  for (const place of places) {
    if (place) runs.at(-1)!.push(place);
    else if (place === undefined && runs.at(-1)!.length > 0) runs.push([]);
  }
  return runs;
}

/** From the highest point of each category to its axis. */
export function paintDropLines(
  line: Outline,
  places: readonly Places[],
  { across, name }: GroupFrame,
  { brush }: PaintTools,
): void {
  // Series may differ in length, so the longest one decides.
  const count = places.reduce((most, each) => Math.max(most, each.length), 0);
  brush.within(`${name}/dropLines`, () => {
    for (let index = 0; index < count; index++) {
      const points = places.flatMap(each => each[index] ?? []);
      // The distance from the line of the category axis, taken across or down depending on how
      // that axis lies. Points on either side of it are measured alike.
      const away = (point: Point) => Math.abs((across.upright ? point.x : point.y) - across.line);
      // The farthest point comes first, and one line from there covers the way of the nearer ones
      // on its side.
      const [first] = points.toSorted((one, other) => away(other) - away(one));
      if (!first) continue;
      const foot = across.upright ? { ...first, x: across.line } : { ...first, y: across.line };
      brush.line(first, foot, line);
    }
  });
}

function paintHighLow(
  line: Outline,
  places: readonly Places[],
  { name }: GroupFrame,
  { brush }: PaintTools,
): void {
  brush.within(`${name}/highLowLines`, () => {
    for (const index of places[0]?.keys() ?? []) {
      const points = places.flatMap(each => each[index] ?? []);
      // A single series has nothing to span.
      if (points.length < 2) continue;
      const heights = points.map(({ y }) => y);
      const { x } = points[0]!;
      brush.line({ x, y: Math.min(...heights) }, { x, y: Math.max(...heights) }, line);
    }
  });
}

/** From the first series, where a day opens, to the last one, where it closes. */
function paintUpDown(
  { upDownBars }: ChartGroup,
  places: readonly Places[],
  { across, name }: GroupFrame,
  { brush }: PaintTools,
): void {
  // With a single series both ends are the same list, and there are no bars to draw.
  const [opening, closing] = [places[0], places.at(-1)];
  if (!upDownBars || !opening || opening === closing) return;
  // The gap is in percent of the bar: a slot of 50 with a gap of 150 gives 50 / 2.5 = 20.
  const width = slotWidth(across) / (1 + upDownBars.gapWidth / 100);
  for (const [index, open] of opening.entries()) {
    const close = closing![index];
    if (!open || !close) continue;
    // A day that closes where it opened still shows as a thin bar.
    const height = Math.max(Math.abs(open.y - close.y), 0.75);
    const box = { x: open.x - width / 2, y: Math.min(open.y, close.y), width, height };
    // A smaller y is higher up, so the close lies above the opening. Equal ones count as up.
    const isUp = close.y <= open.y;
    brush.within(`${name}/${isUp ? 'upBars' : 'downBars'}`, () =>
      brush.rect(box, isUp ? upDownBars.up : upDownBars.down),
    );
  }
}
