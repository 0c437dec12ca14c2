// Areas between the lines of their series, or down to the axis.
import { isStacked, type Span, shareOfPile, stacks } from '#charts/layout/data-ranges.ts';
import { crossedAt } from '#charts/layout/plot.ts';
import type { Point } from '#charts/paint/brush.ts';
import { thinned } from '#charts/paint/curve.ts';
import { labelOf, paintDataLabel } from './data-labels.ts';
import { paintErrorBars } from './error-bars.ts';
import { type GroupPainter, seriesName } from './group-painter.ts';
import { paintDropLines, pointAt, wayThrough } from './lines.ts';
import { paintTrendlines } from './trendlines.ts';
import { cutAtPlot, isInPlot } from './within-plot.ts';

/**
 * Builds one closed outline for each series from a pair of values per slot, then places labels,
 * error bars and trendlines by the same pairs. In a stacked group the pairs come from `stacks`;
 * otherwise each runs from the base to the value, and a missing value collapses to [base, base],
 * so the area falls to the axis there.
 */
export const paintAreas: GroupPainter = (group, frame, tools) => {
  const { brush, looks } = tools;
  const base = crossedAt(frame.across.axis.crosses, frame.values.scale!);
  const isPiled = isStacked(group);
  const spans: readonly (readonly (Span | undefined)[])[] = isPiled
    ? stacks(group)
    : group.series.map(({ values }) => values.map(value => [base, value ?? base] as const));
  for (const [place, series] of group.series.entries()) {
    const pieces = spans[place]!;
    const edge = (end: 0 | 1): Point[] =>
      wayThrough(
        pieces.map((span, index) => pointAt(index, span?.[end] ?? base, frame)),
        frame,
      ).filter(point => point !== undefined);
    // One slot gives no width to fill; such a series gets no labels or error bars either.
    if (pieces.length < 2) continue;
    const [upper, lower] = [edge(1), edge(0)];
    // The upper edge runs forwards and the lower one backwards, which closes the ring; with both
    // in the same direction the outline would cross itself.
    const points = frame.values.upright
      ? [...thinned(upper), ...thinned(lower).toReversed()]
      : [...upper, ...lower.reverse()];
    const paint = () => brush.polygon(points, looks.filled(group, series));
    const paintArea = () => brush.within(seriesName(series), paint, { points, isLine: false });
    cutAtPlot(points, frame, tools, paintArea, 0);
    for (const [index, value] of series.values.entries()) {
      const label =
        value !== undefined &&
        labelOf(group, series, { index, value, ...shareOfPile(group, index, value) }, tools);
      // A label stands at half the height of its own piece: a span of 10 to 30 puts it at 20.
      const span = pieces[index];
      const middle = label && span && pointAt(index, (span[0] + span[1]) / 2, frame);
      if (middle && isInPlot(middle, frame))
        tools.later(() => paintDataLabel(tools, label, { ...middle, anchor: middle }));
    }
    const alongOf = (index: number) => {
      const point = pointAt(index, base, frame);
      return point ? (frame.values.upright ? point.x : point.y) : Number.NaN;
    };
    // Error bars stand at the top of the piece, which in a pile is not the series' own value.
    paintErrorBars(series, frame, tools, { alongOf, heightOf: index => pieces[index]?.[1] });
    if (!isPiled) paintTrendlines(series, frame, tools);
  }
  if (!group.dropLines) return;
  const tops = spans.map(pieces => pieces.map((span, index) => pointAt(index, span?.[1], frame)));
  const { dropLines } = group;
  cutAtPlot(tops.flat(), frame, tools, () => paintDropLines(dropLines, tops, frame, tools));
};
