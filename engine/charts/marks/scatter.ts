// Points that have a number across and one upwards, and bubbles with a third one for their size.
import { bubbleRadii } from '#charts/layout/bubble-sizes.ts';
import { reachOf } from '#charts/layout/place-axis.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { labelOf, paintDataLabel } from './data-labels.ts';
import { paintErrorBars } from './error-bars.ts';
import { type GroupFrame, type GroupPainter, type PaintTools, pointName } from './group-painter.ts';
import { type Places, paintSeries } from './lines.ts';
import { circle } from './markers.ts';
import { paintTrendlines } from './trendlines.ts';
import { isInPlot } from './within-plot.ts';

/**
 * The result has one entry for each value, undefined where a point is incomplete, so that an index
 * means the same point in places and in the series.
 */
function pointsOf({ values, xValues }: ChartSeries, { across, values: axis }: GroupFrame): Places {
  return values.map((value, index) => {
    // A series without numbers across counts 1, 2, 3. If it has them but one is missing, that
    // point is left out and not counted.
    const x = xValues ? xValues[index] : index + 1;
    if (value === undefined || x === undefined) return undefined;
    return { x: reachOf(across, x), y: reachOf(axis, value) };
  });
}

/** Behind the points, which can be pointed at in front of them. */
function paintErrors(series: ChartSeries, places: Places, frame: GroupFrame, tools: PaintTools): void {
  // A point without a place gets no number here, while heightOf passes on the value itself and not
  // its place.
  const alongOf = (index: number) => places[index]?.x ?? Number.NaN;
  paintErrorBars(series, frame, tools, { alongOf, heightOf: index => series.values[index] });
}

/**
 * Error bars lie behind the points of their series and trendlines in front, so these calls keep
 * their order.
 */
export const paintScatter: GroupPainter = (group, frame, tools) => {
  for (const series of group.series) {
    const places = pointsOf(series, frame);
    paintErrors(series, places, frame, tools);
    paintSeries(group, series, places, frame, tools);
    paintTrendlines(series, frame, tools);
  }
};

export const paintBubbles: GroupPainter = (group, frame, tools) => {
  const { across, values, box } = frame;
  // Either direction may run backwards, hence the absolute lengths. The shorter one is the measure
  // for bubbles.
  const room = Math.min(Math.abs(across.to - across.from), Math.abs(values.to - values.from));
  // Worked out for the whole group at once, as shares of room for each series. A share of 0.1 in a
  // room of 300 is a radius of 30.
  const radii = bubbleRadii(group);
  for (const series of group.series) {
    const places = pointsOf(series, frame);
    paintErrors(series, places, frame, tools);
    for (const [index, place] of places.entries()) {
      const radius = room * (radii.get(series)![index] ?? 0);
      // A point without a place or size gets neither bubble nor label.
      if (!place || radius === 0) continue;
      const paint = () => tools.brush.path(circle(place, radius), tools.looks.filled(group, series, index));
      // Bubbles near the edge are cut off at the plot's box.
      tools.brush.clipped(box, () => tools.brush.within(pointName(series, index), paint));
      const label = labelOf(group, series, { index, value: series.values[index]! }, tools);
      // The middle has to lie in the plot for a label, though part of a bubble outside may still
      // show.
      if (!label || !isInPlot(place, frame)) continue;
      const { block, labels } = label;
      // Labels at the sides keep 3 away from the bubble: a radius of 30 at x = 100 puts the right
      // one at 133.
      const away = {
        r: { x: place.x + radius + 3, y: place.y, align: 'left' },
        l: { x: place.x - radius - 3, y: place.y, align: 'right' },
        t: { x: place.x, y: place.y - radius - block.height / 2 },
        b: { x: place.x, y: place.y + radius + block.height / 2 },
      } as const;
      // Right is the default; a position not listed above puts the label on the bubble's middle.
      const at = away[(labels.position ?? 'r') as keyof typeof away] ?? place;
      tools.later(() => paintDataLabel(tools, label, { ...at, anchor: place }));
    }
    paintTrendlines(series, frame, tools);
  }
};
