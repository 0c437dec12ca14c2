// A pie whose smallest slices stand in a second pie, or in a bar, beside it.

import { secondPoints } from '#charts/layout/second-plot.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { ChartGroup, SecondPie } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { paintPieLabels, type SliceLabel } from './pie-labels.ts';
import { explosionOf, type PointSlice, paintSlices, widestExplosion } from './pies.ts';
import { type Disc, towards } from './slices.ts';

export function paintSecondPie(group: ChartGroup, plan: SecondPie, box: Box, tools: PaintTools): void {
  const [series] = group.series;
  if (!series) return;
  // These indexes leave the first pie; their sum comes back to it as one common slice.
  const moved = new Set(secondPoints(series, plan));
  const sizeOf = (index: number) => Math.max(series.values[index] ?? 0, 0);
  const total = [...series.values.keys()].reduce((sum, index) => sum + sizeOf(index), 0);
  // Points without a size take no room in the second plot, so they are left out here, as they are
  // from the first pie below.
  const second = [...moved].filter(index => sizeOf(index) > 0);
  const rest = second.reduce((sum, index) => sum + sizeOf(index), 0);
  // Nothing is painted if no value is above zero or the sum overflows, since every angle is
  // divided by the total.
  if (!(total > 0 && Number.isFinite(total))) return;
  // One past the last value, so the common slice cannot be mistaken for a point of the series.
  const commonIndex = series.values.length;
  const { first, other } = placed(plan, box, 1 + widestExplosion(series) / 100);
  // Half the angle of the common slice, which lies evenly around three o'clock. If the rest is 25
  // of 100, it is 45: the slice runs from -45 to 45, and the others fill 45 to 315.
  const turn = (rest / total) * 180;
  const comeOut = (disc: Disc, index: number, angle: number): Disc => ({
    ...disc,
    center: towards(disc, angle, (disc.outer * explosionOf(series, index)) / 100),
  });
  // Lays the points out one after another from the angle top. The sizes are measured against
  // whole, so the first pie passes the total, to leave the common slice open, and the second
  // passes the rest, to fill its circle.
  const slicesFrom = (disc: Disc, top: number, whole: number, indexes: readonly number[]): PointSlice[] => {
    let from = top;
    return indexes.map(index => {
      const size = sizeOf(index);
      const start = from;
      from += (size / whole) * 360;
      return { index, size, slice: { ...comeOut(disc, index, (start + from) / 2), from: start, to: from } };
    });
  };
  const staying = [...series.values.keys()].filter(index => !moved.has(index) && sizeOf(index) > 0);
  const main = slicesFrom(first, turn, total, staying);
  // What stands beside the pie is one slice of it, which looks that way.
  const common = { ...comeOut(first, commonIndex, 0), from: -turn, to: turn };
  // The lines come first, so that the slices painted after them lie on top.
  paintLines(group, common, other, tools);
  if (rest > 0) paintSlices(group, series, [{ index: commonIndex, size: rest, slice: common }], tools);
  paintSlices(group, series, main, tools);
  // Shares are of the whole series even for points in the second plot, so 5 of a total of 100 is
  // 0.05 although it may fill half of that plot.
  const labelFor = (index: number, size: number, category?: string) => {
    const facts = { index, value: size, share: size / total, ...(category && { category }) };
    return labelOf(group, series, facts, tools);
  };
  const labels = [...main, ...(rest > 0 ? [{ index: commonIndex, size: rest, slice: common }] : [])];
  // The bar paints its pieces and labels them itself; slices of a second pie join the labels of
  // the first.
  if (plan.form === 'bar') paintBar(group, series, second, rest, other, tools, labelFor);
  else {
    // With a rest of 0 there are no slices to lay out, and the 1 merely keeps the divisor above
    // zero.
    const slices = slicesFrom(other, -90, rest || 1, second);
    paintSlices(group, series, slices, tools);
    labels.push(...slices);
  }
  const shown = labels.flatMap(({ index, size, slice }): SliceLabel[] => {
    const label = labelFor(index, size, index === commonIndex ? tr('Other') : undefined);
    return label ? [{ label, slice }] : [];
  });
  if (shown.length > 0) tools.later(() => paintPieLabels(shown, tools));
}

/** Both plots side by side, as large as the box allows; slices may reach `reach` times as far as their pie. */
function placed(
  { size, gapWidth }: SecondPie,
  box: Box,
  reach: number,
): { readonly first: Disc; readonly other: Disc } {
  const share = size / 100;
  // The gap is a percentage of the second plot's radius, given here in radii of the first.
  const gap = (gapWidth / 100) * share;
  // Across stand two radii of the first pie, two of the second and the gap; upwards the larger
  // plot decides. Size 75 and gap 100 make 4.25 radii, so a box of 425 by 300 gives 100, and 92
  // after the margin of 8 percent.
  const radius = Math.min(box.width / (2 + 2 * share + gap), box.height / 2 / Math.max(share, 1)) * 0.92;
  const width = radius * (2 + 2 * share + gap);
  const left = box.x + (box.width - width) / 2;
  const y = box.y + box.height / 2;
  // The radius is divided by reach, so that a slice that comes out furthest ends where the full
  // radius would: 92 at a reach of 1.25 becomes 73.6.
  const disc = (x: number, outer: number): Disc => ({
    center: { x, y },
    inner: 0,
    outer: outer / reach,
    squash: 1,
    rim: 0,
  });
  return {
    first: disc(left + radius, radius),
    other: disc(left + width - radius * share, radius * share),
  };
}

function paintLines(
  { seriesLines }: ChartGroup,
  common: Disc & { readonly from: number; readonly to: number },
  other: Disc,
  { brush }: PaintTools,
): void {
  if (!seriesLines) return;
  // The upper edge of the common slice is joined to the top of the second plot and the lower edge
  // to its bottom. This fits both forms, as the bar is also two radii high.
  const ends: [Point, Point][] = [
    [towards(common, common.from, common.outer), { x: other.center.x, y: other.center.y - other.outer }],
    [towards(common, common.to, common.outer), { x: other.center.x, y: other.center.y + other.outer }],
  ];
  for (const [from, to] of ends) brush.line(from, to, seriesLines);
}

function paintBar(
  group: ChartGroup,
  series: ChartSeries,
  indexes: readonly number[],
  total: number,
  { center, outer }: Disc,
  tools: PaintTools,
  labelFor: (index: number, size: number) => ReturnType<typeof labelOf>,
): void {
  // The bar is one radius wide and two high, centered where the second pie would stand.
  const width = outer;
  let y = center.y - outer;
  for (const index of indexes) {
    const size = series.values[index] ?? 0;
    // The heights add up to the whole bar: with a radius of 40, a piece of 3 out of 12 is 20 high.
    const height = (size / total) * 2 * outer;
    const piece = { x: center.x - width / 2, y, width, height };
    tools.brush.within(pointName(series, index), () =>
      tools.brush.rect(piece, tools.looks.filled(group, series, index)),
    );
    const label = labelFor(index, size);
    // Fixed before y moves on, because the label is painted later and must not see the y of
    // another piece.
    const middle = { x: center.x, y: y + height / 2 };
    if (label) tools.later(() => paintDataLabel(tools, label, { ...middle, anchor: middle }));
    y += height;
  }
}
