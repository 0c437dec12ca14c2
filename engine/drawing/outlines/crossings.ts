// Where outlines cross, and how segments are cut there.
import { cubicAt, subCubic } from './cubic.ts';
import {
  between,
  type Cubic,
  distance,
  isSamePoint,
  line,
  type Outline,
  type OutlineSegment,
  type Point,
  rounded,
} from './outline.ts';

/** A crossing on one segment. */
export interface OutlineCut {
  /** The part of the segment that counts as straight there. */
  readonly t0: number;
  /**
   * Equal to `t0` in a cut at the very end of a curve, where both are 0 or both are 1.
   */
  readonly t1: number;
  /** How far along that part, from 0 to 1. */
  readonly s: number;
  /**
   * Whole EMU, and shared by both segments, so it can lie slightly off either of them.
   */
  readonly point: Point;
  /** The same crossing has the same id in both outlines. */
  readonly id: number;
}

/** For each loop and each of its segments. */
export type Cuts = readonly (readonly OutlineCut[])[][];

/**
 * `s` is the share of the way along the first segment, `u` along the second.
 */
interface Hit {
  readonly s: number;
  readonly u: number;
  readonly point: Point;
}

const cross = (ax: number, ay: number, bx: number, by: number) => ax * by - ay * bx;
/**
 * Division leaves tiny errors; without this allowance a crossing right at an end could be lost.
 */
const slack = 1e-12;
const isWithin = (share: number) => share >= -slack && share <= 1 + slack;

/** Where two straight segments cross. */
export function segmentIntersection(p1: Point, p2: Point, p3: Point, p4: Point): Hit | undefined {
  const [d1x, d1y, d2x, d2y] = [p2.x - p1.x, p2.y - p1.y, p4.x - p3.x, p4.y - p3.y];
  const den = cross(d1x, d1y, d2x, d2y);
  // Parallel segments, and those without length, have no single crossing; `spanHits` looks further
  // at those that overlap.
  if (den === 0) return undefined;
  // Solves p1 + s·d1 = p3 + u·d2; the cross product with one direction removes its unknown. From
  // (0,0) to (10,0) and from (4,-2) to (4,6), `den` is 80, `s` 32/80 = 0.4 and `u` 20/80 = 0.25,
  // which gives (4,0).
  const s = cross(p3.x - p1.x, p3.y - p1.y, d2x, d2y) / den;
  const u = cross(p3.x - p1.x, p3.y - p1.y, d1x, d1y) / den;
  return isWithin(s) && isWithin(u) ? { s, u, point: between(p1, p2, s) } : undefined;
}

/** The same; of two that lie on one line, the ends of each that lie on the other. */
export function spanHits(p1: Point, p2: Point, p3: Point, p4: Point): readonly Hit[] {
  const crossing = segmentIntersection(p1, p2, p3, p4);
  if (crossing) return [crossing];
  // `along` divides by the squared length, which must not be zero.
  if (isSamePoint(p1, p2) || isSamePoint(p3, p4)) return [];
  const offLine = Math.abs(cross(p3.x - p1.x, p3.y - p1.y, p2.x - p1.x, p2.y - p1.y));
  if (offLine > 1e-9 * distance(p1, p2) ** 2) return [];
  const along = (from: Point, to: Point, { x, y }: Point) =>
    ((x - from.x) * (to.x - from.x) + (y - from.y) * (to.y - from.y)) / distance(from, to) ** 2;
  // On one axis, 0 to 10 and 4 to 14 overlap from 4 to 10: p3 has `s` 0.4 and stays, p4 has 1.4
  // and goes, p1 has `u` -0.4 and goes, p2 has 0.6 and stays. Equal ends come out twice; `cut`
  // drops the repeat.
  return [
    { s: along(p1, p2, p3), u: 0, point: p3 },
    { s: along(p1, p2, p4), u: 1, point: p4 },
    { s: 0, u: along(p3, p4, p1), point: p1 },
    { s: 1, u: along(p3, p4, p2), point: p2 },
  ].filter(({ s, u }) => isWithin(s) && isWithin(u));
}

interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/**
 * A curve stays within the hull of its four points, so this box may be too large but never too
 * small.
 */
function boundsOf(segment: OutlineSegment): Bounds {
  const points = segment.kind === 'line' ? [] : [segment.c1, segment.c2];
  const all = [segment.from, segment.to, ...points];
  const [xs, ys] = [all.map(({ x }) => x), all.map(({ y }) => y)];
  return {
    left: Math.min(...xs),
    top: Math.min(...ys),
    right: Math.max(...xs),
    bottom: Math.max(...ys),
  };
}

/**
 * Equality counts, since the box of a level or upright line has no height or width.
 */
const touch = (one: Bounds, other: Bounds) =>
  one.left <= other.right && other.left <= one.right && one.top <= other.bottom && other.top <= one.bottom;

interface Span {
  readonly t0: number;
  readonly t1: number;
  readonly from: Point;
  readonly to: Point;
}

/**
 * Ends the recursion where the tolerance is too small for a part to count as short.
 */
const mostHalvings = 24;

/** A curve near a box as short parts that count as straight. */
export function spansNear(segment: OutlineSegment, box: Bounds, tolerance: number): readonly Span[] {
  if (segment.kind === 'line') return [{ t0: 0, t1: 1, from: segment.from, to: segment.to }];
  // Halves the curve and drops halves whose box misses the other box, so only the stretches that
  // can meet it are refined.
  const within = (t0: number, t1: number, depth: number): readonly Span[] => {
    const part = subCubic(segment, t0, t1);
    if (!touch(boundsOf(part), box)) return [];
    if (depth === mostHalvings || isShort(part, tolerance))
      return [{ t0, t1, from: rounded(part.from), to: rounded(part.to) }];
    const middle = (t0 + t1) / 2;
    return [...within(t0, middle, depth + 1), ...within(middle, t1, depth + 1)];
  };
  return within(0, 1, 0);
}

/**
 * The chord alone would not do: a loop whose ends nearly meet has a short chord, but its control
 * points lie far out, which the length of the hull shows.
 */
function isShort({ from, c1, c2, to }: Cubic, tolerance: number): boolean {
  const hull = distance(from, c1) + distance(c1, c2) + distance(c2, to);
  return distance(from, to) < tolerance && hull < 2 * tolerance;
}

/** Numbers crossings; those that lie on neighboring whole EMU are one. */
class Crossings {
  readonly #known = new Map<string, { readonly id: number; readonly point: Point }>();

  /**
   * The first point found at a place stands for its neighbors: after (10,10), a hit at (11,9) gets
   * the id and the point of (10,10), while (12,10) gets its own. The exact place is tried first.
   */
  at(point: Point): { readonly id: number; readonly point: Point } {
    const { x, y } = rounded(point);
    for (const dx of [0, -1, 1])
      for (const dy of [0, -1, 1]) {
        const near = this.#known.get(`${x + dx} ${y + dy}`);
        if (near) return near;
      }
    const made = { id: this.#known.size + 1, point: { x, y } };
    this.#known.set(`${x} ${y}`, made);
    return made;
  }
}

interface Placed {
  readonly segment: OutlineSegment;
  readonly box: Bounds;
  /**
   * Filled by `cut` while pairs are compared; the nesting by loop and segment stays, so the result
   * can be read by the same indexes.
   */
  readonly cuts: OutlineCut[];
}

function placed({ loops }: Outline): Placed[][] {
  return loops.map(loop => loop.map(segment => ({ segment, box: boundsOf(segment), cuts: [] })));
}

const cutsOf = (loops: readonly (readonly Placed[])[]): Cuts =>
  loops.map(loop => loop.map(({ cuts }) => cuts));

/** The crossings between two outlines, as cuts of both. */
export function crossingsBetween(one: Outline, other: Outline): readonly [Cuts, Cuts] {
  const [first, second] = [placed(one), placed(other)];
  // One numbering for all pairs, so that ids agree across both outlines.
  const crossings = new Crossings();
  const tolerances = [one.tolerance, other.tolerance] as const;
  for (const a of first.flat()) for (const b of second.flat()) findCrossings(a, b, tolerances, crossings);
  return [cutsOf(first), cutsOf(second)];
}

/** Where an outline crosses or touches itself; that neighbors meet in their common point is no crossing. */
export function ownCrossings(outline: Outline): Cuts {
  const loops = placed(outline);
  const crossings = new Crossings();
  const all = loops.flat();
  // The last segment of a loop is followed by its first.
  const next = new Map(loops.flatMap(loop => loop.map((each, at) => [each, loop[(at + 1) % loop.length]])));
  for (const [at, a] of all.entries())
    for (const b of all.slice(at + 1)) {
      // In a loop of two segments each follows the other, so both of their common points are
      // joints.
      const joints = [
        ...(next.get(a) === b ? [a.segment.to] : []),
        ...(next.get(b) === a ? [b.segment.to] : []),
      ];
      findCrossings(a, b, [outline.tolerance, outline.tolerance], crossings, joints);
    }
  return cutsOf(loops);
}

function findCrossings(
  a: Placed,
  b: Placed,
  [toleranceA, toleranceB]: readonly [number, number],
  crossings: Crossings,
  joints: readonly Point[] = [],
): void {
  if (!touch(a.box, b.box)) return;
  // Curves on top of each other would give hits all along their length, so only their ends are
  // cut, each with its own `t` of 0 or 1.
  if (runsAlong(a.segment, b.segment)) {
    for (const each of [a, b])
      for (const [t, end] of [each.segment.from, each.segment.to].entries())
        cut(each, { t0: t, t1: t }, 0, crossings.at(end));
    return;
  }
  const others = spansNear(b.segment, a.box, toleranceB);
  for (const one of spansNear(a.segment, b.box, toleranceA))
    for (const other of others)
      for (const { s, u, point } of spanHits(one.from, one.to, other.from, other.to)) {
        // Rounding and straightened parts can shift the common point a little, hence a distance
        // instead of equality.
        if (joints.some(joint => distance(joint, point) < 2)) continue;
        const crossing = crossings.at(point);
        cut(a, one, s, crossing);
        cut(b, other, u, crossing);
      }
}

/** Curves that are the same from end to end meet at their ends only. */
function runsAlong(one: OutlineSegment, other: OutlineSegment): boolean {
  // Lines that overlap are left to `spanHits`.
  if (one.kind === 'line' || other.kind === 'line') return false;
  const [a, b] = [one, other].map(({ from, c1, c2, to }) => [from, c1, c2, to]) as [Point[], Point[]];
  const isSame = (points: readonly Point[]) => a.every((point, at) => distance(point, points[at]!) < 2);
  // The same curve may be drawn in the opposite direction.
  return isSame(b) || isSame(b.toReversed());
}

function cut(
  on: Placed,
  { t0, t1 }: Pick<Span, 't0' | 't1'>,
  s: number,
  crossing: { readonly id: number; readonly point: Point },
) {
  // Neighboring parts can both report a crossing at their common end; the first report stays.
  const isKnown = on.cuts.some(({ id }) => id === crossing.id);
  if (!isKnown) on.cuts.push({ t0, t1, s, ...crossing });
}

/** A segment in order: its parts, and the ids of the crossings between them. */
export function splitSegment(
  segment: OutlineSegment,
  cuts: readonly OutlineCut[],
): readonly (OutlineSegment | number)[] {
  // Parts of the curve come first, then the place within a part, as `s` can be compared only
  // between cuts of the same part.
  const sorted = cuts.toSorted((a, b) => a.t0 - b.t0 || a.t1 - b.t1 || a.s - b.s);
  const parts: (OutlineSegment | number)[] = [];
  let now = segment.from;
  const lineTo = (point: Point) => {
    // A cut at an end, or two at one point, gives no empty line, though its id is still listed.
    if (!isSamePoint(now, point)) parts.push(line(now, point));
    now = point;
  };
  if (segment.kind === 'line') {
    for (const { point, id } of sorted) {
      lineTo(point);
      parts.push(id);
    }
    lineTo(segment.to);
    return parts;
  }
  let t = 0;
  const curveTo = (end: number) => {
    if (end <= t) return;
    // Starts exactly where the previous part ended, since a computed start could differ slightly
    // and leave a gap.
    const part = { ...subCubic(segment, t, end), from: now };
    parts.push(part);
    now = part.to;
    t = end;
  };
  // A cut in the part from 0.25 to 0.5 gives the curve up to 0.25, a line to the crossing, its id,
  // a line to the curve at 0.5, and then the curve from there.
  for (const [at, { t0, t1, point, id }] of sorted.entries()) {
    curveTo(t0);
    lineTo(point);
    parts.push(id);
    const following = sorted[at + 1];
    // The next crossing lies in the same straight part, so the line goes directly on to it.
    if (following?.t0 === t0 && following.t1 === t1) continue;
    lineTo(cubicAt(segment, t1));
    t = Math.max(t, t1);
  }
  curveTo(1);
  return parts;
}
