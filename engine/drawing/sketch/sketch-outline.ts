// Outlines as if drawn by hand: the stored geometry holds the wavering lines, and the area that they enclose.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { EmuBox } from '#drawing/outlines/bounds.ts';
import { cubicAt, segmentLength } from '#drawing/outlines/cubic.ts';
import {
  between,
  type FreeformPath,
  type FreeformSegment,
  type OutlineSegment,
  type Point,
} from '#drawing/outlines/outline.ts';
import {
  type ConnectionSite,
  commandsOf,
  customGeometry,
  paintOf,
  roundFreeformPaths,
} from '#drawing/outlines/write-outline.ts';
import { mersenneTwister } from './noise.ts';

export const sketchStyles = ['curved', 'freehand', 'scribble'] as const;
export type SketchStyle = (typeof sketchStyles)[number];

/** In shares of the shape's size. */
interface Hand {
  /** How far lines stray. */
  readonly sway: number;
  /** From one turn to the next. */
  readonly pace: number;
  /** How often each line is drawn. */
  readonly strokes: number;
}

const hands: Readonly<Record<SketchStyle, Hand>> = {
  curved: { sway: 0.012, pace: 0.22, strokes: 1 },
  freehand: { sway: 0.008, pace: 0.08, strokes: 1 },
  scribble: { sway: 0.018, pace: 0.12, strokes: 2 },
};

/** Large shapes aren't drawn by a larger hand. */
const reach = { least: 190_500, most: 3_810_000 };

/** A place on a segment, and the unit vector across it there; of a segment without length that is none. */
export function segmentAt(
  segment: OutlineSegment,
  t: number,
): { readonly at: Point; readonly normal: Point } {
  const { from, to } = segment;
  if (segment.kind === 'line')
    return { at: between(from, to, t), normal: across(to.x - from.x, to.y - from.y) };
  const { c1, c2 } = segment;
  const rest = 1 - t;
  const [a, b, c] = [3 * rest ** 2, 6 * rest * t, 3 * t ** 2];
  return {
    at: cubicAt(segment, t),
    normal: across(
      a * (c1.x - from.x) + b * (c2.x - c1.x) + c * (to.x - c2.x),
      a * (c1.y - from.y) + b * (c2.y - c1.y) + c * (to.y - c2.y),
    ),
  };
}

function across(x: number, y: number): Point {
  const length = Math.hypot(x, y) || 1;
  return { x: -y / length, y: x / length };
}

export interface Sketch {
  /** Only their lines are seen. */
  readonly stroke: readonly FreeformPath[];
  /** Only their areas are. */
  readonly fill: readonly FreeformPath[];
}

/** The same for the same seed. `paths` count from the corner of a box of that size. */
export function sketchOf(
  paths: readonly FreeformPath[],
  { cx, cy }: Pick<EmuBox, 'cx' | 'cy'>,
  style: SketchStyle,
  seed: number,
): Sketch {
  const { sway, pace, strokes } = hands[style];
  const size = Math.min(reach.most, Math.max(reach.least, Math.hypot(cx, cy)));
  const next = mersenneTwister(seed);
  const noise = () => (next() / 0xffffffff) * 2 - 1;
  const draw = (path: FreeformPath) => wavering(path, size * sway, size * pace, noise);
  const drawn = paths.map(path => ({
    path,
    lines: Array.from({ length: strokes }, () => draw(path)),
  }));
  return {
    stroke: drawn.flatMap(({ path, lines }) => (path.unstroked ? [] : lines)),
    fill: drawn.flatMap(({ path, lines }) =>
      path.fill === 'none' ? [] : [{ ...lines[0]!, fill: path.fill }],
    ),
  };
}

function wavering(path: FreeformPath, sway: number, pace: number, noise: () => number): FreeformPath {
  const runs = smoothRuns(segmentsOf(path));
  const drawn = runs.map(run =>
    run.flatMap((segment, index) => {
      const steps = Math.max(1, Math.round(segmentLength(segment) / pace));
      const places = Array.from({ length: steps }, (_, step) => step / steps);
      if (index === run.length - 1) places.push(1);
      return places.map(t => {
        const { at, normal } = segmentAt(segment, t);
        const by = noise() * sway;
        return { x: at.x + normal.x * by, y: at.y + normal.y * by };
      });
    }),
  );
  // Corners meet: each run begins where the one before it ended.
  for (const [index, points] of drawn.entries()) {
    const before = index > 0 ? drawn[index - 1] : path.closed ? drawn.at(-1) : undefined;
    if (before) points[0] = before.at(-1)!;
  }
  return {
    start: drawn[0]?.[0] ?? path.start,
    closed: path.closed,
    segments: drawn.flatMap(curveThrough),
  };
}

function segmentsOf({ start, segments, closed }: FreeformPath): readonly OutlineSegment[] {
  let from = start;
  const found = segments.map((segment): OutlineSegment => {
    const whole = { ...segment, from };
    from = segment.to;
    return whole;
  });
  const isOpen = closed && Math.hypot(from.x - start.x, from.y - start.y) > 1;
  return (isOpen ? [...found, { kind: 'line', from, to: start } as const] : found).filter(
    segment => segmentLength(segment) > 1,
  );
}

/** Segments that go over into each other without a corner. */
function smoothRuns(segments: readonly OutlineSegment[]): readonly OutlineSegment[][] {
  const runs: OutlineSegment[][] = [];
  for (const segment of segments) {
    const last = runs.at(-1)?.at(-1);
    const [one, other] = last ? [segmentAt(last, 1).normal, segmentAt(segment, 0).normal] : [];
    const isSmooth = one && other && one.x * other.x + one.y * other.y > 0.95;
    if (isSmooth) runs.at(-1)!.push(segment);
    else runs.push([segment]);
  }
  return runs;
}

/** A smooth line through all points. */
function curveThrough(points: readonly Point[]): readonly FreeformSegment[] {
  const slope = (at: number): Point => {
    const [before, after] = [points[Math.max(0, at - 1)]!, points[Math.min(points.length - 1, at + 1)]!];
    return { x: (after.x - before.x) / 6, y: (after.y - before.y) / 6 };
  };
  return points.slice(1).map((to, index) => {
    const [from, leaving, arriving] = [points[index]!, slope(index), slope(index + 1)];
    return {
      kind: 'cubic',
      c1: { x: from.x + leaving.x, y: from.y + leaving.y },
      c2: { x: to.x - arriving.x, y: to.y - arriving.y },
      to,
    };
  });
}

export function sketchGeometry(
  { stroke, fill }: Sketch,
  sites: readonly ConnectionSite[],
  size: Pick<EmuBox, 'cx' | 'cy'>,
): LosslessNode {
  const element = (path: FreeformPath, paint: object) =>
    create('a:path', { w: size.cx, h: size.cy, ...paint, extrusionOk: 0 }, commandsOf(path));
  return customGeometry(
    sites.map(({ x, y, ...site }) => ({ ...site, x: Math.round(x), y: Math.round(y) })),
    size,
    [
      ...roundFreeformPaths(stroke).map(path => element(path, { fill: 'none' })),
      ...roundFreeformPaths(fill).map(path => element(path, paintOf({ ...path, unstroked: true }))),
    ],
  );
}
