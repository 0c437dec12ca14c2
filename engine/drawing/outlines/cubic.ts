// Points, parts and turning points of curves.
import { between, type Cubic, distance, type OutlineSegment, type Point } from './outline.ts';

/**
 * Weighs the four points with factors that add up to 1; at t = 0.5 they are 1/8, 3/8, 3/8 and 1/8.
 * The ends come back as the given points themselves.
 */
export function cubicAt({ from, c1, c2, to }: Omit<Cubic, 'kind'>, t: number): Point {
  if (t === 0) return from;
  if (t === 1) return to;
  const rest = 1 - t;
  const [a, b, c, d] = [rest ** 3, 3 * rest ** 2 * t, 3 * rest * t ** 2, t ** 3];
  return {
    x: a * from.x + b * c1.x + c * c2.x + d * to.x,
    y: a * from.y + b * c1.y + c * c2.y + d * to.y,
  };
}

export const pointAt = (segment: OutlineSegment, t: number): Point =>
  segment.kind === 'line' ? between(segment.from, segment.to, t) : cubicAt(segment, t);

/**
 * Cuts by repeated interpolation at the same `t`; both results share `middle`, so they join
 * without a gap.
 */
function halves({ from, c1, c2, to }: Cubic, t: number): readonly [Cubic, Cubic] {
  const [one, two, three] = [between(from, c1, t), between(c1, c2, t), between(c2, to, t)];
  const [left, right] = [between(one, two, t), between(two, three, t)];
  const middle = between(left, right, t);
  return [
    { kind: 'cubic', from, c1: one, c2: left, to: middle },
    { kind: 'cubic', from: middle, c1: right, c2: three, to },
  ];
}

/** The part of a curve between two of its places. Neighboring parts meet in exactly the same point. */
export function subCubic(cubic: Cubic, t0: number, t1: number): Cubic {
  // Cut the far end first. The front then runs from 0 to 1 over what was 0 to `t1`, so `t0` must
  // be rescaled: 0.25 to 0.5 cuts the front at 0.5.
  const front = t1 < 1 ? halves(cubic, t1)[0] : cubic;
  const part = t0 > 0 ? halves(front, t0 / t1)[1] : front;
  // Rounding in the two cuts could move the ends, so both are taken from the whole curve.
  return { ...part, from: cubicAt(cubic, t0), to: cubicAt(cubic, t1) };
}

/** Where one coordinate of a curve turns back between its ends. */
function cubicAxisExtrema(p0: number, p1: number, p2: number, p3: number): readonly number[] {
  // Factors of a third of the derivative, a·t² + b·t + k. For 0, 1, 1, 0 they are 0, -2 and 1: it
  // turns at t = 0.5, where the coordinate is 0.75.
  const [a, b, k] = [-p0 + 3 * p1 - 3 * p2 + p3, 2 * (p0 - 2 * p1 + p2), p1 - p0];
  const at = (t: number) => cubicAt({ from: flat(p0), c1: flat(p1), c2: flat(p2), to: flat(p3) }, t).x;
  return rootsOf(a, b, k)
    .filter(t => t > 0 && t < 1)
    .map(at);
}

const flat = (x: number): Point => ({ x, y: 0 });

function rootsOf(a: number, b: number, k: number): readonly number[] {
  // Dividing by an `a` near zero would blow up, so the equation counts as linear; without `b`
  // either, nothing turns.
  if (Math.abs(a) < 1e-12) return Math.abs(b) > 1e-12 ? [-k / b] : [];
  const under = b * b - 4 * a * k;
  if (under < 0) return [];
  return [(-b + Math.sqrt(under)) / (2 * a), (-b - Math.sqrt(under)) / (2 * a)];
}

export const cubicExtrema = ({ from, c1, c2, to }: Omit<Cubic, 'kind'>, axis: 'x' | 'y'): readonly number[] =>
  cubicAxisExtrema(from[axis], c1[axis], c2[axis], to[axis]);

const chords = 16;

/** The length of a segment; of a curve that of short chords along it. */
export function segmentLength(segment: OutlineSegment): number {
  if (segment.kind === 'line') return distance(segment.from, segment.to);
  let [length, last] = [0, segment.from];
  // Chords cut corners, so the sum is at most the true length, apart from rounding.
  for (let step = 1; step <= chords; step++) {
    const next = cubicAt(segment, step / chords);
    length += distance(last, next);
    last = next;
  }
  return length;
}
