// How far trendlines go on beyond their data.
import { type DataPoint, fitTrend } from '#charts/fits/trend-fit.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { joined, type Span } from './data-ranges.ts';

/** The points of a series as its trendlines see them: categories count from 1, and dates by their `slots`. */
export function trendPoints(
  { values, xValues }: ChartSeries,
  slots?: readonly (number | undefined)[],
): DataPoint[] {
  const xOf = (index: number) => {
    if (xValues) return xValues[index];
    const slot = slots ? slots[index] : index;
    return slot === undefined ? undefined : slot + 1;
  };
  const points = values.flatMap((y, index) => {
    const x = xOf(index);
    return y === undefined || x === undefined ? [] : [{ x, y }];
  });
  return slots ? points.sort((one, other) => one.x - other.x) : points;
}

export interface Forecast {
  readonly across: Span;
  readonly values: Span;
}

/** What the trendlines of a series reach that go beyond its data; nothing without such. */
export function forecastOf(series: ChartSeries): Forecast | undefined {
  const longer = series.trendlines.filter(({ forward, backward }) => forward > 0 || backward > 0);
  if (longer.length === 0) return undefined;
  const points = trendPoints(series);
  const reached = longer.flatMap(trend => {
    const fit = fitTrend(points, trend);
    if (!fit) return [];
    const across: Span = [fit.from - trend.backward, fit.to + trend.forward];
    const ends = across.map(x => fit.at(x)).filter(y => y !== undefined);
    return ends.length > 0 ? [{ across, values: [Math.min(...ends), Math.max(...ends)] as const }] : [];
  });
  const across = joined(reached.map(each => each.across));
  const values = joined(reached.map(each => each.values));
  return across && values && { across, values };
}
