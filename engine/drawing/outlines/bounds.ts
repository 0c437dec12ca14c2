// The boxes around outlines.
import { cubicExtrema } from './cubic.ts';
import type { FreeformPath, OutlineLoop, Point } from './outline.ts';

/** A box by its corner and its size. */
export interface EmuBox {
  readonly x: number;
  readonly y: number;
  readonly cx: number;
  readonly cy: number;
}

interface Curve {
  readonly from: Point;
  readonly c1: Point;
  readonly c2: Point;
  readonly to: Point;
}

/**
 * Around all points and everything to which curves bulge. With `truncateBulges`, a curve reaches beyond the points by whole
 * EMU only, as frames of freeforms are measured.
 */
export function pathsBounds(paths: readonly FreeformPath[], truncateBulges = false): EmuBox {
  const anchors = paths.flatMap(({ start, segments }) => [start, ...segments.map(({ to }) => to)]);
  if (anchors.length === 0) return { x: 0, y: 0, cx: 0, cy: 0 };
  const curves = paths.flatMap(curvesOf);
  const [x, right] = span('x');
  const [y, bottom] = span('y');
  return { x, y, cx: right - x, cy: bottom - y };

  function span(axis: 'x' | 'y'): readonly [number, number] {
    const places = anchors.map(point => point[axis]);
    const [least, most] = [lowest(places), highest(places)];
    const bulges = curves.flatMap(curve => cubicExtrema(curve, axis));
    const reached = truncateBulges
      ? bulges.map(Math.fround).map(at => (at < least ? Math.ceil(at) : at > most ? Math.floor(at) : at))
      : bulges;
    return [lowest([least, ...reached]), highest([most, ...reached])];
  }
}

function curvesOf({ start, segments }: FreeformPath): readonly Curve[] {
  let from = start;
  return segments.flatMap(segment => {
    const before = from;
    from = segment.to;
    return segment.kind === 'cubic' ? [{ ...segment, from: before }] : [];
  });
}

/** Around loops whose points are whole EMU. */
export function mergedLoopsBounds(loops: readonly OutlineLoop[]): EmuBox {
  const segments = loops.flat();
  const span = (axis: 'x' | 'y') => {
    const places = segments.flatMap(segment => [
      segment.from[axis],
      segment.to[axis],
      ...(segment.kind === 'cubic' ? cubicExtrema(segment, axis).map(Math.round) : []),
    ]);
    return [lowest(places), highest(places)] as const;
  };
  const [[x, right], [y, bottom]] = [span('x'), span('y')];
  return { x, y, cx: right - x, cy: bottom - y };
}

const lowest = (values: readonly number[]) => values.reduce((one, other) => Math.min(one, other), Infinity);
const highest = (values: readonly number[]) => values.reduce((one, other) => Math.max(one, other), -Infinity);
