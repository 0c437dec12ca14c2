// Bodies as the faces that one sees of them.
import type { MarkLook } from '#charts/model/looks.ts';
import type { BarShape } from '#charts/model/series.ts';
import type { ChartBrush, Point } from '#charts/paint/brush.ts';
import type { OutlinePath } from '#drawing/geometry/outline-paths.ts';
import type { SpacePoint } from './camera.ts';

export type Project = (point: SpacePoint) => Point;
export type Shade = OutlinePath['fill'];

/** Of a polygon on the page, twice; more than 0 for one whose corners run clockwise. */
function areaOf(points: readonly Point[]): number {
  return points.reduce((sum, end, index) => {
    const start = points.at(index - 1)!;
    return sum + start.x * end.y - end.x * start.y;
  }, 0);
}

export interface Face {
  /** Clockwise for those who look at the face from outside of the body. */
  readonly corners: readonly SpacePoint[];
  readonly shade: Shade;
}

/** Paints those faces that look at the reader. Their shadows lie behind all of them. */
export function paintFaces(
  brush: ChartBrush,
  faces: readonly Face[],
  look: MarkLook,
  project: Project,
): void {
  const { effects, ...plain } = look;
  const seen = faces
    .map(({ corners, shade }) => ({ points: corners.map(project), shade }))
    .filter(({ points }) => areaOf(points) > 1e-9);
  for (const shown of effects ? [look, plain] : [plain])
    for (const { points, shade } of seen) brush.polygon(points, shown, shade);
}

export interface Block {
  readonly x: readonly [left: number, right: number];
  readonly y: readonly [bottom: number, top: number];
  readonly z: readonly [front: number, back: number];
}

/** `slimBottom` and `slimTop` are how much of its breadth a body has at both ends: a pyramid ends in 0. */
export function blockFaces({ x, y, z }: Block, slimBottom = 1, slimTop = 1): Face[] {
  const middle = { x: (x[0] + x[1]) / 2, z: (z[0] + z[1]) / 2 };
  const at = (right: 0 | 1, up: 0 | 1, back: 0 | 1): SpacePoint => {
    const slim = up ? slimTop : slimBottom;
    return {
      x: middle.x + (x[right] - middle.x) * slim,
      y: y[up],
      z: middle.z + (z[back] - middle.z) * slim,
    };
  };
  return [
    { corners: [at(0, 1, 1), at(1, 1, 1), at(1, 1, 0), at(0, 1, 0)], shade: 'darkenLess' },
    { corners: [at(0, 0, 0), at(1, 0, 0), at(1, 0, 1), at(0, 0, 1)], shade: 'darken' },
    { corners: [at(0, 1, 1), at(0, 1, 0), at(0, 0, 0), at(0, 0, 1)], shade: 'darken' },
    { corners: [at(1, 1, 0), at(1, 1, 1), at(1, 0, 1), at(1, 0, 0)], shade: 'darken' },
    { corners: [at(1, 1, 1), at(0, 1, 1), at(0, 0, 1), at(1, 0, 1)], shade: 'darkenLess' },
    { corners: [at(0, 1, 0), at(1, 1, 0), at(1, 0, 0), at(0, 0, 0)], shade: 'norm' },
  ];
}

const roundSteps = 24;

/** A body with round ends: its side reaches from one end to the other, and the upper end lies over it. */
export function paintRound(
  brush: ChartBrush,
  { x, y, z }: Block,
  [slimBottom, slimTop]: readonly [number, number],
  look: MarkLook,
  project: Project,
): void {
  const ring = (height: number, slim: number) =>
    Array.from({ length: roundSteps }, (_, step) => {
      const angle = (step / roundSteps) * 2 * Math.PI;
      return project({
        x: (x[0] + x[1]) / 2 + ((Math.cos(angle) * (x[1] - x[0])) / 2) * slim,
        y: height,
        z: (z[0] + z[1]) / 2 + ((Math.sin(angle) * (z[1] - z[0])) / 2) * slim,
      });
    });
  const [lower, upper] = [ring(y[0], slimBottom), ring(y[1], slimTop)];
  brush.polygon(hullOf([...lower, ...upper]), look);
  const { effects: _, ...plain } = look;
  if (slimTop > 0 && areaOf(upper) < 0) brush.polygon(upper, plain, 'darkenLess');
}

/** The points around all others. */
function hullOf(points: readonly Point[]): Point[] {
  const sorted = points.toSorted((one, other) => one.x - other.x || one.y - other.y);
  const half = (all: readonly Point[]) => {
    const hull: Point[] = [];
    for (const point of all) {
      while (hull.length > 1 && turnsRight(hull.at(-2)!, hull.at(-1)!, point)) hull.pop();
      hull.push(point);
    }
    return hull.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.toReversed())];
}

const turnsRight = (one: Point, other: Point, next: Point): boolean =>
  (other.x - one.x) * (next.y - one.y) - (other.y - one.y) * (next.x - one.x) <= 0;

/**
 * How broad a piece of a bar is at both ends. Pyramids and cones end at the value of their bar, those
 * `ToMax` where the axis ends.
 */
export function slimness(
  shape: BarShape,
  from: number,
  to: number,
  end: number,
  most: number,
): readonly [number, number] {
  if (shape === 'box' || shape === 'cylinder') return [1, 1];
  const tip = shape.endsWith('ToMax') ? most : end;
  const at = (value: number) => (tip === 0 ? 1 : Math.min(Math.max(1 - value / tip, 0), 1));
  return [at(from), at(to)];
}
