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

/** From a point to the nearest line of paths, open ones among them. */
export function pathDistance(point: Point, paths: readonly FreeformPath[]): number {
  let least = Number.POSITIVE_INFINITY;
  for (const { start, segments, closed } of paths) {
    let from = start;
    const reach = (to: Point) => {
      least = Math.min(least, distanceToEdge(point, from, to));
      from = to;
    };
    for (const segment of segments) {
      const curve = segment.kind === 'cubic' && { ...segment, from };
      for (let step = 1; curve && step < edgesOfCurve; step++) reach(cubicAt(curve, step / edgesOfCurve));
      reach(segment.to);
    }
    if (closed) reach(start);
  }
  return least;
}

export function distanceToEdge(point: Point, from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const square = dx * dx + dy * dy;
  const along = square === 0 ? 0 : ((point.x - from.x) * dx + (point.y - from.y) * dy) / square;
  return distance(point, between(from, to, Math.min(1, Math.max(0, along))));
}
