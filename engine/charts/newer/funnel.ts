// Funnels: level bars around the middle of the plot, one below the other.
import { spanOf } from '#charts/layout/data-ranges.ts';
import { categoryAt, slotWidth } from '#charts/layout/place-axis.ts';
import { labelOf, labelWithin, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type GroupPainter, pointName } from '#charts/marks/group-painter.ts';

export const paintFunnel: GroupPainter = (group, { across, box }, tools) => {
  const { brush, looks } = tools;
  // The gap counts in percent of a bar's height: 100 leaves half of the slot to the bar.
  const height = slotWidth(across) / (1 + group.gapWidth / 100);
  for (const series of group.series) {
    const largest = spanOf(series.values)?.[1] ?? 0;
    // Widths are shares of the largest number, so without one above zero there is nothing to
    // divide by.
    if (largest <= 0) continue;
    const middle = box.x + box.width / 2;
    // Both ends move.
    const grip = { side: 'e', perPoint: (2 * largest) / box.width } as const;
    for (const [index, value] of series.values.entries()) {
      if (value === undefined) continue;
      // Numbers below zero get a bar without width but keep their slot and may have a label.
      const width = (Math.max(value, 0) / largest) * box.width;
      const y = categoryAt(across, index);
      const bar = { x: middle - width / 2, y: y - height / 2, width, height };
      const paint = () => brush.rect(bar, looks.filled(group, series, index));
      // Moving one end by a point changes the width by two: in a box 200 wide with a largest value
      // of 50, that is 0.5 per point.
      brush.within(pointName(series, index), paint, undefined, { grip });
      const label = labelOf(group, series, { index, value }, tools);
      if (!label) continue;
      const place = { x: middle, y, anchor: { x: middle, y } };
      tools.later(() => paintDataLabel(tools, labelWithin(label, bar), place));
    }
  }
};
