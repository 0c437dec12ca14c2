// Pies and rings. A solid pie is seen from above at an angle, with its rim below.

import { wholePercents } from '#charts/layout/shares.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Box, PathCommand } from '#types/scene.ts';
import { labelOf, type PointLabel, paintDataLabel } from './data-labels.ts';
import { type PaintTools, pointName } from './group-painter.ts';

/**
 * Paints a group of series as one pie or as nested rings, fitted into a box. The radius, squash
 * and rim are worked out once for the group, and each series then becomes a disc cut into slices
 * whose angles follow on from each other. One conversion from angle and distance to a point serves
 * outlines, rims, pulled-out slices and labels, so all of them share the same squash. Rims are
 * painted before the faces, and labels are handed to `later` instead of being painted with their
 * slices.
 */
interface Disc {
  readonly center: Point;
  readonly inner: number;
  readonly outer: number;
  /** Heights by widths: 1 for a pie that lies flat on the page. */
  readonly squash: number;
  /** The height of its rim. */
  readonly rim: number;
}

interface Slice extends Disc {
  /** In degrees, clockwise from three o'clock. */
  readonly from: number;
  /**
   * Runs on past 360 instead of wrapping, so `to - from` is the slice's sweep.
   */
  readonly to: number;
}

/** Labels may need room around the pie unless its place was chosen by the person. */
export function paintPie(group: ChartGroup, box: Box, needsRoom: boolean, tools: PaintTools): void {
  const isRing = group.kind === 'doughnut';
  // A pie shows its first series only, while a ring chart gives every series a ring.
  const rings = isRing ? group.series : group.series.slice(0, 1);
  const labelRoom = isRing || !needsRoom ? 0 : outsideRoom(rings[0], tools);
  const widest = Math.max(
    ...rings.flatMap(series => series.values.map((_, index) => explosionOf(series, index))),
    0,
  );
  // The sine of the tilt flattens the circle: 30 degrees gives 0.5. The floor of 0.2 keeps a
  // nearly level view from squeezing the pie to a line.
  const squash = group.isSolid ? Math.max(Math.sin((tools.view.tilt * Math.PI) / 180), 0.2) : 1;
  const rimShare = group.isSolid ? 0.18 : 0;
  // The height must hold the squashed disc and its rim. With a squash of 0.5, a box 118 high
  // allows a radius of 118 / 1.18 = 100.
  const fitting = Math.min(box.width / 2, box.height / (2 * squash + rimShare));
  // Leaves space for the slice pulled out furthest: if 100 fits and the widest explosion is 25,
  // the radius is 80 and that slice moves by 20, reaching 100 again.
  const radius = Math.max(fitting - labelRoom, 5) / (1 + widest / 100);
  const rim = radius * rimShare;
  const hole = isRing ? radius * (group.holeSize / 100) : 0;
  const width = (radius - hole) / Math.max(rings.length, 1);
  // Raised by half the rim, so that disc and rim together are centred in the box.
  const center = { x: box.x + box.width / 2, y: box.y + (box.height - rim) / 2 };
  for (const [ring, series] of rings.entries()) {
    // The first series gets the innermost ring.
    const inner = hole + width * ring;
    paintRing(group, series, { center, inner, outer: inner + width, squash, rim }, tools);
  }
}

/**
 * In percent of the outer radius; a point's own setting wins over that of its series, and both are
 * held between 0 and 400.
 */
const explosionOf = (series: ChartSeries, index: number) =>
  Math.min(Math.max(series.points[index]?.explosion ?? series.explosion ?? 0, 0), 400);

/**
 * Without a slice, as when room is reserved before any slice exists, best fit counts as outside.
 */
const isOutside = ({ labels, text }: PointLabel, tools: PaintTools, slice: Slice | undefined) => {
  if (labels.position === 'outEnd') return true;
  if (labels.position === 'ctr' || labels.position === 'inEnd') return false;
  // Best fit: inside where the slice has room.
  return !slice || !fitsInside(text, labels.font.size, tools.brush.widthOf(text, labels.font), slice);
};

function fitsInside(text: string, size: number, width: number, slice: Slice): boolean {
  const { inner, outer, squash, from, to } = slice;
  // The slice's breadth at 0.7 of its radius: a quarter of a flat pie with radius 100 gives 140 *
  // sin 45°, about 99. Sweeps stop at 180 because the sine would shrink again beyond a half
  // circle.
  const chord = 2 * outer * 0.7 * squash * Math.sin((Math.min(to - from, 180) * Math.PI) / 360);
  return width < outer - inner && width * 0.8 < chord && size * text.split('\n').length < chord;
}

/** What labels around the pie take from its radius. */
function outsideRoom(series: ChartSeries | undefined, tools: PaintTools): number {
  const labels = (series?.values ?? []).flatMap((value, index) => {
    // Empty and zero values ask for no room. The real shares are not worked out yet, so 0.1 stands
    // in for each.
    const label = series && value && labelOf(series, { index, value, share: 0.1 }, tools.format);
    return label && isOutside(label, tools, undefined) ? [label.labels] : [];
  });
  if (labels.length === 0) return 0;
  // The first outside label decides for all: at font size 10 it takes 22 for `outEnd`, else 16.
  return labels[0].font.size * (labels[0].position === 'outEnd' ? 2.2 : 1.6);
}

function paintRing(group: ChartGroup, series: ChartSeries, disc: Disc, tools: PaintTools): void {
  const { brush, looks, format, later } = tools;
  const sizes = series.values.map(value => Math.max(value ?? 0, 0));
  const total = sizes.reduce((sum, size) => sum + size, 0);
  // Nothing to divide the circle by, so the ring stays empty.
  if (total <= 0) return;
  const percents = wholePercents(sizes);
  // Slice angles count from twelve o'clock, but drawing angles from three, hence the quarter turn
  // back.
  let from = group.firstSliceAngle - 90;
  const slices = sizes.flatMap((size, index) => {
    // Dropped slices leave gaps in the list, so each slice carries its own `index` for names,
    // looks and percents.
    if (size === 0) return [];
    const start = from;
    from += (size / total) * 360;
    const moved = (disc.outer * explosionOf(series, index)) / 100;
    // Pulling a slice out shifts its centre along its middle angle; the shape itself stays the
    // same.
    const center = towards(disc, (start + from) / 2, moved);
    return [{ index, size, slice: { ...disc, center, from: start, to: from } }];
  });
  if (disc.rim > 0) {
    // What stands further back is painted first.
    const lowest = ({ slice }: (typeof slices)[number]) => slice.center.y;
    // Sorts a copy, so the faces below still follow the order of the values.
    for (const { index, slice } of slices.toSorted((one, other) => lowest(one) - lowest(other))) {
      for (const wall of wallsOf(slice)) brush.path(wall, looks.filled(group, series, index), 'darkenLess');
    }
  }
  for (const { index, size, slice } of slices) {
    const edge = outlineOf(slice);
    // The closing `Z` has no coordinates and is left out.
    const points = edge.flatMap(([, x, y]) => (x === undefined || y === undefined ? [] : [{ x, y }]));
    const paint = () => brush.path(edge, looks.filled(group, series, index));
    brush.within(pointName(series, index), paint, { points, isLine: false });
    const shares = { share: size / total, wholePercent: percents?.[index] };
    const label = labelOf(series, { index, value: size, ...shares }, format);
    if (label)
      later(() => brush.within(`${pointName(series, index)}/label`, () => paintLabel(label, slice, tools)));
  }
}

function paintLabel(label: PointLabel, slice: Slice, tools: PaintTools): void {
  const { inner, outer, from, to, rim } = slice;
  const { font, position } = label.labels;
  const middle = (from + to) / 2;
  // Ring labels stay in the middle of their band, whatever position they ask for.
  if (inner > 0 || !isOutside(label, tools, slice)) {
    const radius = inner > 0 ? (inner + outer) / 2 : outer * (position === 'inEnd' ? 0.8 : 0.62);
    paintDataLabel(tools.brush, label, towards(slice, middle, radius));
    return;
  }
  const angle = (middle * Math.PI) / 180;
  const place = towards(slice, middle, outer);
  const lines = label.text.split('\n').length;
  const away = font.size * (0.4 + 0.6 * lines);
  const leans = Math.cos(angle);
  const align = leans > 0.3 ? 'left' : leans < -0.3 ? 'right' : 'center';
  // In the lower half the rim hangs below the edge, so the label has to clear it too.
  const y = place.y + Math.sin(angle) * away + (Math.sin(angle) > 0 ? rim : 0);
  paintDataLabel(tools.brush, label, { x: place.x + leans * font.size * 0.5, y, align });
}

function towards(
  { center, squash }: Pick<Disc, 'center' | 'squash'>,
  degrees: number,
  distance: number,
): Point {
  const angle = (degrees * Math.PI) / 180;
  // Only the vertical part is squashed. As y grows downwards, growing angles run clockwise.
  return { x: center.x + Math.cos(angle) * distance, y: center.y + Math.sin(angle) * distance * squash };
}

/** Arcs in steps of at most two degrees, as fine as anybody sees. */
function arc(disc: Disc, radius: number, from: number, to: number): Point[] {
  const steps = Math.max(Math.ceil((to - from) / 2), 1);
  // Both ends are included: 90 degrees make 45 steps and 46 points.
  return Array.from({ length: steps + 1 }, (_, step) =>
    towards(disc, from + ((to - from) * step) / steps, radius),
  );
}

const closed = (points: readonly Point[]): PathCommand[] => [
  ...points.map(({ x, y }, at): PathCommand => [at === 0 ? 'M' : 'L', x, y]),
  ['Z'],
];

function outlineOf(slice: Slice): PathCommand[] {
  const { center, inner, outer, from, to } = slice;
  // The inner arc runs backwards so that the outline does not cross itself; without a hole it
  // shrinks to the centre.
  const inside = inner > 0 ? arc(slice, inner, from, to).reverse() : [center];
  return closed([...arc(slice, outer, from, to), ...inside]);
}

/** The parts of a slice's rim that face the reader: those below its middle. */
function wallsOf(slice: Slice): PathCommand[][] {
  const { from, to, outer, rim } = slice;
  // Angles from 0 to 180 lie below the middle, as do the same ranges one turn earlier and later. A
  // slice from 90 to 400 thus gets two walls, 90 to 180 and 360 to 400.
  return [-360, 0, 360].flatMap(turn => {
    const [start, end] = [Math.max(from, turn), Math.min(to, turn + 180)];
    if (end <= start) return [];
    const upper = arc(slice, outer, start, end);
    return [closed([...upper, ...upper.map(({ x, y }) => ({ x, y: y + rim })).reverse()])];
  });
}
