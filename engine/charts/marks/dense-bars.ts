// Bars that are thinner than a screen shows: what of a series falls on one hair's breadth is one bar.
import { categoryAt, valueAt } from '#charts/layout/place-axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { type GroupFrame, type PaintTools, seriesName } from './group-painter.ts';

/** In points. */
export const thinnestBar = 0.15;
/**
 * In points as well. Bars whose middles round to the same multiple of this are merged: 9.9 and
 * 10.1 both give 40.
 */
const breadth = 0.25;

export function paintDenseBars(
  group: ChartGroup,
  series: ChartSeries,
  spanOf: (index: number) => readonly [from: number, to: number] | undefined,
  { across, values }: GroupFrame,
  { brush, looks }: PaintTools,
): void {
  // Keyed by that multiple. `low` and `high` are places on the drawing, not values, so an axis
  // that runs backwards needs no care here.
  const reached = new Map<number, { low: number; high: number }>();
  for (const index of series.values.keys()) {
    const span = spanOf(index);
    const place = Math.round(categoryAt(across, index) / breadth);
    if (!span || !Number.isFinite(place)) continue;
    const ends = [valueAt(values, span[0]), valueAt(values, span[1])] as const;
    const known = reached.get(place);
    // For the first bar of a column `ends[0]` stands in for what isn't known yet. It is among the
    // arguments already, so it changes nothing.
    const low = Math.min(ends[0], ends[1], known?.low ?? ends[0]);
    const high = Math.max(ends[0], ends[1], known?.high ?? ends[0]);
    if (known) Object.assign(known, { low, high });
    else reached.set(place, { low, high });
  }
  const { fill } = looks.filled(group, series);
  brush.within(seriesName(series), () => {
    for (const [place, { low, high }] of reached) {
      // Half a step back puts the column around its place: 40 covers 9.875 to 10.125, and
      // neighbours touch without a gap.
      const [along, length] = [(place - 0.5) * breadth, high - low];
      const box = values.upright
        ? { x: along, y: low, width: breadth, height: length }
        : { x: low, y: along, width: length, height: breadth };
      brush.rect(box, fill ? { fill } : {});
    }
  });
}
