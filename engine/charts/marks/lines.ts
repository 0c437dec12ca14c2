// Lines and areas over categories, with what stocks show between them.

import { isStacked, type Span, stacks } from '#charts/layout/data-ranges.ts';
import { categoryAt, valueAt } from '#charts/layout/plot.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { PathCommand } from '#types/scene.ts';
import { labelOf, type PointLabel, paintDataLabel } from './data-labels.ts';
import {
  type GroupFrame,
  type GroupPainter,
  type PaintTools,
  pointName,
  seriesName,
} from './group-painter.ts';
import { paintMarker } from './markers.ts';

export type Places = readonly (Point | undefined)[];

export const paintLines: GroupPainter = (group, frame, tools) => {
  const spans = isStacked(group) ? stacks(group) : undefined;
  const places = group.series.map((series, place) =>
    pointsOf(
      series,
      frame,
      tools.blanks,
      spans?.[place].map(span => span?.[1]),
    ),
  );
  if (group.highLowLines) paintHighLow(group, places, tools);
  if (group.upDownBars) paintUpDown(group, places, frame, tools);
  for (const [place, series] of group.series.entries()) paintSeries(group, series, places[place], tools);
};

/** The line of one series with its markers and labels. */
export function paintSeries(group: ChartGroup, series: ChartSeries, places: Places, tools: PaintTools): void {
  const { brush, looks, format, later, blanks } = tools;
  const line = looks.line(group, series);
  for (const run of runsOf(places, blanks))
    if (run.length > 1) {
      const paint = () => brush.path(curve(run, series.smooth), { line });
      brush.within(seriesName(series), paint, { points: run, isLine: true });
    }
  for (const [index, place] of places.entries()) {
    if (!place) continue;
    const marker = looks.marker(group, series, index);
    const name = pointName(series, index);
    if (marker) brush.within(name, () => paintMarker(brush, marker.marker, marker.look, place));
    const label = labelOf(series, { index, value: series.values[index] ?? 0 }, format);
    const paint = () => paintLabel(tools, label!, place, (marker?.marker.size ?? 0) / 2);
    if (label) later(() => brush.within(`${name}/label`, paint));
  }
}

function paintLabel({ brush }: PaintTools, label: PointLabel, { x, y }: Point, radius: number): void {
  const { font, position = 'r' } = label.labels;
  const [beside, above] = [radius + 3, radius + font.size * 0.7];
  const places = {
    r: { x: x + beside, y, align: 'left' },
    l: { x: x - beside, y, align: 'right' },
    t: { x, y: y - above },
    b: { x, y: y + above },
  } as const;
  paintDataLabel(brush, label, places[position as keyof typeof places] ?? { x, y });
}

function pointsOf(
  { values }: ChartSeries,
  { across, values: axis }: GroupFrame,
  blanks: Chart['blanks'],
  piled?: readonly (number | undefined)[],
): Places {
  return values.map((stored, index) => {
    const value = piled ? piled[index] : (stored ?? (blanks === 'zero' ? 0 : undefined));
    if (value === undefined) return undefined;
    const [along, height] = [categoryAt(across, index), valueAt(axis, value)];
    return axis.upright ? { x: along, y: height } : { x: height, y: along };
  });
}

/** Blank cells break a line unless it is to go on over them. */
function runsOf(places: Places, blanks: Chart['blanks']): Point[][] {
  if (blanks === 'span') return [places.filter(place => place !== undefined)];
  const runs: Point[][] = [[]];
  for (const place of places) {
    if (place) runs.at(-1)!.push(place);
    else runs.push([]);
  }
  return runs;
}

/** Through all points: straight, or as a curve that leaves each point in the direction of its neighbors. */
export function curve(points: readonly Point[], smooth: boolean): PathCommand[] {
  const start: PathCommand = ['M', points[0].x, points[0].y];
  if (!smooth || points.length < 3)
    return [start, ...points.slice(1).map(({ x, y }): PathCommand => ['L', x, y])];
  const mirrored = (end: Point, next: Point) => ({ x: 2 * end.x - next.x, y: 2 * end.y - next.y });
  const all = [mirrored(points[0], points[1]), ...points, mirrored(points.at(-1)!, points.at(-2)!)];
  return [
    start,
    ...points.slice(1).map((end, index): PathCommand => {
      const [before, from, , after] = all.slice(index, index + 4);
      return [
        'C',
        from.x + (end.x - before.x) / 6,
        from.y + (end.y - before.y) / 6,
        end.x - (after.x - from.x) / 6,
        end.y - (after.y - from.y) / 6,
        end.x,
        end.y,
      ];
    }),
  ];
}

export const paintAreas: GroupPainter = (group, frame, { brush, looks }) => {
  const { across, values: axis } = frame;
  const base = Math.min(Math.max(0, axis.scale!.min), axis.scale!.max);
  const spans: readonly (readonly (Span | undefined)[])[] = isStacked(group)
    ? stacks(group)
    : group.series.map(({ values }) => values.map(value => [base, value ?? base] as const));
  for (const [place, series] of group.series.entries()) {
    const pieces = spans[place];
    const edge = (end: 0 | 1) =>
      pieces.map((span, index) => {
        const [along, height] = [categoryAt(across, index), valueAt(axis, span?.[end] ?? base)];
        return axis.upright ? { x: along, y: height } : { x: height, y: along };
      });
    if (pieces.length < 2) continue;
    const points = [...edge(1), ...edge(0).reverse()];
    const paint = () => brush.polygon(points, looks.filled(group, series));
    brush.within(seriesName(series), paint, { points, isLine: false });
  }
};

function paintHighLow({ highLowLines }: ChartGroup, places: readonly Places[], { brush }: PaintTools): void {
  for (const index of places[0]?.keys() ?? []) {
    const points = places.flatMap(each => each[index] ?? []);
    const heights = points.map(({ y }) => y);
    if (points.length < 2) continue;
    const { x } = points[0];
    brush.line({ x, y: Math.min(...heights) }, { x, y: Math.max(...heights) }, highLowLines);
  }
}

/** From the first series, where a day opens, to the last one, where it closes. */
function paintUpDown(
  { upDownBars }: ChartGroup,
  places: readonly Places[],
  { across }: GroupFrame,
  { brush }: PaintTools,
): void {
  const [opening, closing] = [places[0], places.at(-1)];
  if (!upDownBars || !opening || opening === closing) return;
  const width = Math.abs(across.to - across.from) / across.count / (1 + upDownBars.gapWidth / 100);
  for (const [index, open] of opening.entries()) {
    const close = closing![index];
    if (!open || !close) continue;
    const height = Math.max(Math.abs(open.y - close.y), 0.75);
    const box = { x: open.x - width / 2, y: Math.min(open.y, close.y), width, height };
    brush.rect(box, close.y <= open.y ? upDownBars.up : upDownBars.down);
  }
}
