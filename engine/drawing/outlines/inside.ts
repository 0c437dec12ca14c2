// What lies inside an outline, and how far something is from its edge. Curves count as many short edges.
import { cubicAt, pointAt } from './cubic.ts';
import { between, distance, type FreeformPath, type OutlineLoop, type Point } from './outline.ts';

export type Polygon = readonly Point[];

const edgesOfCurve = 64;

export const polygonOf = (loop: OutlineLoop): Polygon =>
  loop.flatMap(segment =>
    segment.kind === 'line'
      ? [segment.from]
      : Array.from({ length: edgesOfCurve }, (_, step) => pointAt(segment, step / edgesOfCurve)),
  );

/** Whether a point lies inside an odd number of the polygons. */
export function inside({ x, y }: Point, polygons: readonly Polygon[]): boolean {
  let isInside = false;
  for (const polygon of polygons) {
    let before = polygon.at(-1)!;
    for (const now of polygon) {
      if (now.y > y !== before.y > y) {
        const crossing = now.x + ((y - now.y) / (before.y - now.y)) * (before.x - now.x);
        if (x < crossing) isInside = !isInside;
      }
      before = now;
    }
  }
  return isInside;
}

/** From a point to the nearest edge. */
export function boundaryDistance(point: Point, polygons: readonly Polygon[]): number {
  let least = Number.POSITIVE_INFINITY;
  for (const polygon of polygons) {
    let before = polygon.at(-1)!;
    for (const now of polygon) {
      least = Math.min(least, distanceToEdge(point, before, now));
      before = now;
    }
  }
  return least;
}

/** The corners of a path, with those of the short edges in place of its curves. */
function cornersOf({ start, segments, closed }: FreeformPath): Polygon {
  const points = [start];
  for (const segment of segments) {
    const curve = segment.kind === 'cubic' && { ...segment, from: points.at(-1)! };
    for (let step = 1; curve && step < edgesOfCurve; step++) points.push(cubicAt(curve, step / edgesOfCurve));
    points.push(segment.to);
  }
  return closed ? [...points, start] : points;
}

/** From a point to the nearest line of paths, open ones among them. */
export function pathDistance(point: Point, paths: readonly FreeformPath[]): number {
  let least = Number.POSITIVE_INFINITY;
  for (const path of paths) {
    const corners = cornersOf(path);
    for (let at = 1; at < corners.length; at++)
      least = Math.min(least, distanceToEdge(point, corners[at - 1]!, corners[at]!));
  }
  return least;
}

/** Whether a point lies in what paths fill. */
export const isFilledAt = (point: Point, paths: readonly FreeformPath[]): boolean =>
  inside(point, paths.map(cornersOf));

export function distanceToEdge(point: Point, from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const square = dx * dx + dy * dy;
  const along = square === 0 ? 0 : ((point.x - from.x) * dx + (point.y - from.y) * dy) / square;
  return distance(point, between(from, to, Math.min(1, Math.max(0, along))));
}
