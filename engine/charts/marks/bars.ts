// Bars that stand or lie, beside each other or piled up.
import { isStacked, type Span, shareOfPile, stacks } from '#charts/layout/data-ranges.ts';
import { categoryAt, slotWidth, valueAt } from '#charts/layout/place-axis.ts';
import { crossedAt, type PlacedAxis } from '#charts/layout/plot.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { Grip } from '#charts/model/places.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import { labelOf, labelWithin, type PointLabel, paintDataLabel } from './data-labels.ts';
import { paintDenseBars, thinnestBar } from './dense-bars.ts';
import { paintErrorBars } from './error-bars.ts';
import { type GroupFrame, type GroupPainter, type PaintTools, pointName } from './group-painter.ts';
import { paintPictured } from './picture-bars.ts';
import { paintStackTotals } from './stack-totals.ts';
import { paintTrendlines } from './trendlines.ts';

/**
 * Paints one group of bars, from the place of each bar to the totals of the piles. Stacked groups
 * have their spans worked out once for the whole group, while the others grow their bars from a
 * common base. Lines between piles come first, then series by series the bars and error bars, with
 * trendlines where nothing is stacked, and the totals last. Bars and error bars share the same
 * functions for middle and end, which keeps them aligned. Data labels are worked out next to their
 * bar but handed to tools.later.
 */
export const paintBars: GroupPainter = (group, frame, tools) => {
  const { across, values } = frame;
  const spans = isStacked(group) ? stacks(group) : undefined;
  const { offsets, width } = barPlaces(group, slotWidth(across));
  // Where the first category stands above or right of the last, the bars of one category are turned as well.
  const direction = Math.sign(across.to - across.from) || 1;
  // Bars that are not stacked start where the category axis crosses, not at zero: with a crossing
  // at 10, a value of 4 gives the span [10, 4] and a falling bar.
  const base = crossedAt(across.axis.crosses, values.scale!);
  const middleOf = (place: number, index: number) => categoryAt(across, index) + direction * offsets[place]!;
  if (group.seriesLines && spans) paintSeriesLines(group, spans, width, middleOf, frame, tools);
  for (const [place, series] of group.series.entries()) {
    const spanOf = (index: number): Span | undefined => {
      const value = series.values[index];
      // A missing value gives no span, so its place stays empty instead of showing a bar of no
      // length.
      return value === undefined ? undefined : (spans?.[place][index] ?? [base, value]);
    };
    const along = (index: number) => middleOf(place, index);
    if (width < thinnestBar) paintDenseBars(group, series, spanOf, frame, tools);
    else paintSeriesBars(group, series, { along, spanOf, width }, frame, tools);
    // The far end of the piece, which in a pile is not the value itself; error bars must stand
    // there.
    const heightOf = (index: number) => spanOf(index)?.[1];
    paintErrorBars(series, frame, tools, { alongOf: along, heightOf });
    if (!spans) paintTrendlines(series, frame, tools);
  }
  if (tools.chart.stackTotals && group.grouping === 'stacked') paintStackTotals(group, frame, tools);
};

interface BarRow {
  /** The middle of each bar. */
  readonly along: (index: number) => number;
  readonly spanOf: (index: number) => Span | undefined;
  readonly width: number;
}

function paintSeriesBars(
  group: ChartGroup,
  series: ChartSeries,
  { along, spanOf, width }: BarRow,
  { values }: GroupFrame,
  tools: PaintTools,
): void {
  // Without grips both names are undefined, and the bars are painted all the same. Stacked
  // groupings other than 'stacked' have none.
  const [rising, falling] = isStacked(group) && group.grouping !== 'stacked' ? [] : gripsOf(values);
  for (const [index, value] of series.values.entries()) {
    const span = spanOf(index);
    if (value === undefined || !span) continue;
    const [from, to] = span;
    const bar = barBox(values, along(index), width, from, to);
    const look = tools.looks.filled(group, series, index);
    const paint = () =>
      paintPictured(tools.brush, { series, index, look, bar, upright: values.upright, isUp: to >= from });
    const grip = to >= from ? rising : falling;
    tools.brush.within(pointName(series, index), paint, undefined, grip && { grip });
    const label = labelOf(group, series, { index, value, ...shareOfPile(group, index, value) }, tools);
    if (!label) continue;
    const position = label.labels.position ?? (isStacked(group) ? 'ctr' : 'outEnd');
    const at = labelPlace(bar, position, values, to >= from, label);
    // Only a label inside its bar may turn white; one beyond the end stands on the background and
    // keeps its colour.
    const shown = position === 'outEnd' ? label : labelWithin(label, bar);
    tools.later(() => paintDataLabel(tools, shown, { ...at, anchor: at }));
  }
}

/** Those of bars above and below their base; a logarithm has none. */
export function gripsOf({ scale, from, to, upright }: PlacedAxis): readonly Grip[] {
  if (!scale || scale.logBase) return [];
  // Values per point along the axis, with a sign. An upright axis from 300 to 100 with a scale of
  // 0 to 50 gives -0.25: one point further down the page is a quarter less.
  const perPoint = (scale.max - scale.min) / (to - from);
  const sides = upright ? (['n', 's'] as const) : (['e', 'w'] as const);
  // Where values grow towards the other side, the ends change places.
  const isTurned = upright ? to > from : to < from;
  return (isTurned ? sides.toReversed() : sides).map(side => ({ side, perPoint }));
}

/** How far the middle of each series' bar stands from the middle of its category. */
function barPlaces(group: ChartGroup, slot: number): { offsets: readonly number[]; width: number } {
  const count = isStacked(group) ? 1 : group.series.length;
  const advance = 1 - (isStacked(group) ? 0 : group.overlap / 100);
  // The bars and the gap fill the slot exactly. Two series with an overlap of 50 and a gap of 100
  // in a slot of 100 give 100 / (1 + 0.5 + 1) = 40, with middles at -10 and 10.
  const width = slot / (1 + (count - 1) * advance + group.gapWidth / 100);
  const offsets = group.series.map((_, index) =>
    isStacked(group) ? 0 : (index - (count - 1) / 2) * width * advance,
  );
  return { offsets, width };
}

function barBox(values: PlacedAxis, middle: number, width: number, from: number, to: number): Box {
  // Sorting both ends keeps the length from going negative for falling bars and reversed axes.
  const [start, end] = [valueAt(values, from), valueAt(values, to)];
  const [low, length] = [Math.min(start, end), Math.abs(end - start)];
  return values.upright
    ? { x: middle - width / 2, y: low, width, height: length }
    : { x: low, y: middle - width / 2, width: length, height: width };
}

function labelPlace(
  bar: Box,
  position: string,
  { upright, axis }: PlacedAxis,
  isRising: boolean,
  { block, labels }: PointLabel,
): Point {
  const middle = { x: bar.x + bar.width / 2, y: bar.y + bar.height / 2 };
  if (position === 'ctr') return middle;
  // From about 45 degrees on, a label takes up room more like one standing on end, so its sides
  // are swapped.
  const isTurned = Math.abs(Math.sin(((labels.rotation ?? 0) * Math.PI) / 180)) > 0.7;
  const [width, height] = isTurned ? [block.height, block.width] : [block.width, block.height];
  const room = upright ? height / 2 + 2 : width / 2 + 3;
  const isUp = isRising !== axis.reversed;
  const isBase = position === 'inBase';
  // Up and right are where values rise; the base lies at the other end.
  const sign = isUp !== isBase ? 1 : -1;
  const inwards = position === 'outEnd' ? 1 : -1;
  // From the middle of the bar to that of the label. An upright bar 100 high with a label 12 high
  // has a room of 8: the reach is 58 beyond the end and 42 inside.
  const reach = (upright ? bar.height : bar.width) / 2 + inwards * room;
  return upright ? { ...middle, y: middle.y - sign * reach } : { ...middle, x: middle.x + sign * reach };
}

/** From the end of each piece to that of the same series in the next pile. */
function paintSeriesLines(
  { series, seriesLines }: ChartGroup,
  spans: readonly (readonly (Span | undefined)[])[],
  width: number,
  middleOf: (place: number, index: number) => number,
  { across, values, name }: GroupFrame,
  { brush }: PaintTools,
): void {
  // Signed, so that a line leaves a pile on the side of the next one even where categories run
  // backwards.
  const half = (Math.sign(across.to - across.from) * width) / 2;
  const at = (along: number, value: number): Point => {
    const height = valueAt(values, value);
    return values.upright ? { x: along, y: height } : { x: height, y: along };
  };
  brush.within(`${name}/seriesLines`, () => {
    for (const place of series.keys()) {
      for (const [index, piece] of spans[place]!.entries()) {
        const next = spans[place]![index + 1];
        // A missing piece breaks the line on both its sides, and the last pile has no next one.
        if (!piece || !next) continue;
        const [start, end] = [middleOf(place, index) + half, middleOf(place, index + 1) - half];
        brush.line(at(start, piece[1]), at(end, next[1]), seriesLines);
      }
    }
  });
}
