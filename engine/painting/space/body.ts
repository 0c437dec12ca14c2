// The sides of a body that reaches back from a flat face, as far as one sees them.
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import { mapPoint, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { PathCommand, PathPrimitive } from '#types/scene.ts';
import { nearness, towardsViewer } from './camera.ts';
import { type SpaceView, seenPoint } from './seen-primitives.ts';

type Point = readonly [number, number];

const curveSteps = 12;
/** Longer sides are cut, since near pieces lie over far ones. */
const longestSide = 24;
/** The light comes from the upper left; sides that turn from it are darker. */
const light: Point = [-0.5, -0.87];
const [darkest, lightest] = [0.55, 0.95];

/** Back to front. `outlines` are the face, in the plane in which it was drawn; `depth` is in points. */
export function bodySides(
  outlines: readonly PathPrimitive[],
  view: SpaceView,
  depth: number,
  color: string,
): readonly PathPrimitive[] {
  const sides = outlines.flatMap(outline => {
    const { x, y, commands, transform } = outline;
    const intoFrame = multiply(view.back, multiply(transformAffine(transform), [1, 0, 0, 1, x, y]));
    return polygonsOf(commands).flatMap(polygon =>
      polygonSides(
        polygon.map(point => mapPoint(intoFrame, ...point)),
        view,
        depth,
      ),
    );
  });
  return sides
    .sort((one, other) => one.near - other.near)
    .map(({ corners, shade }) => {
      const fill = darkened(color, shade);
      const [[x, y], ...others] = corners as [Point, ...Point[]];
      const commands: PathCommand[] = [
        ['M', 0, 0],
        ...others.map(([right, down]) => ['L', right - x, down - y] as const),
        ['Z'],
      ];
      const size = { width: Math.abs(others[1]![0] - x), height: Math.abs(others[1]![1] - y) };
      // The line closes the seams between sides.
      return {
        kind: 'path',
        x,
        y,
        ...size,
        commands,
        fill,
        stroke: fill,
        strokeWidth: 0.3,
        lineJoin: 'round',
      };
    });
}

/** A color in less light. */
export function darkened(color: string, share: number): string {
  const rgb = parseHex(color);
  return rgb ? hexOf([rgb[0] * share, rgb[1] * share, rgb[2] * share]) : color;
}

interface Side {
  /** On the page: along the face, and back behind it. */
  readonly corners: readonly Point[];
  readonly near: number;
  readonly shade: number;
}

function polygonSides(polygon: readonly Point[], view: SpaceView, depth: number): Side[] {
  const { camera, place } = view;
  const onPage = ([x, y]: Point, back: number) => seenPoint(view, ...mapPoint(place, x, y), -back);
  const edges = polygon.map((from, at) => [from, polygon[(at + 1) % polygon.length]!] as const);
  const area = edges.reduce((sum, [a, b]) => sum + a[0] * b[1] - b[0] * a[1], 0);
  const outside = area > 0 ? 1 : -1;
  return edges.flatMap(([from, to]) => {
    const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
    const length = Math.hypot(dx, dy);
    if (length < 1e-6) return [];
    const normal: Point = [(outside * dy) / length, (-outside * dx) / length];
    const count = Math.ceil(length / longestSide);
    const point = (at: number): Point => [from[0] + (dx * at) / count, from[1] + (dy * at) / count];
    return Array.from({ length: count }, (_, at) => at).flatMap(at => {
      const middle = [...point(at + 0.5), -depth / 2] as const;
      const viewer = towardsViewer(camera, ...middle);
      if (normal[0] * viewer[0] + normal[1] * viewer[1] <= 1e-6) return [];
      const lit = (normal[0] * light[0] + normal[1] * light[1] + 1) / 2;
      const [start, end] = [point(at), point(at + 1)];
      return {
        corners: [onPage(start, 0), onPage(end, 0), onPage(end, depth), onPage(start, depth)],
        near: nearness(camera, ...middle),
        shade: darkest + (lightest - darkest) * lit,
      };
    });
  });
}

/** Curves as short straight lines. */
function polygonsOf(commands: readonly PathCommand[]): Point[][] {
  const polygons: Point[][] = [];
  for (const [name, ...numbers] of commands) {
    if (name === 'M') polygons.push([]);
    const polygon = polygons.at(-1);
    if (!polygon || name === 'Z') continue;
    const points = [polygon.at(-1), ...pairs(numbers)].filter(point => point !== undefined);
    if (name === 'M' || name === 'L') polygon.push(points.at(-1)!);
    else for (let step = 1; step <= curveSteps; step++) polygon.push(onCurve(points, step / curveSteps));
  }
  return polygons.filter(polygon => polygon.length > 2);
}

const pairs = (numbers: readonly number[]): Point[] =>
  Array.from({ length: numbers.length / 2 }, (_, at) => [numbers[2 * at]!, numbers[2 * at + 1]!]);

/** A point of the curve with these control points. */
function onCurve(points: readonly Point[], share: number): Point {
  if (points.length === 1) return points[0]!;
  const between = points
    .slice(1)
    .map(
      (to, at): Point => [
        points[at]![0] + (to[0] - points[at]![0]) * share,
        points[at]![1] + (to[1] - points[at]![1]) * share,
      ],
    );
  return onCurve(between, share);
}
