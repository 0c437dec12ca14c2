// The areas between edges: which of them belong to a region, and the loops around it.
import type { Arrangement, Edge, Stretch } from './arrangement.ts';
import { subCubic } from './cubic.ts';
import { distanceToEdge } from './inside.ts';
import { line, type OutlineLoop, type OutlineSegment, type Point } from './outline.ts';

/** By whether a point lies inside the first outline, and inside the second. */
export type Region = (inFirst: boolean, inSecond: boolean) => boolean;

/** An edge in the direction in which the region lies on its left. */
interface Side {
  readonly from: number;
  readonly to: number;
  readonly stretches: readonly Stretch[];
}

/** The loops around a region, each with that on its left. */
export function loopsAround({ points, edges }: Arrangement, region: Region): readonly OutlineLoop[] {
  const sides = edges.map(sidesIn(points, edges));
  const border = edges.flatMap((edge, at): Side[] => {
    const [left, right] = sides[at]!;
    const isLeft = region(...left);
    if (isLeft === region(...right)) return [];
    const { from, to, stretches } = edge;
    if (isLeft) return [{ from, to, stretches }];
    return [
      { from: to, to: from, stretches: stretches.map(each => ({ ...each, from: each.to, to: each.from })) },
    ];
  });
  return ringsOf(border, points)
    .filter(ring => !isSliver(ring, points))
    .map(ring => loopOf(ring, points));
}

type Within = readonly [inFirst: boolean, inSecond: boolean];

const bands = 256;

/**
 * What lies on the left and on the right of an edge: a ray from its middle to the right of the page counts the edges that it
 * meets. Edges meet in common points only, so that this is exact.
 */
function sidesIn(
  points: readonly Point[],
  edges: readonly Edge[],
): (edge: Edge) => readonly [left: Within, right: Within] {
  const top = points.reduce((least, { y }) => Math.min(least, y), Infinity);
  const height = points.reduce((most, { y }) => Math.max(most, y), -Infinity) - top || 1;
  const bandOf = (y: number) => Math.min(bands - 1, Math.floor(((y - top) / height) * bands));
  const inBand: Edge[][] = Array.from({ length: bands }, () => []);
  for (const edge of edges) {
    const [one, other] = [bandOf(points[edge.from]!.y), bandOf(points[edge.to]!.y)];
    for (let band = Math.min(one, other); band <= Math.max(one, other); band++) inBand[band]!.push(edge);
  }
  return edge => {
    const [from, to] = [points[edge.from]!, points[edge.to]!];
    const [x, y] = [(from.x + to.x) / 2, (from.y + to.y) / 2];
    let [first, second] = [false, false];
    for (const other of inBand[bandOf(y)]!) {
      if (other === edge) continue;
      const [a, b] = [points[other.from]!, points[other.to]!];
      // A level edge asks what lies just below it.
      if (a.y > y === b.y > y) continue;
      if (a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x) <= x) continue;
      first = other.bounds[0] !== first;
      second = other.bounds[1] !== second;
    }
    const here: Within = [first, second];
    const beyond: Within = [edge.bounds[0] !== first, edge.bounds[1] !== second];
    // Left is where (-dy, dx) leads: below a level edge to the right, and left of one that goes down.
    const isHereLeft = from.y === to.y ? to.x > from.x : to.y < from.y;
    return isHereLeft ? [here, beyond] : [beyond, here];
  };
}

/** Where several edges go on from a point, a ring takes the one that encloses least. */
function ringsOf(border: readonly Side[], points: readonly Point[]): readonly (readonly Side[])[] {
  const leaving = Map.groupBy(border, ({ from }) => from);
  const used = new Set<Side>();
  const angle = (from: number, to: number) =>
    Math.atan2(points[to]!.y - points[from]!.y, points[to]!.x - points[from]!.x);
  const rings: Side[][] = [];
  for (const start of border) {
    if (used.has(start)) continue;
    const ring: Side[] = [];
    let now: Side | undefined = start;
    while (now && !used.has(now)) {
      used.add(now);
      ring.push(now);
      const { from, to }: Side = now;
      const back: number = angle(to, from);
      const turn = (side: Side): number => {
        const by = back - angle(to, side.to);
        return by > 1e-12 ? by : by + 2 * Math.PI;
      };
      const next: readonly Side[] = (leaving.get(to) ?? []).filter(side => !used.has(side));
      now = next.length > 1 ? next.reduce((best, side) => (turn(side) < turn(best) ? side : best)) : next[0];
    }
    rings.push(ring);
  }
  return rings;
}

/** What is nowhere wider than a few units was left between edges that nearly coincide. */
function isSliver(ring: readonly Side[], points: readonly Point[]): boolean {
  let [area, around, extent] = [0, 0, 0];
  const origin = points[ring[0]!.from]!;
  for (const { from, to } of ring) {
    const [a, b] = [points[from]!, points[to]!];
    area += (a.x - origin.x) * (b.y - origin.y) - (b.x - origin.x) * (a.y - origin.y);
    around += Math.hypot(b.x - a.x, b.y - a.y);
    extent = Math.max(extent, Math.abs(b.x - origin.x), Math.abs(b.y - origin.y));
  }
  const width = Math.abs(area) / around;
  return ring.length < 3 || width < Math.min(20, Math.max(0.5, extent * 2e-5));
}

const isNear = (one: number, other: number) => Math.abs(one - other) < 1e-9;

/** The ring as few segments: edges along one curve are that curve again. */
function loopOf(ring: readonly Side[], points: readonly Point[]): OutlineLoop {
  const goesOn = (before: Stretch, next: Stretch) =>
    before.segment === next.segment &&
    isNear(before.to, next.from) &&
    before.from < before.to === next.from < next.to;
  // It begins where no segment runs through.
  const begin = ring.findIndex((side, at) => {
    const before = ring.at(at - 1)!;
    return !before.stretches.some(each => side.stretches.some(next => goesOn(each, next)));
  });
  const sides = begin > 0 ? [...ring.slice(begin), ...ring.slice(0, begin)] : ring;
  const loop: OutlineSegment[] = [];
  let start = sides[0]!;
  let runs = start.stretches.map(stretch => ({ first: stretch, last: stretch }));
  const finish = (to: number) =>
    append(loop, segmentOf(runs[0]!.first, runs[0]!.last, points[start.from]!, points[to]!));
  for (const side of sides.slice(1)) {
    const longer = runs.flatMap(({ first, last }) => {
      const next = side.stretches.find(each => goesOn(last, each));
      return next ? [{ first, last: next }] : [];
    });
    if (longer.length === 0) {
      finish(side.from);
      start = side;
      runs = side.stretches.map(stretch => ({ first: stretch, last: stretch }));
    } else runs = longer;
  }
  finish(sides.at(-1)!.to);
  const [first, last] = [loop[0], loop.at(-1)];
  if (loop.length > 2 && isStraightOn(last, first)) loop.splice(0, 1, line(loop.pop()!.from, first!.to));
  return loop;
}

function segmentOf({ segment, from }: Stretch, { to }: Stretch, start: Point, end: Point): OutlineSegment {
  if (segment.kind === 'line') return line(start, end);
  const part = from < to ? subCubic(segment, from, to) : subCubic(segment, to, from);
  const [c1, c2] = from < to ? [part.c1, part.c2] : [part.c2, part.c1];
  return { kind: 'cubic', from: start, c1, c2, to: end };
}

/** A line that was cut is one line again. */
function append(loop: OutlineSegment[], segment: OutlineSegment): void {
  const last = loop.at(-1);
  if (isStraightOn(last, segment)) loop[loop.length - 1] = line(last!.from, segment.to);
  else loop.push(segment);
}

function isStraightOn(one: OutlineSegment | undefined, next: OutlineSegment | undefined): boolean {
  if (one?.kind !== 'line' || next?.kind !== 'line') return false;
  const isForward =
    (one.to.x - one.from.x) * (next.to.x - next.from.x) +
      (one.to.y - one.from.y) * (next.to.y - next.from.y) >
    0;
  return isForward && distanceToEdge(one.to, one.from, next.to) < 1;
}
