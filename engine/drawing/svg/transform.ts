// Transforms of SVG elements, and what they do to the direction of a gradient.
import { type EmuBox, pathsBounds } from '#drawing/outlines/bounds.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { numbers } from './values.ts';

/** A point (x, y) goes to (ax + cy + e, bx + dy + f). */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

export const identity: Matrix = [1, 0, 0, 1, 0, 0];

/** First the second one, then the first. */
export const multiplied = ([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix => [
  a * g + c * h,
  b * g + d * h,
  a * i + c * j,
  b * i + d * j,
  a * k + c * l + e,
  b * k + d * l + f,
];

export const apply = ([a, b, c, d, e, f]: Matrix, { x, y }: Point): Point => ({
  x: a * x + c * y + e,
  y: b * x + d * y + f,
});

const radians = (degrees: number) => (degrees * Math.PI) / 180;

function matrixOf(name: string, values: readonly number[]): Matrix {
  const [one = 0, two = 0, three = 0] = values;
  switch (name) {
    case 'matrix':
      return values.length < 6 ? identity : (values.slice(0, 6) as unknown as Matrix);
    case 'translate':
      return [1, 0, 0, 1, one, two];
    case 'scale':
      return [values[0] ?? 1, 0, 0, values[1] ?? values[0] ?? 1, 0, 0];
    case 'rotate': {
      const [cos, sin] = [Math.cos(radians(one)), Math.sin(radians(one))];
      return [cos, sin, -sin, cos, two - cos * two + sin * three, three - sin * two - cos * three];
    }
    case 'skewX':
      return [1, 0, Math.tan(radians(one)), 1, 0, 0];
    default:
      return [1, Math.tan(radians(one)), 0, 1, 0, 0];
  }
}

export const parseSvgTransform = (text: string): Matrix =>
  [...text.matchAll(/(matrix|translate|scale|rotate|skewX|skewY)\s*\(([^)]*)\)/g)].reduce(
    (all, [, name = '', values = '']) => multiplied(all, matrixOf(name, numbers(values))),
    identity,
  );

/** The angle of a gradient, which is measured against the box of what it fills, after that was transformed. */
export function transformedGradientAngle(
  angle: number,
  [a, b, c, d]: Matrix,
  before: readonly FreeformPath[],
  after: readonly FreeformPath[],
): number {
  if (b === 0 && c === 0 && a > 0 && d > 0) return angle;
  const [old, next] = [before, after].map(paths => pathsBounds(paths, true)) as [EmuBox, EmuBox];
  const det = a * d - b * c;
  if ([det, old.cx, old.cy, next.cx, next.cy].includes(0)) return angle;
  const [x, y] = [Math.cos(radians(angle)) / old.cx, Math.sin(radians(angle)) / old.cy];
  const [across, down] = [((d * x - b * y) / det) * next.cx, ((a * y - c * x) / det) * next.cy];
  return (Math.atan2(down, across) * 180) / Math.PI;
}
