// Points that have a number across and one upwards, and bubbles with a third one for their size.
import { valueAt } from '#charts/layout/place-axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { labelOf, paintDataLabel } from './data-labels.ts';
import { paintErrorBars } from './error-bars.ts';
import { type GroupFrame, type GroupPainter, type PaintTools, pointName } from './group-painter.ts';
import { type Places, paintSeries } from './lines.ts';
import { circle } from './markers.ts';
import { paintTrendlines } from './trendlines.ts';

function pointsOf({ values, xValues }: ChartSeries, { across, values: axis }: GroupFrame): Places {
  return values.map((value, index) => {
    const x = xValues ? xValues[index] : index + 1;
    if (value === undefined || x === undefined) return undefined;
    return { x: valueAt(across, x), y: valueAt(axis, value) };
  });
}

function paintAround(series: ChartSeries, places: Places, frame: GroupFrame, tools: PaintTools): void {
  const alongOf = (index: number) => places[index]?.x ?? Number.NaN;
  paintErrorBars(series, frame, tools, { alongOf, heightOf: index => series.values[index] });
  paintTrendlines(series, frame, tools);
}

export const paintScatter: GroupPainter = (group, frame, tools) => {
  for (const series of group.series) {
    const places = pointsOf(series, frame);
    paintSeries(group, series, places, frame, tools);
    paintAround(series, places, frame, tools);
  }
};

/** The largest bubble is a quarter of the plot wide; all others are in proportion, by area or by width. */
export const paintBubbles: GroupPainter = (group, frame, tools) => {
  const { across, values, box } = frame;
  const room = Math.min(Math.abs(across.to - across.from), Math.abs(values.to - values.from));
  const largest = group.series.reduce(
    (most, series) => sizesOf(group, series).reduce((one, size) => Math.max(one, size), most),
    0,
  );
  const most = (room / 8) * (group.bubbleScale / 100);
  const shareOf = (size: number) => (group.isSizeWidth ? size / largest : Math.sqrt(size / largest));
  for (const series of group.series) {
    const sizes = sizesOf(group, series);
    const places = pointsOf(series, frame);
    for (const [index, place] of places.entries()) {
      const radius = largest > 0 ? most * shareOf(sizes[index] ?? 0) : 0;
      if (!place || radius === 0) continue;
      const paint = () => tools.brush.path(circle(place, radius), tools.looks.filled(group, series, index));
      tools.brush.clipped(box, () => tools.brush.within(pointName(series, index), paint));
      const label = labelOf(group, series, { index, value: series.values[index]! }, tools);
      if (!label) continue;
      const { block, labels } = label;
      const away = {
        r: { x: place.x + radius + 3, y: place.y, align: 'left' },
        l: { x: place.x - radius - 3, y: place.y, align: 'right' },
        t: { x: place.x, y: place.y - radius - block.height / 2 },
        b: { x: place.x, y: place.y + radius + block.height / 2 },
      } as const;
      const at = away[(labels.position ?? 'r') as keyof typeof away] ?? place;
      tools.later(() => paintDataLabel(tools, label, { ...at, anchor: place }));
    }
    paintAround(series, places, frame, tools);
  }
};

const sizesOf = ({ showsNegativeBubbles }: ChartGroup, { sizes, values }: ChartSeries): number[] =>
  values.map((_, index) => {
    const size = sizes ? (sizes[index] ?? 0) : 1;
    return showsNegativeBubbles ? Math.abs(size) : Math.max(size, 0);
  });
