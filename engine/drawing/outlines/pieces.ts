// Outlines in pieces from crossing to crossing: which of them bound a region, and how they join again.
import { type Cuts, splitSegment } from './crossings.ts';
import { pointAt, segmentLength } from './cubic.ts';
import { boundaryDistance, distanceToEdge, inside, type Polygon } from './inside.ts';
import {
  line,
  type Outline,
  type OutlineLoop,
  type OutlineSegment,
  type Point,
  reversedLoop,
} from './outline.ts';

/** What lies between two crossings; a loop without any is one piece that ends where it begins. */
export interface OutlinePiece {
  readonly startId: number;
  readonly endId: number;
  readonly segments: OutlineLoop;
}

/** By whether a point lies inside the first outline, and inside the second. */
export type Region = (inFirst: boolean, inSecond: boolean) => boolean;

const reversedPiece = ({ startId, endId, segments }: OutlinePiece): OutlinePiece => ({
  startId: endId,
  endId: startId,
  segments: reversedLoop(segments),
});

export function piecesOf({ loops }: Outline, cuts: Cuts): readonly OutlinePiece[] {
  // Crossings count upwards, loops without any downwards.
  let unused = 0;
  return loops.flatMap((loop, at) => {
    const parts = loop.flatMap((segment, index) => splitSegment(segment, cuts[at]![index]!));
    const first = parts.findIndex(part => typeof part === 'number');
    if (first < 0) {
      const id = --unused;
      return [{ startId: id, endId: id, segments: loop }];
    }
    const pieces: OutlinePiece[] = [];
    let startId = parts[first] as number;
    let segments: OutlineSegment[] = [];
    for (const part of [...parts.slice(first + 1), ...parts.slice(0, first + 1)]) {
      if (typeof part !== 'number') {
        segments.push(part);
        continue;
      }
      if (segments.length > 0) pieces.push({ startId, endId: part, segments });
      startId = part;
      segments = [];
    }
    return pieces;
  });
}

interface Probe {
  readonly point: Point;
  /** Of length 1; nothing for a piece without direction. */
  readonly direction: Point | undefined;
  readonly length: number;
}

/** Where a piece is asked on which side of it something lies: the middle of its longest segment. */
export function pieceProbe({ segments }: Pick<OutlinePiece, 'segments'>): Probe {
  const lengths = segments.map(segmentLength);
  const length = lengths.reduce((one, other) => Math.max(one, other), 0);
  const longest = segments[lengths.indexOf(length)]!;
  const [before, after] =
    longest.kind === 'line' ? [longest.from, longest.to] : [pointAt(longest, 0.49), pointAt(longest, 0.51)];
  const [dx, dy] = [after.x - before.x, after.y - before.y];
  const size = Math.hypot(dx, dy);
  const direction = size > 0 ? { x: dx / size, y: dy / size } : undefined;
  return { point: pointAt(longest, 0.5), direction, length };
}

/** Crossings are whole EMU, and curves count as edges: what is nearer than this to an outline runs along it. */
const nearness = ({ length }: Probe) => Math.max(2, length * 1e-4);

/** Points to the left and to the right of a piece. */
function sidesOf(probe: Probe, away: number): readonly [Point, Point] | undefined {
  const { point, direction } = probe;
  if (!direction) return undefined;
  const [dx, dy] = [-direction.y * away, direction.x * away];
  return [
    { x: point.x + dx, y: point.y + dy },
    { x: point.x - dx, y: point.y - dy },
  ];
}

/** Whether the inside lies to the left of a piece; nothing when both sides are alike. */
export function fillOnLeft(piece: OutlinePiece, polygons: readonly Polygon[]): boolean | undefined {
  const probe = pieceProbe(piece);
  const [left, right] = (sidesOf(probe, nearness(probe)) ?? []).map(point => inside(point, polygons));
  return left === right ? undefined : left;
}

/** The pieces of one outline that bound a region, with the region on their left. */
export function boundaryPieces(
  pieces: readonly OutlinePiece[],
  own: readonly Polygon[],
  other: readonly Polygon[],
  isFirst: boolean,
  region: Region,
): readonly OutlinePiece[] {
  const isMember: Region = (inOwn, inOther) => (isFirst ? region(inOwn, inOther) : region(inOther, inOwn));
  return pieces.flatMap(piece => {
    const probe = pieceProbe(piece);
    if (boundaryDistance(probe.point, other) > nearness(probe)) {
      const inOther = inside(probe.point, other);
      const isInside = isMember(true, inOther);
      if (isInside === isMember(false, inOther)) return [];
      return [isInside ? piece : reversedPiece(piece)];
    }
    // Both outlines run here: the first one decides for both.
    const sides = isFirst ? sidesOf(probe, 3 * nearness(probe)) : undefined;
    const [left, right] = (sides ?? []).map(point => isMember(inside(point, own), inside(point, other)));
    if (left === right) return [];
    return [left ? piece : reversedPiece(piece)];
  });
}

/** Joins pieces into loops; `source` tells from which outline each comes, and a loop stays with one where it can. */
export function chain(
  pieces: readonly { readonly piece: OutlinePiece; readonly source: 'a' | 'b' }[],
): readonly OutlineLoop[] {
  const left = new Set(pieces);
  const loops: OutlineLoop[] = [];
  for (const start of pieces) {
    if (!left.has(start)) continue;
    const loop: OutlineSegment[] = [];
    let now: (typeof pieces)[number] | undefined = start;
    while (now) {
      left.delete(now);
      for (const segment of now.piece.segments) append(loop, segment);
      const { endId } = now.piece;
      if (endId === start.piece.startId) break;
      const candidates: (typeof pieces)[number][] = [...left].filter(({ piece }) => piece.startId === endId);
      const { source }: (typeof pieces)[number] = now;
      now = candidates.find(each => each.source === source) ?? candidates[0];
    }
    const [first, last] = [loop[0], loop.at(-1)];
    if (loop.length > 1 && isStraightOn(last, first))
      loop.splice(0, 1, line(last!.from, loop.pop()! && first!.to));
    if (loop.length > 0) loops.push(loop);
  }
  return loops;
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
