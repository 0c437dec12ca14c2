// Pies and rings. A solid pie is seen from above at an angle, with its rim below.
import { wholePercents } from '#charts/layout/shares.ts';
import { labelOf } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Box } from '#types/scene.ts';
import { isOutside, paintPieLabels, type SliceLabel } from './pie-labels.ts';
import { type Disc, outlineOf, type Slice, towards, wallsOf } from './slices.ts';

/** Labels may need room around the pie unless its place was chosen by the person. */
export function paintPie(group: ChartGroup, box: Box, needsRoom: boolean, tools: PaintTools): void {
  // A ring paints each of its series, while a pie shows the first one alone.
  const isRing = group.kind === 'doughnut';
  // Slices come out of the outermost ring alone: those further in have no room to move.
  const rings = isRing
    ? group.series.map((series, at) => (at < group.series.length - 1 ? inPlace(series) : series))
    : group.series.slice(0, 1);
  // This is a percentage; 25 means that some slice stands a quarter of the radius away from the
  // middle, so the radius below has to shrink by 1.25.
  const widest = rings.reduce((most, series) => Math.max(most, widestExplosion(series)), 0);
  const { tilt, height = 100 } = tools.chart.view;
  // Held between 10 and 80 degrees, the tilt keeps the squash above zero, and fitsInside divides
  // by it.
  const angle = (Math.min(Math.max(tilt, 10), 80) * Math.PI) / 180;
  const squash = group.isSolid ? Math.sin(angle) : 1;
  // The rim is a share of the radius, so that it shrinks along with the pie. A tilt of 30 degrees
  // and a height of 100 give 0.22 * 0.87 = 0.19, and a squash of 0.5.
  const rimShare = group.isSolid ? 0.22 * Math.cos(angle) * (height / 100) : 0;
  // Across, the pie takes two radii; upwards it takes two squashed ones and the rim. With a box of
  // 400 by 300, a squash of 0.5 and a rim share of 0.19, the width decides: 200, or 160 if a slice
  // comes out by 25 percent.
  const fitting = Math.min(box.width / 2, box.height / (2 * squash + rimShare)) / (1 + widest / 100);
  const discOf = (radius: number): Disc => {
    const rim = radius * rimShare;
    // Half the rim lifts the middle, so that the face and the rim below it stand centered in the
    // box together.
    const center = { x: box.x + box.width / 2, y: box.y + (box.height - rim) / 2 };
    return { center, inner: 0, outer: radius, squash, rim };
  };
  const first = rings[0];
  const radius =
    isRing || !needsRoom || !first ? fitting : leavingRoom(group, first, discOf(fitting), box, tools);
  // Even in a tiny box the radius stays at 5 or more, which may reach beyond the box.
  const disc = discOf(Math.max(radius, 5));
  const hole = isRing ? disc.outer * (group.holeSize / 100) : 0;
  // Rings share the band outside the hole evenly, the first series innermost. An outer radius of
  // 100 with a hole of 50 percent and two series gives rings from 50 to 75 and from 75 to 100.
  const width = (disc.outer - hole) / Math.max(rings.length, 1);
  for (const [ring, series] of rings.entries()) {
    const inner = hole + width * ring;
    paintRing(group, series, { ...disc, inner, outer: inner + width }, tools);
  }
}

/**
 * Both the series' own explosion and those of its points must go, since explosionOf falls back
 * from one to the other.
 */
const inPlace = ({ explosion: _, ...series }: ChartSeries): ChartSeries => ({
  ...series,
  points: Object.fromEntries(
    Object.entries(series.points).map(([index, { explosion: _, ...point }]) => [index, point]),
  ),
});

/** How far a slice comes out, in percent of the radius. */
export const explosionOf = (series: ChartSeries, index: number): number =>
  Math.min(Math.max(series.points[index]?.explosion ?? series.explosion ?? 0, 0), 400);

/** Also of the slice that stands for those of a second plot. */
export const widestExplosion = (series: ChartSeries): number =>
  Object.keys(series.points).reduce(
    (most, index) => Math.max(most, explosionOf(series, Number(index))),
    explosionOf(series, -1),
  );

export interface PointSlice {
  /**
   * The place in the series' values, which looks and labels are found by. The slice that stands
   * for a second plot has the index just past the last value.
   */
  readonly index: number;
  readonly size: number;
  readonly slice: Slice;
}

/** The slices of a series, clockwise from twelve o'clock. A solid pie is turned as a whole. */
function slicesOf(group: ChartGroup, series: ChartSeries, disc: Disc, { chart }: PaintTools): PointSlice[] {
  // Missing and negative values count as zero. The same rule holds in labeled, so that shares
  // match the angles.
  const sizes = series.values.map(value => Math.max(value ?? 0, 0));
  const total = sizes.reduce((sum, size) => sum + size, 0);
  // Angles count from three o'clock, so 90 degrees less begins at twelve. Values of 1, 1 and 2 run
  // from -90 to 0, to 90 and to 270.
  let from = (group.isSolid ? chart.view.turn : group.firstSliceAngle) - 90;
  return sizes.flatMap((size, index) => {
    // Empty slices are dropped, but the others keep their index. A total that overflows or is not
    // a number leaves no slices at all.
    if (!(size > 0) || !Number.isFinite(total)) return [];
    const start = from;
    from += (size / total) * 360;
    // A slice moves along its own middle angle, and only its center changes: 25 percent of an
    // outer radius of 100 is 25.
    const moved = (disc.outer * explosionOf(series, index)) / 100;
    const center = towards(disc, (start + from) / 2, moved);
    return [{ index, size, slice: { ...disc, center, from: start, to: from } }];
  });
}

/** Tells each point's share, and its label. */
function labeled(
  group: ChartGroup,
  series: ChartSeries,
  slices: readonly PointSlice[],
  tools: PaintTools,
): SliceLabel[] {
  const sizes = series.values.map(value => Math.max(value ?? 0, 0));
  const total = sizes.reduce((sum, size) => sum + size, 0);
  // Worked out over all values, also those without a slice, so that the result can be read by the
  // point's index.
  const percents = wholePercents(sizes);
  return slices.flatMap(({ index, size, slice }) => {
    const shares = { share: size / total, wholePercent: percents?.[index] };
    const label = labelOf(group, series, { index, value: series.values[index]!, ...shares }, tools);
    return label ? [{ label, slice }] : [];
  });
}

/** The radius that is left when labels stand around the pie. */
function leavingRoom(
  group: ChartGroup,
  series: ChartSeries,
  disc: Disc,
  box: Box,
  tools: PaintTools,
): number {
  // Slices are laid out at the largest radius first. Their angles and shares do not depend on it,
  // so the labels found here also hold for the smaller pie.
  const labels = labeled(group, series, slicesOf(group, series, disc, tools), tools).filter(isOutside);
  const smallest = disc.outer * 0.45;
  // Every outside label may lower the radius further; the tightest one decides, down to the floor
  // of 45 percent.
  return labels.reduce((radius, { label, slice }) => {
    const { size } = label.labels.font;
    const angle = ((slice.from + slice.to) * Math.PI) / 360;
    const above = disc.outer - size * (label.labels.position === 'outEnd' ? 2.2 : 1.6);
    // A label at three or nine o'clock leans fully (1 and 0), one at twelve or six falls fully (0
    // and 1).
    const [leans, falls] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    const { height } = label.block;
    const reach = (box.height - disc.rim - height - falls * (height + size * 0.8)) / 2;
    // The floor of 0.3 keeps the division finite for a label straight beside the pie, which hardly
    // limits the height.
    const high = reach / Math.max(disc.squash * falls, 0.3);
    // With a box 400 wide, a label 60 wide at three o'clock and a font size of 10, 200 - 60 - 6 =
    // 134 is left.
    const beside = (box.width / 2 - label.block.width * leans - size * 0.6) / Math.max(leans, 0.3);
    return Math.max(Math.min(radius, above, beside, high), smallest);
  }, disc.outer);
}

function paintRing(group: ChartGroup, series: ChartSeries, disc: Disc, tools: PaintTools): void {
  const slices = slicesOf(group, series, disc, tools);
  paintSlices(group, series, slices, tools);
  const labels = labeled(group, series, slices, tools);
  // Labels are put off, so that rings painted after this one do not cover them.
  if (labels.length > 0) tools.later(() => paintPieLabels(labels, tools));
}

/**
 * Walls come first and faces second, so that no wall covers the face of a neighbor. The second pie
 * uses this too.
 */
export function paintSlices(
  group: ChartGroup,
  series: ChartSeries,
  slices: readonly PointSlice[],
  { brush, looks }: PaintTools,
): void {
  // What stands further back is painted first.
  const lowest = ({ slice }: PointSlice) => slice.center.y;
  for (const { index, slice } of slices.toSorted((one, other) => lowest(one) - lowest(other))) {
    // All slices of one disc share its rim, so the first flat one ends the loop.
    if (slice.rim <= 0) break;
    for (const wall of wallsOf(slice)) brush.path(wall, looks.filled(group, series, index), 'darkenLess');
  }
  for (const { index, slice } of slices) {
    const points = outlineOf(slice);
    const paint = () => brush.polygon(points, looks.filled(group, series, index));
    brush.within(pointName(series, index), paint, { points, isLine: false });
  }
}
