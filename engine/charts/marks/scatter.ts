// Points that have a number across and one upwards, and bubbles with a third one for their size.

import { valueAt } from '#charts/layout/plot.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { labelOf, paintDataLabel } from './data-labels.ts';
import { type GroupFrame, type GroupPainter, pointName } from './group-painter.ts';
import { type Places, paintSeries } from './lines.ts';
import { circle } from './markers.ts';

function pointsOf({ values, xValues }: ChartSeries, { across, values: axis }: GroupFrame): Places {
  return values.map((value, index) => {
    const x = xValues ? xValues[index] : index + 1;
    if (value === undefined || x === undefined) return undefined;
    return { x: valueAt(across, x), y: valueAt(axis, value) };
  });
}

export const paintScatter: GroupPainter = (group, frame, tools) => {
  for (const series of group.series) paintSeries(group, series, pointsOf(series, frame), tools);
};

/** The largest bubble is a quarter of the plot wide; the areas of all others are in proportion. */
export const paintBubbles: GroupPainter = (group, frame, { brush, looks, format, later }) => {
  const { across, values } = frame;
  const room = Math.min(Math.abs(across.to - across.from), Math.abs(values.to - values.from));
  const largest = Math.max(...group.series.flatMap(sizesOf), 0);
  const most = (room / 8) * (group.bubbleScale / 100);
  for (const series of group.series) {
    const sizes = sizesOf(series);
    for (const [index, place] of pointsOf(series, frame).entries()) {
      const radius = most * Math.sqrt(Math.max(sizes[index] ?? 0, 0) / (largest || 1));
      if (!place || radius === 0) continue;
      const paint = () => brush.path(circle(place, radius), looks.filled(group, series, index));
      brush.within(pointName(series, index), paint);
      const label = labelOf(series, { index, value: series.values[index]! }, format);
      if (label) later(() => paintDataLabel(brush, label, place));
    }
  }
};

const sizesOf = ({ sizes, values }: ChartGroup['series'][number]): number[] =>
  values.map((_, index) => (sizes ? (sizes[index] ?? 0) : 1));
