// The forms of slices: of a pie, of a ring, and of a solid pie that is seen from above at an angle.
import type { Point } from '#charts/paint/brush.ts';
import type { PathCommand } from '#types/scene.ts';

export interface Disc {
  readonly center: Point;
  readonly inner: number;
  readonly outer: number;
  /** Heights by widths: 1 for a pie that lies flat on the page. */
  readonly squash: number;
  /** The height of its rim. */
  readonly rim: number;
}

export interface Slice extends Disc {
  /** In degrees, clockwise from three o'clock. */
  readonly from: number;
  readonly to: number;
}

export function towards(
  { center, squash }: Pick<Disc, 'center' | 'squash'>,
  degrees: number,
  distance: number,
): Point {
  const angle = (degrees * Math.PI) / 180;
  return { x: center.x + Math.cos(angle) * distance, y: center.y + Math.sin(angle) * distance * squash };
}

/** Arcs in steps of at most two degrees, as fine as anybody sees. */
function arc(disc: Disc, radius: number, from: number, to: number): Point[] {
  const steps = Math.max(Math.ceil((to - from) / 2), 1);
  return Array.from({ length: steps + 1 }, (_, step) =>
    towards(disc, from + ((to - from) * step) / steps, radius),
  );
}

export function outlineOf(slice: Slice): Point[] {
  const { center, inner, outer, from, to } = slice;
  const inside = inner > 0 ? arc(slice, inner, from, to).reverse() : [center];
  return [...arc(slice, outer, from, to), ...inside];
}

const closed = (points: readonly Point[]): PathCommand[] => [
  ...points.map(({ x, y }, at): PathCommand => [at === 0 ? 'M' : 'L', x, y]),
  ['Z'],
];

/** The parts of a slice's rim that face the reader: those below its middle. */
export function wallsOf(slice: Slice): PathCommand[][] {
  const { from, to, outer, rim } = slice;
  return [-360, 0, 360].flatMap(turn => {
    const [start, end] = [Math.max(from, turn), Math.min(to, turn + 180)];
    if (end <= start) return [];
    const upper = arc(slice, outer, start, end);
    return [closed([...upper, ...upper.map(({ x, y }) => ({ x, y: y + rim })).reverse()])];
  });
}

/** Whether a box around the point at that distance from the middle lies wholly within the slice. */
export function fitsInside(
  slice: Slice,
  distance: number,
  { width, height }: { readonly width: number; readonly height: number },
): boolean {
  const middle = towards(slice, (slice.from + slice.to) / 2, distance);
  const corners = [-1, 1].flatMap(right => [-1, 1].map(down => [right, down] as const));
  return corners.every(([right, down]) => {
    const x = middle.x + (right * width) / 2 - slice.center.x;
    const y = (middle.y + (down * height) / 2 - slice.center.y) / slice.squash;
    const angle = ((((Math.atan2(y, x) * 180) / Math.PI - slice.from) % 360) + 360) % 360;
    const radius = Math.hypot(x, y);
    return radius <= slice.outer && radius >= slice.inner && angle <= slice.to - slice.from;
  });
}
