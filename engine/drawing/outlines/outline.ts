// Outlines of shapes as lines and curves. All lengths are EMU, x to the right and y downward.

import type { OutlinePath } from '#drawing/geometry/outline-paths.ts';
import type { PathCommand } from '#types/scene.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Line {
  readonly kind: 'line';
  readonly from: Point;
  readonly to: Point;
}

export interface Cubic {
  readonly kind: 'cubic';
  readonly from: Point;
  readonly c1: Point;
  readonly c2: Point;
  readonly to: Point;
}

export type OutlineSegment = Line | Cubic;

/** Closed: each segment begins where the one before it ended. */
export type OutlineLoop = readonly OutlineSegment[];

/** The loops of one shape on its slide. What lies inside an odd number of them is filled. */
export interface Outline {
  readonly loops: readonly OutlineLoop[];
}

/** A path as shapes store it; a segment begins where the one before it ended. */
export interface FreeformPath {
  readonly start: Point;
  readonly closed: boolean;
  readonly segments: readonly FreeformSegment[];
  /** How it takes the shape's fill, where that isn't `norm`. */
  readonly fill?: OutlinePath['fill'];
  /** The shape's line doesn't follow it. */
  readonly unstroked?: boolean;
}

export type FreeformSegment = Omit<Line, 'from'> | Omit<Cubic, 'from'>;

export const line = (from: Point, to: Point): Line => ({ kind: 'line', from, to });

export const isSamePoint = (one: Point, other: Point): boolean => one.x === other.x && one.y === other.y;

export const between = (one: Point, other: Point, share: number): Point => ({
  x: one.x + (other.x - one.x) * share,
  y: one.y + (other.y - one.y) * share,
});

export const distance = (one: Point, other: Point): number => Math.hypot(other.x - one.x, other.y - one.y);

/** The same points in other places. */
export const mapSegment = (segment: OutlineSegment, place: (point: Point) => Point): OutlineSegment =>
  segment.kind === 'line'
    ? line(place(segment.from), place(segment.to))
    : {
        kind: 'cubic',
        from: place(segment.from),
        c1: place(segment.c1),
        c2: place(segment.c2),
        to: place(segment.to),
      };

/** Whole EMU, as files store them. */
export const rounded = ({ x, y }: Point): Point => ({ x: Math.round(x) || 0, y: Math.round(y) || 0 });

const reversed = (segment: OutlineSegment): OutlineSegment =>
  segment.kind === 'line'
    ? line(segment.to, segment.from)
    : { ...segment, from: segment.to, c1: segment.c2, c2: segment.c1, to: segment.from };

/** The same way in the other direction. */
export const reversedLoop = (segments: OutlineLoop): OutlineLoop => segments.toReversed().map(reversed);

const token = /[MLCQZ]|[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi;

/** Reads the paths that preset and custom geometry come to. Every loop is closed, and lower case means the same. */
export function parseOutlinePath(text: string): readonly OutlineLoop[] {
  const tokens = text.match(token) ?? [];
  const loops: OutlineLoop[] = [];
  let segments: OutlineSegment[] = [];
  let start: Point = { x: 0, y: 0 };
  let now = start;
  let at = 0;
  const point = (): Point => ({ x: Number(tokens[at++]), y: Number(tokens[at++]) });
  const close = () => {
    if (segments.length > 0) {
      if (!isSamePoint(now, start)) segments.push(line(now, start));
      loops.push(segments);
      segments = [];
    }
    now = start;
  };
  while (at < tokens.length) {
    switch (tokens[at++]!.toUpperCase()) {
      case 'M':
        close();
        now = start = point();
        break;
      case 'L': {
        const to = point();
        if (!isSamePoint(now, to)) segments.push(line(now, to));
        now = to;
        break;
      }
      case 'C': {
        const [c1, c2, to] = [point(), point(), point()];
        segments.push({ kind: 'cubic', from: now, c1, c2, to });
        now = to;
        break;
      }
      case 'Q': {
        const [control, to] = [point(), point()];
        const [c1, c2] = [between(now, control, 2 / 3), between(to, control, 2 / 3)];
        segments.push({ kind: 'cubic', from: now, c1, c2, to });
        now = to;
        break;
      }
      case 'Z':
        close();
        break;
    }
  }
  close();
  return loops;
}

/** The paths of a drawn geometry as they can be changed and stored again. */
export const freeformPaths = (paths: readonly OutlinePath[]): readonly FreeformPath[] =>
  paths.flatMap(({ commands, fill, stroke }) =>
    pathsIn(commands).map(path => ({
      ...path,
      ...(fill !== 'norm' && { fill }),
      ...(!stroke && { unstroked: true }),
    })),
  );

function pathsIn(commands: readonly PathCommand[]): readonly FreeformPath[] {
  const paths: { start: Point; closed: boolean; segments: FreeformSegment[] }[] = [];
  let now: Point = { x: 0, y: 0 };
  const open = () => {
    let path = paths.at(-1);
    if (!path || path.closed) paths.push((path = { start: now, closed: false, segments: [] }));
    return path;
  };
  for (const [letter, ...numbers] of commands) {
    const points = Array.from(
      { length: numbers.length / 2 },
      (_, at): Point => ({
        x: numbers[at * 2]!,
        y: numbers[at * 2 + 1]!,
      }),
    );
    const to = points.at(-1)!;
    if (letter === 'Z') {
      const path = open();
      path.closed = true;
      now = path.start;
      continue;
    }
    if (letter === 'M') paths.push({ start: to, closed: false, segments: [] });
    else if (letter === 'L') open().segments.push({ kind: 'line', to });
    else {
      const [one, two = one] = points as [Point, Point];
      const [c1, c2] = letter === 'Q' ? [between(now, one, 2 / 3), between(to, one, 2 / 3)] : [one, two];
      open().segments.push({ kind: 'cubic', c1, c2, to });
    }
    now = to;
  }
  return paths.filter(({ segments }) => segments.length > 0);
}
