// Which sides of the box lie behind the marks of a solid chart, and along which of its edges the axes stand: those at which
// their texts lie beside the marks, from wherever one looks.
import type { Point } from '#charts/paint/brush.ts';
import type { Camera, SpacePoint, SpaceSize } from './camera.ts';

export interface SpaceEdges {
  /** Where the walls beside and behind the marks stand. */
  readonly sideX: 0 | 1;
  readonly backZ: number;
  /** The upright axis; its texts lie to the left of it, or to the right. */
  readonly upright: { readonly x: 0 | 1; readonly z: number; readonly isRight: boolean };
  /** Where the axis lies that runs from left to right, and the one that leads into the depth. */
  readonly frontZ: number;
  readonly endX: 0 | 1;
  /** The one from left to right lies above the box, and along which edge. */
  readonly top?: { readonly z: number };
}

/** Which axes stand at the other end of the one that they cross. */
export interface CrossedAxes {
  readonly isUprightFar: boolean;
  readonly isFlatFar: boolean;
}

export function edgesSeen(
  camera: Camera,
  { height, depth }: SpaceSize,
  { isUprightFar, isFlatFar }: CrossedAxes,
): SpaceEdges {
  const far = (one: SpacePoint, other: SpacePoint) => camera.distance(one) - camera.distance(other);
  const middle = { x: 0.5, y: height / 2, z: depth / 2 };
  const low = (point: Partial<SpacePoint>) => camera.project({ ...middle, y: 0, ...point }).y;
  const sideX = far({ ...middle, x: 0 }, { ...middle, x: 1 }) >= -1e-9 ? 0 : 1;
  const backZ = far({ ...middle, z: depth }, { ...middle, z: 0 }) >= -1e-9 ? depth : 0;
  const corners = ([0, 1] as const).flatMap(x => [0, depth].map(z => ({ x, z })));
  const isRight = !camera.isFromRight !== isUprightFar;
  const outwards = ({ x, z }: { readonly x: number; readonly z: number }) =>
    (isRight ? 1 : -1) * camera.project({ x, y: 0, z }).x;
  const upright = corners.reduce((best, corner) =>
    outwards(corner) > outwards(best) + 1e-9 ? corner : best,
  );
  const high = (z: number) => camera.project({ ...middle, y: height, z }).y;
  return {
    sideX,
    backZ,
    upright: { ...upright, isRight },
    ...(isFlatFar && { top: { z: high(depth) <= high(0) ? depth : 0 } }),
    frontZ: low({ z: 0 }) >= low({ z: depth }) - 1e-9 ? 0 : depth,
    endX:
      Math.abs(low({ x: 0 }) - low({ x: 1 })) < 1e-9
        ? sideX === 0
          ? 1
          : 0
        : low({ x: 1 }) > low({ x: 0 })
          ? 1
          : 0,
  };
}

/** Where texts go from an edge: below it, unless that runs into the depth, so that they have to stand beside it. */
export function besideEdge(edge: readonly [Point, Point], center: Point): 'below' | 'left' | 'right' {
  const [start, end] = edge;
  const [across, down] = [Math.abs(end.x - start.x), Math.abs(end.y - start.y)];
  return down < across ? 'below' : beside(edge, center);
}

export const beside = ([start, end]: readonly [Point, Point], center: Point): 'left' | 'right' =>
  (start.x + end.x) / 2 < center.x ? 'left' : 'right';
