// Lines from a point to the values that it may have as well, with a short line across each end.
import { errorRange, spreadOf } from '#charts/fits/error-range.ts';
import { reachOf, valueAt } from '#charts/layout/place-axis.ts';
import type { PlacedAxis } from '#charts/layout/plot.ts';
import type { ChartSeries, ErrorBars } from '#charts/model/series.ts';
import { type GroupFrame, type PaintTools, seriesName } from './group-painter.ts';
import { isInPlot } from './within-plot.ts';

export interface BarAnchors {
  /** Where a point stands across its value axis. */
  readonly alongOf: (index: number) => number;
  /** The value from which its bar starts. */
  readonly heightOf: (index: number) => number | undefined;
}

/** Half of the line across an end. */
const capReach = 3;

export function paintErrorBars(
  series: ChartSeries,
  { across, values, box }: GroupFrame,
  { brush }: PaintTools,
  anchors: BarAnchors,
): void {
  for (const bars of series.errorBars) {
    const isAcross = bars.direction === 'x' && across.scale !== undefined;
    if (bars.direction === 'x' && !isAcross) continue;
    const name = `${seriesName(series)}/errorBars:${bars.direction}`;
    const numbers = isAcross ? (series.xValues ?? series.values.map((_, index) => index + 1)) : series.values;
    const spread = spreadOf(numbers);
    for (const index of series.values.keys()) {
      const value = isAcross ? numbers[index] : anchors.heightOf(index);
      const range = errorRange(bars, index, value, spread);
      if (!range || series.values[index] === undefined) continue;
      const along = isAcross ? reachOf(values, series.values[index]) : anchors.alongOf(index);
      paintBar(name, bars, range, isAcross ? across : values, along);
    }
  }

  /** Each is a place of its own: between them lie the points. */
  function paintBar(
    name: string,
    { line, hasCaps }: ErrorBars,
    range: readonly [number, number],
    axis: PlacedAxis,
    along: number,
  ): void {
    const { min, max } = axis.scale!;
    const at = (place: number, beside: number) =>
      axis.upright ? { x: along + beside, y: place } : { x: place, y: along + beside };
    const [start, end] = range.map(value => valueAt(axis, value)) as [number, number];
    if (range[1] < min || range[0] > max || !isInPlot(at(start, 0), { box })) return;
    brush.within(name, () => {
      brush.line(at(start, 0), at(end, 0), line);
      // An end beyond the axis isn't seen.
      for (const [value, place] of [
        [range[0], start],
        [range[1], end],
      ] as const) {
        if (hasCaps && value >= min && value <= max && start !== end) {
          brush.line(at(place, -capReach), at(place, capReach), line);
        }
      }
    });
  }
}
