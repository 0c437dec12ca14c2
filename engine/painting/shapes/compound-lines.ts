// Lines that consist of two or three: each is drawn beside the path, and together they are as wide as the single line.
import type { Outline } from '#drawing/model/paint.ts';
import type { PathCommand } from '#types/scene.ts';

export interface LineBand {
  /** To the right of the path's direction: inwards where it runs clockwise. */
  readonly offset: number;
  readonly width: number;
}

/** Offset and width in parts of the whole line's width. */
const shares: Readonly<Record<NonNullable<Outline['compound']>, readonly (readonly [number, number])[]>> = {
  sng: [[0, 1]],
  dbl: [
    [-1 / 3, 1 / 3],
    [1 / 3, 1 / 3],
  ],
  thickThin: [
    [-0.2, 0.6],
    [0.4, 0.2],
  ],
  thinThick: [
    [-0.4, 0.2],
    [0.2, 0.6],
  ],
  tri: [
    [-5 / 12, 1 / 6],
    [0, 1 / 3],
    [5 / 12, 1 / 6],
  ],
};

/** The bands of a line; one for an ordinary line. */
export const compoundBands = (compound: Outline['compound'], width: number): readonly LineBand[] =>
  (shares[compound ?? 'sng'] ?? shares.sng).map(([offset, share]) => ({
    offset: offset * width,
    width: share * width,
  }));

type Point = readonly [x: number, y: number];

interface Polyline {
  readonly points: readonly Point[];
  readonly isClosed: boolean;
}

/** The path moved aside. Closed parts grow and shrink the same way, whichever way they run. */
export function besidePath(commands: readonly PathCommand[], offset: number): readonly PathCommand[] {
  if (offset === 0) return commands;
  return polylinesOf(commands).flatMap(line => {
    const side = line.isClosed && areaOf(line.points) < 0 ? -offset : offset;
    const moved = movedAside(line, side);
    const drawn = moved.map((point, index): PathCommand => [index ? 'L' : 'M', ...point]);
    return line.isClosed ? [...drawn, ['Z'] as const] : drawn;
  });
}

const piecesPerCurve = 24;

function polylinesOf(commands: readonly PathCommand[]): Polyline[] {
  const lines: { points: Point[]; isClosed: boolean }[] = [];
  for (const command of commands) {
    const line = lines.at(-1);
    if (command[0] === 'M') lines.push({ points: [[command[1], command[2]]], isClosed: false });
    else if (line && command[0] === 'Z') line.isClosed = true;
    else if (line && command[0] === 'L') line.points.push([command[1], command[2]]);
    else if (line) line.points.push(...curvePoints(line.points.at(-1)!, command));
  }
  return lines
    .map(({ points, isClosed }) => ({ points: distinct(points, isClosed), isClosed }))
    .filter(hasLength);
}

const hasLength = ({ points }: Polyline): boolean => points.length > 1;

const isSame = ([x, y]: Point, [u, v]: Point): boolean => Math.hypot(x - u, y - v) < 1e-6;

/** Without points that lie on their neighbor: they have no direction. */
function distinct(points: readonly Point[], isClosed: boolean): Point[] {
  const kept = points.filter((point, index) => index === 0 || !isSame(point, points[index - 1]!));
  return isClosed && kept.length > 1 && isSame(kept[0]!, kept.at(-1)!) ? kept.slice(0, -1) : kept;
}

function curvePoints([x0, y0]: Point, command: PathCommand): Point[] {
  const numbers = command.slice(1) as number[];
  return Array.from({ length: piecesPerCurve }, (_, index): Point => {
    const t = (index + 1) / piecesPerCurve;
    const u = 1 - t;
    const weights =
      numbers.length === 4 ? [u * u, 2 * u * t, t * t] : [u ** 3, 3 * u * u * t, 3 * u * t * t, t ** 3];
    const along = (start: number, axis: number) =>
      weights.reduce((sum, weight, at) => sum + weight * (at === 0 ? start : numbers[2 * at - 2 + axis]!), 0);
    return [along(x0, 0), along(y0, 1)];
  });
}

/** Above 0 for outlines that run clockwise on the page. */
function areaOf(points: readonly Point[]): number {
  return points.reduce((sum, [x, y], index) => {
    const [nextX, nextY] = points[(index + 1) % points.length]!;
    return sum + x * nextY - nextX * y;
  }, 0);
}

/** Corners meet where their sides do; outwards, very sharp ones are cut. */
function movedAside({ points, isClosed }: Polyline, offset: number): Point[] {
  const normals = points.map((point, index): Point | undefined => {
    const next = points[index + 1] ?? (isClosed ? points[0] : undefined);
    if (!next) return undefined;
    const [dx, dy] = [next[0] - point[0], next[1] - point[1]];
    const length = Math.hypot(dx, dy);
    return [-dy / length, dx / length];
  });
  const lengthAt = (index: number) => {
    const [from, to] = [points.at(index)!, points[(index + 1) % points.length]!];
    return Math.hypot(to[0] - from[0], to[1] - from[1]);
  };
  return points.flatMap(([x, y], index): Point[] => {
    const before = normals[index - 1] ?? (isClosed ? normals.at(-1) : undefined);
    const after = normals[index];
    const one = before ?? after!;
    const other = after ?? before!;
    const bend = 1 + one[0] * other[0] + one[1] * other[1];
    const aside = ([nx, ny]: Point): Point => [x + nx * offset, y + ny * offset];
    const meeting: Point = [(one[0] + other[0]) / bend, (one[1] + other[1]) / bend];
    if (bend >= 0.1) return [aside(meeting)];
    const isInner = (one[0] * other[1] - one[1] * other[0]) * offset > 0;
    if (!isInner) return [aside(one), aside(other)];
    // Inwards, sides meet within their own length.
    const reach = Math.hypot(...meeting) * Math.abs(offset);
    const share = Math.min(1, Math.min(lengthAt(index - 1), lengthAt(index)) / reach);
    return [aside([meeting[0] * share, meeting[1] * share])];
  });
}
