// Outlines of scenes on a canvas.
import { boundsOf } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, PathCommand } from '#types/scene.ts';

/** Adds the commands to the current path, relative to an origin. */
export function traceCommands(
  context: PaintContext | Path2D,
  commands: readonly PathCommand[],
  x: number,
  y: number,
): void {
  for (const command of commands) {
    switch (command[0]) {
      case 'M':
        context.moveTo(x + command[1], y + command[2]);
        break;
      case 'L':
        context.lineTo(x + command[1], y + command[2]);
        break;
      case 'C':
        context.bezierCurveTo(
          x + command[1],
          y + command[2],
          x + command[3],
          y + command[4],
          x + command[5],
          y + command[6],
        );
        break;
      case 'Q':
        context.quadraticCurveTo(x + command[1], y + command[2], x + command[3], y + command[4]);
        break;
      default:
        context.closePath();
    }
  }
}

/** Adds an item's outline to the current path. */
export function tracePath(
  context: PaintContext | Path2D,
  item: { readonly x: number; readonly y: number; readonly commands: readonly PathCommand[] },
): void {
  traceCommands(context, item.commands, item.x, item.y);
}

/** Leaves only the box to be painted on, until the context's state is restored. */
export function clipTo(context: PaintContext, { x, y, width, height }: Box): void {
  context.beginPath();
  context.rect(x, y, width, height);
  context.clip();
}

type Point = readonly [number, number];

const endOf = (command: PathCommand): Point => command.slice(-2) as unknown as Point;

/** Where, between 0 and 1, a cubic with these values of one coordinate turns back. */
function cubicTurns(p0: number, p1: number, p2: number, p3: number): number[] {
  const a = -p0 + 3 * p1 - 3 * p2 + p3;
  const b = 2 * (p0 - 2 * p1 + p2);
  const c = p1 - p0;
  const inside = (turns: number[]) => turns.filter(turn => turn > 0 && turn < 1);
  if (Math.abs(a) < 1e-12) return Math.abs(b) < 1e-12 ? [] : inside([-c / b]);
  const discriminant = b * b - 4 * a * c;
  if (discriminant < 0) return [];
  const root = Math.sqrt(discriminant);
  return inside([(-b + root) / (2 * a), (-b - root) / (2 * a)]);
}

/** The box that the drawn outline fills, curves counted as far as they really reach. */
export function commandBounds(commands: readonly PathCommand[]): Box | undefined {
  const points: Point[] = [];
  let at: Point = [0, 0];
  for (const command of commands) {
    if (command[0] === 'Z') continue;
    const end = endOf(command);
    if (command[0] === 'C' || command[0] === 'Q') points.push(...curveExtremes(at, command));
    points.push(end);
    at = end;
  }
  return points.length ? boundsOf(points) : undefined;
}

function curveExtremes([x0, y0]: Point, command: PathCommand & readonly ['C' | 'Q', ...number[]]): Point[] {
  const [x1, y1, x2, y2, x3, y3] =
    command[0] === 'C'
      ? (command.slice(1) as number[])
      : raisedQuadratic(x0, y0, ...(command.slice(1) as [number, number, number, number]));
  const at = (t: number): Point => {
    const u = 1 - t;
    const [a, b, c, d] = [u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t];
    return [a * x0 + b * x1! + c * x2! + d * x3!, a * y0 + b * y1! + c * y2! + d * y3!];
  };
  return [...cubicTurns(x0, x1!, x2!, x3!), ...cubicTurns(y0, y1!, y2!, y3!)].map(at);
}

const raisedQuadratic = (x0: number, y0: number, x1: number, y1: number, x2: number, y2: number) => [
  x0 + (2 / 3) * (x1 - x0),
  y0 + (2 / 3) * (y1 - y0),
  x2 + (2 / 3) * (x1 - x2),
  y2 + (2 / 3) * (y1 - y2),
  x2,
  y2,
];

/** In scene units: corners between longer pieces of a curve are seen. */
const longestPiece = 4;
const mostSteps = 96;

const lengthOf = (points: readonly Point[]): number =>
  points.slice(1).reduce((sum, [x, y], at) => sum + Math.hypot(x - points[at]![0], y - points[at]![1]), 0);

/** Curves count as short straight lines, of which each has so many at least. */
export function polygonsOf(commands: readonly PathCommand[], leastSteps = 12): Point[][] {
  const polygons: Point[][] = [];
  for (const [name, ...numbers] of commands) {
    if (name === 'M') polygons.push([]);
    const polygon = polygons.at(-1);
    if (!polygon || name === 'Z') continue;
    const points = [polygon.at(-1), ...pairs(numbers)].filter(point => point !== undefined);
    if (name === 'M' || name === 'L') polygon.push(points.at(-1)!);
    else {
      const steps = Math.min(mostSteps, Math.max(leastSteps, Math.ceil(lengthOf(points) / longestPiece)));
      for (let step = 1; step <= steps; step++) polygon.push(onCurve(points, step / steps));
    }
  }
  return polygons.filter(polygon => polygon.length > 2);
}

const pairs = (numbers: readonly number[]): Point[] =>
  Array.from({ length: numbers.length / 2 }, (_, at) => [numbers[2 * at]!, numbers[2 * at + 1]!]);

/** A point of the curve with these control points. */
function onCurve(points: readonly Point[], share: number): Point {
  if (points.length === 1) return points[0]!;
  const between = points
    .slice(1)
    .map(
      (to, at): Point => [
        points[at]![0] + (to[0] - points[at]![0]) * share,
        points[at]![1] + (to[1] - points[at]![1]) * share,
      ],
    );
  return onCurve(between, share);
}
