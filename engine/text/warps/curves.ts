// Curves along which warped text runs, as points at even distances.

export type WarpPoint = readonly [x: number, y: number];
/** At least two points; text runs from the first to the last. */
export type Curve = readonly WarpPoint[];

const samples = 96;

/** Straight from point to point. */
export function polyline(...points: readonly WarpPoint[]): Curve {
  return evenly(points);
}

/** A cubic curve, which starts at its first point and ends at its last. */
export function cubic(
  [ax, ay]: WarpPoint,
  [bx, by]: WarpPoint,
  [cx, cy]: WarpPoint,
  [dx, dy]: WarpPoint,
): Curve {
  const at = (s: number): WarpPoint => {
    const r = 1 - s;
    const [a, b, c, d] = [r * r * r, 3 * r * r * s, 3 * r * s * s, s * s * s];
    return [a * ax + b * bx + c * cx + d * dx, a * ay + b * by + c * cy + d * dy];
  };
  return evenly(Array.from({ length: 2 * samples + 1 }, (_, index) => at(index / (2 * samples))));
}

export interface Ellipse {
  readonly x: number;
  readonly y: number;
  readonly rx: number;
  readonly ry: number;
}

/** Degrees, clockwise from the right; where the ray at that angle meets the ellipse. */
export function arc({ x, y, rx, ry }: Ellipse, start: number, sweep: number): Curve {
  const parameter = (degrees: number): number => {
    const angle = (degrees * Math.PI) / 180;
    return Math.atan2(rx * Math.sin(angle), ry * Math.cos(angle));
  };
  const whole = 2 * Math.PI * Math.sign(sweep);
  const from = parameter(start);
  const turn = parameter(start + sweep) - from;
  const way = Math.abs(sweep) > 359.99 ? whole : turn * whole > 0 ? turn : turn + whole;
  const points = Array.from({ length: 4 * samples + 1 }, (_, index): WarpPoint => {
    const at = from + (way * index) / (4 * samples);
    return [x + rx * Math.cos(at), y + ry * Math.sin(at)];
  });
  return evenly(points);
}

export const joined = (...curves: readonly Curve[]): Curve => evenly(curves.flat());

function lengthsOf(points: Curve): number[] {
  const lengths = [0];
  for (let at = 1; at < points.length; at++) {
    const [[ax, ay], [bx, by]] = [points[at - 1]!, points[at]!];
    lengths.push(lengths[at - 1]! + Math.hypot(bx - ax, by - ay));
  }
  return lengths;
}

function evenly(points: Curve): Curve {
  const lengths = lengthsOf(points);
  const total = lengths.at(-1)!;
  let segment = 1;
  return Array.from({ length: samples + 1 }, (_, index): WarpPoint => {
    const wanted = (total * index) / samples;
    while (segment < points.length - 1 && lengths[segment]! < wanted) segment++;
    const [[ax, ay], [bx, by]] = [points[segment - 1]!, points[segment]!];
    const long = lengths[segment]! - lengths[segment - 1]!;
    const share = long > 0 ? (wanted - lengths[segment - 1]!) / long : 0;
    return [ax + (bx - ax) * share, ay + (by - ay) * share];
  });
}

export const curveLength = (curve: Curve): number => lengthsOf(curve).at(-1)!;

/** The point at a share of the curve's length, and the way that the curve goes there over its whole length. */
export function pointAt(curve: Curve, share: number): { readonly point: WarpPoint; readonly way: WarpPoint } {
  const scaled = Math.min(1, Math.max(0, share)) * (curve.length - 1);
  const index = Math.min(curve.length - 2, Math.floor(scaled));
  const [[ax, ay], [bx, by]] = [curve[index]!, curve[index + 1]!];
  const rest = scaled - index;
  const steps = curve.length - 1;
  return {
    point: [ax + (bx - ax) * rest, ay + (by - ay) * rest],
    way: [(bx - ax) * steps, (by - ay) * steps],
  };
}
