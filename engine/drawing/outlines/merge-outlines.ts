// Unites, cuts and divides the areas of shapes.
import { arrange } from './arrangement.ts';
import { pointAt, segmentLength } from './cubic.ts';
import { boundaryDistance, inside, type Polygon, polygonOf } from './inside.ts';
import { isSamePoint, mapSegment, type Outline, type OutlineLoop, reversedLoop, rounded } from './outline.ts';
import { loopsAround, type Region } from './regions.ts';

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
  const arrangement = arrange([first, second]);
  return { loops: regions[mode].flatMap(region => loopsAround(arrangement, region)) };
}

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
