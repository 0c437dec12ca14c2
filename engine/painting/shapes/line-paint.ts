// Lines of the drawing model as strokes, and the ends that they carry.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText, LineEnd, Outline } from '#drawing/model/paint.ts';
import type { PathCommand, PathPrimitive } from '#types/scene.ts';
import { gradientPaint } from './fill-paint.ts';

export type Stroke = Pick<
  PathPrimitive,
  | 'stroke'
  | 'strokeGradient'
  | 'strokeInside'
  | 'strokeWidth'
  | 'lineCap'
  | 'lineJoin'
  | 'miterLimit'
  | 'dash'
>;

/** A line that states no width is a pixel wide. */
const usualWidth = 0.75;

/** Drawn and left out in turn, in widths of the line. */
const dashes: Readonly<Record<string, readonly number[]>> = {
  dot: [1, 3],
  sysDot: [1, 1],
  dash: [4, 3],
  sysDash: [3, 1],
  lgDash: [8, 3],
  dashDot: [4, 3, 1, 3],
  sysDashDot: [3, 1, 1, 1],
  lgDashDot: [8, 3, 1, 3],
  lgDashDotDot: [8, 3, 1, 3, 1, 3],
  sysDashDotDot: [3, 1, 1, 1, 1, 1],
};

const caps = { flat: 'butt', rnd: 'round', sq: 'square' } as const;

/** Nothing for a line that isn't drawn. */
export function strokeOf(line: Outline | undefined, colors: ColorsBySlot): Stroke | undefined {
  const stroke = line?.none ? undefined : resolveColorText(line?.color, colors);
  if (!line || !stroke) return undefined;
  const strokeWidth = line.widthPt || usualWidth;
  const dash = dashOf(line, strokeWidth);
  const strokeGradient = lineGradient(line, colors);
  return {
    stroke,
    ...(strokeGradient && { strokeGradient }),
    ...(line.alignment === 'in' && { strokeInside: true }),
    strokeWidth,
    ...(dash && { dash }),
    ...(line.lineCap && { lineCap: caps[line.lineCap] }),
    lineJoin: line.lineJoin ?? 'round',
    ...(line.miterLimit && line.miterLimit >= 100_000 && { miterLimit: line.miterLimit / 100_000 }),
  };
}

function lineGradient(
  { gradientStops, gradientAngle }: Outline,
  colors: ColorsBySlot,
): Stroke['strokeGradient'] {
  if (!gradientStops || gradientAngle === undefined) return undefined;
  const shown = (color: ColorText) => resolveColorText(color, colors);
  return gradientPaint({ type: 'gradient', gradientStops, gradientAngle }, shown);
}

/** Caps reach beyond a dash by half the line's width on both sides, so dashes are drawn shorter by as much. */
export function dashOf(
  { customDash, dashStyle, lineCap = 'flat' }: Outline,
  width: number,
): number[] | undefined {
  const pattern = customDash?.flatMap(stop => [stop.dash, stop.space]) ?? dashes[dashStyle ?? ''];
  if (!pattern?.length) return undefined;
  const reach = lineCap === 'flat' ? 0 : 1;
  const lengths = pattern.map((length, index) =>
    index % 2 ? (length + reach) * width : Math.max(0.01, length - reach) * width,
  );
  return lengths.every(length => length > 0 && Number.isFinite(length)) ? lengths : undefined;
}

type Point = readonly [number, number];

const sizes = { sm: 2, med: 3, lg: 5 } as const;
/** Ends of thin lines are drawn as for a line of this width, or nobody would see them. */
const leastWidth = 1.5;

interface LineHead {
  readonly commands: readonly PathCommand[];
  /** Drawn as a line itself instead of filled. */
  readonly isOpen: boolean;
  /** How far the line stops before its end. */
  readonly inset: number;
}

/** The end of a line at `tip`, which is reached from `from`. Nothing for a plain end. */
function lineHead(end: LineEnd | undefined, tip: Point, from: Point, width: number): LineHead | undefined {
  if (!end || end.type === 'none') return undefined;
  const unit = Math.max(width, leastWidth);
  const length = unit * sizes[end.len ?? 'med'];
  const half = (unit * sizes[end.w ?? 'med']) / 2;
  const distance = Math.hypot(tip[0] - from[0], tip[1] - from[1]) || 1;
  const [ux, uy] = [(tip[0] - from[0]) / distance, (tip[1] - from[1]) / distance];
  /** `along` counts back from the tip, `aside` to the left of the line. */
  const at = (along: number, aside: number): Point => [
    tip[0] - ux * along - uy * aside,
    tip[1] - uy * along + ux * aside,
  ];
  const polygon = (points: readonly Point[]): PathCommand[] => [
    ...points.map((point, index): PathCommand => [index ? 'L' : 'M', ...point]),
    ['Z'],
  ];
  switch (end.type) {
    case 'triangle':
      return {
        commands: polygon([at(0, 0), at(length, half), at(length, -half)]),
        isOpen: false,
        inset: length * 0.9,
      };
    case 'stealth':
      return {
        commands: polygon([at(0, 0), at(length, half), at(length * 0.6, 0), at(length, -half)]),
        isOpen: false,
        inset: length * 0.55,
      };
    case 'diamond':
      return {
        commands: polygon([at(-length / 2, 0), at(0, half), at(length / 2, 0), at(0, -half)]),
        isOpen: false,
        inset: 0,
      };
    case 'oval':
      return { commands: ellipse(at, length / 2, half), isOpen: false, inset: 0 };
    default:
      return {
        commands: [
          ['M', ...at(length, half)],
          ['L', ...at(0, 0)],
          ['L', ...at(length, -half)],
        ],
        isOpen: true,
        inset: width / 2,
      };
  }
}

function ellipse(at: (along: number, aside: number) => Point, along: number, aside: number): PathCommand[] {
  const reach = 0.5523;
  const turn = (a: number, b: number, c: number, d: number, e: number, f: number): PathCommand => [
    'C',
    ...at(a * along, b * aside),
    ...at(c * along, d * aside),
    ...at(e * along, f * aside),
  ];
  return [
    ['M', ...at(along, 0)],
    turn(1, reach, reach, 1, 0, 1),
    turn(-reach, 1, -1, reach, -1, 0),
    turn(-1, -reach, -reach, -1, 0, -1),
    turn(reach, -1, 1, -reach, 1, 0),
    ['Z'],
  ];
}

const pointAt = (command: PathCommand): Point => command.slice(-2) as unknown as Point;

export interface EndedLine {
  /** The line, drawn back from its ends as far as they cover it. */
  readonly commands: readonly PathCommand[];
  readonly heads: readonly LineHead[];
}

const isSamePoint = ([x, y]: Point, [u, v]: Point): boolean => Math.hypot(x - u, y - v) < 0.001;

const pointsOf = ([, ...numbers]: PathCommand): Point[] =>
  Array.from({ length: numbers.length / 2 }, (_, index) => [numbers[2 * index]!, numbers[2 * index + 1]!]);

/** Without steps that lead nowhere, such as those of a connector whose middle was pulled to its end. */
function moving(commands: readonly PathCommand[]): readonly PathCommand[] {
  return commands.filter((command, index) => {
    const from = index > 0 && pointAt(commands[index - 1]!);
    return !from || pointsOf(command).some(point => !isSamePoint(point, from));
  });
}

/** An open path with its line ends. Closed ones have none. */
export function withLineEnds(commands: readonly PathCommand[], line: Outline, width: number): EndedLine {
  if (commands.some(command => command[0] === 'Z')) return { commands, heads: [] };
  const drawn = moving(commands);
  const points = drawn.flatMap(pointsOf);
  const [first, end] = [points[0], points.at(-1)];
  if (drawn.length < 2 || !first || !end) return { commands, heads: [] };
  // A curve may begin with a handle that lies on its end.
  const afterFirst = points.find(point => !isSamePoint(point, first))!;
  const beforeEnd = points.findLast(point => !isSamePoint(point, end))!;
  const head = lineHead(line.headEnd, first, afterFirst, width);
  const tail = lineHead(line.tailEnd, end, beforeEnd, width);
  const shortened = [...drawn];
  if (head?.inset) shortened[0] = ['M', ...drawnBack(first, afterFirst, head.inset)];
  if (tail?.inset)
    shortened[drawn.length - 1] = [
      ...drawn.at(-1)!.slice(0, -2),
      ...drawnBack(end, beforeEnd, tail.inset),
    ] as never;
  return { commands: shortened, heads: [head, tail].filter(each => each !== undefined) };
}

function drawnBack([x, y]: Point, from: Point, inset: number): Point {
  const distance = Math.hypot(x - from[0], y - from[1]);
  const share = distance > 0 ? Math.min(1, inset / distance) : 0;
  return [x + (from[0] - x) * share, y + (from[1] - y) * share];
}
