// Unites, cuts and divides the areas of shapes.
import { type Cuts, crossingsBetween, ownCrossings } from './crossings.ts';
import { cubicAt, cubicSelfCrossing, pointAt, segmentLength, subCubic } from './cubic.ts';
import { boundaryDistance, inside, type Polygon, polygonOf } from './inside.ts';
import {
  between,
  isSamePoint,
  mapSegment,
  type Outline,
  type OutlineLoop,
  reversedLoop,
  rounded,
} from './outline.ts';
import { boundaryPieces, chain, fillOnLeft, type OutlinePiece, piecesOf, type Region } from './pieces.ts';

export const mergeModes = ['union', 'combine', 'fragment', 'intersect', 'subtract'] as const;
export type MergeMode = (typeof mergeModes)[number];

const regions: Readonly<Record<Exclude<MergeMode, 'fragment'>, readonly Region[]>> = {
  union: [(a, b) => a || b],
  intersect: [(a, b) => a && b],
  subtract: [(a, b) => a && !b],
  combine: [(a, b) => b && !a, (a, b) => a && !b],
};

/** The areas that a mode makes of outlines, each as its loops. One may be empty, except in `fragment`. */
export function mergeOutlines(
  outlines: readonly Outline[],
  mode: MergeMode,
): readonly (readonly OutlineLoop[])[] {
  const [first, ...others] = outlines as [Outline, ...Outline[]];
  if (mode === 'fragment') return fragments(first, others);
  return [others.reduce((one, other) => joined(one, other, mode), first).loops];
}

/** Each shape cuts the pieces that those before it left, and adds what of it lies outside them. */
function fragments(first: Outline, others: readonly Outline[]): readonly (readonly OutlineLoop[])[] {
  let [pieces, covered] = [[first], first];
  for (const shape of others) {
    const cut = (['subtract', 'intersect'] as const).flatMap(mode =>
      pieces.map(piece => joined(piece, shape, mode)),
    );
    pieces = [joined(shape, covered, 'subtract'), ...cut].filter(({ loops }) => loops.length > 0);
    covered = joined(covered, shape, 'union');
  }
  return pieces.map(({ loops }) => loops);
}

/** The one area that two outlines make. */
export function joined(first: Outline, second: Outline, mode: Exclude<MergeMode, 'fragment'>): Outline {
  const tolerance = Math.max(first.tolerance, second.tolerance);
  const outlines = [first, second].map(orientOutline) as [Outline, Outline];
  const cuts = crossingsBetween(...outlines);
  const [pieces, otherPieces] = outlines.map((outline, at) => piecesOf(outline, cuts[at]!)) as [
    readonly OutlinePiece[],
    readonly OutlinePiece[],
  ];
  const [polygons, otherPolygons] = outlines.map(({ loops }) => loops.map(polygonOf)) as [
    Polygon[],
    Polygon[],
  ];
  const area = (region: Region): readonly OutlineLoop[] =>
    chain([
      ...boundaryPieces(pieces, polygons, otherPolygons, true, region).map(piece => ({
        piece,
        source: 'a' as const,
      })),
      ...boundaryPieces(otherPieces, otherPolygons, polygons, false, region).map(piece => ({
        piece,
        source: 'b' as const,
      })),
    ]);
  return { loops: regions[mode].flatMap(area), tolerance };
}

/** Every curve that crosses itself in three parts, the middle one a small loop. */
export function splitSelfLoops(outline: Outline): Outline {
  let isSplit = false;
  const loops = outline.loops.map(loop =>
    loop.flatMap(segment => {
      const crossing = segment.kind === 'cubic' ? cubicSelfCrossing(segment) : undefined;
      if (segment.kind !== 'cubic' || !crossing) return [segment];
      isSplit = true;
      const [t1, t2] = crossing;
      const meeting = rounded(between(cubicAt(segment, t1), cubicAt(segment, t2), 0.5));
      return [
        { ...subCubic(segment, 0, t1), to: meeting },
        { ...subCubic(segment, t1, t2), from: meeting, to: meeting },
        { ...subCubic(segment, t2, 1), from: meeting },
      ];
    }),
  );
  return isSplit ? { ...outline, loops } : outline;
}

/** The edge of what an outline fills, with that on the left of every loop. */
export function orientOutline(outline: Outline): Outline {
  const split = splitSelfLoops(outline);
  const polygons = split.loops.map(polygonOf);
  const cuts = ownCrossings(split);
  const pieces = piecesOf(split, cuts);
  if (!isCut(cuts)) {
    const loops = pieces.map(piece =>
      fillOnLeft(piece, polygons) === false ? reversedLoop(piece.segments) : piece.segments,
    );
    return { ...outline, loops };
  }
  const turned = pieces.flatMap(piece => {
    const isLeft = fillOnLeft(piece, polygons);
    if (isLeft === undefined) return [];
    const { startId, endId, segments } = piece;
    return [isLeft ? piece : { startId: endId, endId: startId, segments: reversedLoop(segments) }];
  });
  return { ...outline, loops: chain(turned.map(piece => ({ piece, source: 'a' }))) };
}

const isCut = (cuts: Cuts) => cuts.some(loop => loop.some(segment => segment.length > 0));

/** Whole EMU, outer loops one way round and holes the other, each from its topmost corner on. */
export function normalizeMergedLoops(loops: readonly OutlineLoop[]): readonly OutlineLoop[] {
  const whole = loops
    .map(loop =>
      loop
        .map(segment => mapSegment(segment, rounded))
        .filter(segment => segment.kind === 'cubic' || !isSamePoint(segment.from, segment.to)),
    )
    .filter(loop => loop.length > 0);
  const polygons = whole.map(polygonOf);
  return whole.map((loop, at) => {
    const others = polygons.toSpliced(at, 1);
    const middles = loop
      .toSorted((one, other) => segmentLength(other) - segmentLength(one))
      .map(segment => pointAt(segment, 0.5));
    const middle = middles.find(point => boundaryDistance(point, others) > 1e-6) ?? middles[0]!;
    const isHole = inside(middle, others);
    return fromTop(signedArea(polygons[at]!) > 0 === isHole ? reversedLoop(loop) : loop);
  });
}

export function signedArea(polygon: Polygon): number {
  let [area, before] = [0, polygon.at(-1)!];
  for (const now of polygon) {
    area += before.x * now.y - now.x * before.y;
    before = now;
  }
  return area / 2;
}

function fromTop(loop: OutlineLoop): OutlineLoop {
  const first = loop.reduce((best, { from }, at) => {
    const top = loop[best]!.from;
    return from.y < top.y || (from.y === top.y && from.x < top.x) ? at : best;
  }, 0);
  return [...loop.slice(first), ...loop.slice(0, first)];
}
