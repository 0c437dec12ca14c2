// Which slices of a pie stand in the plot beside it.
import type { SecondPie } from '#charts/model/chart.ts';
import { type ChartSeries, numberOfPoint } from '#charts/model/series.ts';

/** Which points stand in the second plot. */
export function secondPoints(
  series: Pick<ChartSeries, 'values' | 'numbers'>,
  { split, at, points }: SecondPie,
): number[] {
  const { values } = series;
  const all = [...values.keys()];
  const total = values.reduce<number>((sum, value) => sum + Math.max(value ?? 0, 0), 0);
  const isBelow = (limit: number) => all.filter(index => (values[index] ?? 0) < limit);
  switch (split) {
    case 'cust':
      return all.filter(index => points.includes(numberOfPoint(series, index)));
    case 'val':
      return isBelow(at ?? 0);
    case 'percent':
      return isBelow(((at ?? 10) / 100) * total);
    default:
      return all.slice(all.length - Math.min(Math.ceil(at ?? all.length / 3), all.length));
  }
}
