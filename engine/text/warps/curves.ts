// Curves along which bent text runs, as points.
import type { PathCommand } from '#types/scene.ts';

export type WarpPoint = readonly [x: number, y: number];
/** At least two points; text runs from the first to the last. */
export type Curve = readonly WarpPoint[];

const samples = 96;

/** Straight from point to point. */
export function polyline(...points: readonly WarpPoint[]): Curve {
  return evenly(points);
}

/** The points along a path without gaps, equally many on each of its curves. */
export function pointsOf(commands: readonly PathCommand[]): Curve {
  const points: WarpPoint[] = [];
  for (const [letter, ...numbers] of commands) {
    if (letter === 'Z') continue;
    const ends = Array.from(
      { length: numbers.length / 2 },
      (_, index): WarpPoint => [numbers[2 * index]!, numbers[2 * index + 1]!],
    );
    const start = points.at(-1);
    if (!start || ends.length === 1) points.push(...ends);
    else for (let step = 1; step <= samples; step++) points.push(onBezier([start, ...ends], step / samples));
  }
  return points;
}

/** Each round halves the way between neighbors; what remains lies on the curve. */
function onBezier(points: readonly WarpPoint[], share: number): WarpPoint {
  if (points.length === 1) return points[0]!;
  const next = points.slice(1).map(([x, y], index): WarpPoint => {
    const [fromX, fromY] = points[index]!;
    return [fromX + (x - fromX) * share, fromY + (y - fromY) * share];
  });
  return onBezier(next, share);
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

function lengthsOf(points: Curve): number[] {
  const lengths = [0];
  for (let at = 1; at < points.length; at++) {
    const [[ax, ay], [bx, by]] = [points[at - 1]!, points[at]!];
    lengths.push(lengths[at - 1]! + Math.hypot(bx - ax, by - ay));
  }
  return lengths;
}

/** The same curve by points at equal distances. */
export function evenly(points: Curve): Curve {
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

/** The point at a share of the curve, counted by its points, and the way that it goes there over its whole length. */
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
