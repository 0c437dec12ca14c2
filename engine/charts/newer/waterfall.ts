// Waterfalls: bars that go on where the last one ended, up or down, and totals that stand on the ground.
import { fallSpans } from '#charts/layout/data-ranges.ts';
import { categoryAt, slotWidth, valueAt } from '#charts/layout/place-axis.ts';
import { gripsOf } from '#charts/marks/bars.ts';
import { labelOf, labelWithin, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type GroupPainter, pointName } from '#charts/marks/group-painter.ts';
import { fallLookOf } from '#charts/styles/fall-look.ts';

/**
 * Walks through each series and turns its spans into bars between two positions on the value axis.
 * A bar is drawn at once as an element of its own, its label is queued for later, and a connecting
 * line may run from its end to the next bar. An index without a span gets none of these.
 */
export const paintWaterfall: GroupPainter = (group, { across, values, name }, tools) => {
  const { brush, looks } = tools;
  // The gap is a percentage of the bar: a slot of 60 with a gap of 50 gives a bar of 40 and leaves
  // 20.
  const width = slotWidth(across) / (1 + group.gapWidth / 100);
  const [rising, falling] = gripsOf(values);
  for (const series of group.series) {
    const spans = fallSpans(series.values, group.totals);
    for (const [index, span] of spans.entries()) {
      if (!span) continue;
      const value = series.values[index]!;
      const middle = categoryAt(across, index);
      const [start, end] = [valueAt(values, span[0]), valueAt(values, span[1])];
      const bar = { x: middle - width / 2, y: Math.min(start, end), width, height: Math.abs(end - start) };
      const look = {
        ...fallLookOf(looks, group, series, index),
        ...series.look,
        ...series.points[index]?.look,
      };
      const isTotal = group.totals?.includes(index);
      const grip = isTotal ? undefined : value < 0 ? falling : rising;
      brush.within(pointName(series, index), () => brush.rect(bar, look), undefined, grip && { grip });
      const label = labelOf(group, series, { index, value }, tools);
      if (label) {
        const { position } = label.labels;
        const reach = label.block.height / 2 + 2;
        // Page y grows downward, so a bar with end <= start points up. With start 200, end 150 and
        // a label 10 high, reach is 7: the label's middle lies at 143, or at 157 for inEnd.
        const away = (end <= start ? -1 : 1) * (position === 'inEnd' ? -reach : reach);
        const y = position === 'ctr' ? (start + end) / 2 : end + away;
        const shown = position === 'ctr' || position === 'inEnd' ? labelWithin(label, bar) : label;
        // Waits until the plot is painted, so that neither later bars nor the axes cover the
        // label.
        tools.later(() => paintDataLabel(tools, shown, { x: middle, y, anchor: { x: middle, y } }));
      }
      // No line leads on from the last bar or into a gap.
      if (!group.seriesLines || !spans[index + 1]) continue;
      const next = categoryAt(across, index + 1) - width / 2;
      const line = () =>
        brush.line({ x: middle + width / 2, y: end }, { x: next, y: end }, group.seriesLines);
      brush.within(`${name}/seriesLines`, line);
    }
  }
};
