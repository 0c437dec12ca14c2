// The sides of a body that reaches back from a flat face, as far as one sees them.
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import type { edgeLight } from '#drawing/effects/light-rigs.ts';
import { polygonsOf } from '#painting/painter/paths.ts';
import { mapPoint, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { PathCommand, PathPrimitive } from '#types/scene.ts';
import { nearness, towardsViewer } from './camera.ts';
import { type SpaceView, seenPoint } from './seen-primitives.ts';

type Point = readonly [number, number];

/** Longer sides are cut, since near pieces lie over far ones. */
const longestSide = 24;
const overlap = 1;
/** Sides that turn from the light are darker. */
const [darkest, lightest] = [0.55, 0.95];

/** Back to front. `outlines` are the face, in the plane in which it was drawn; `depth` is in points. */
export function bodySides(
  outlines: readonly PathPrimitive[],
  view: SpaceView,
  depth: number,
  color: string,
  { lightDeg = 0, gloom = 1 }: ReturnType<typeof edgeLight>,
): readonly PathPrimitive[] {
  const angle = (lightDeg * Math.PI) / 180;
  const light: SideLight = {
    towards: [Math.sin(angle), -Math.cos(angle)],
    darkest: Math.max(0.2, lightest - (lightest - darkest) * gloom),
  };
  const sides = outlines.flatMap(outline => {
    const { x, y, commands, transform } = outline;
    const intoFrame = multiply(view.back, multiply(transformAffine(transform), [1, 0, 0, 1, x, y]));
    return polygonsOf(commands).flatMap(polygon =>
      polygonSides(
        polygon.map(point => mapPoint(intoFrame, ...point)),
        view,
        depth,
        light,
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
        strokeWidth: 0.8,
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

interface SideLight {
  readonly towards: Point;
  readonly darkest: number;
}

function polygonSides(
  polygon: readonly Point[],
  view: SpaceView,
  depth: number,
  { towards: light, darkest: least }: SideLight,
): Side[] {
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
    // Pieces of one side lie a little under each other, or light shows between them.
    const under = (overlap * count) / length;
    const point = (at: number): Point => [from[0] + (dx * at) / count, from[1] + (dy * at) / count];
    return Array.from({ length: count }, (_, at) => at).flatMap(at => {
      const middle = [...point(at + 0.5), -depth / 2] as const;
      const viewer = towardsViewer(camera, ...middle);
      if (normal[0] * viewer[0] + normal[1] * viewer[1] <= 1e-6) return [];
      const lit = (normal[0] * light[0] + normal[1] * light[1] + 1) / 2;
      const [start, end] = [point(Math.max(0, at - under)), point(Math.min(count, at + 1 + under))];
      return {
        corners: [onPage(start, 0), onPage(end, 0), onPage(end, depth), onPage(start, depth)],
        near: nearness(camera, ...middle),
        shade: least + (lightest - least) * lit,
      };
    });
  });
}
