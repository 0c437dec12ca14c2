// How far a turned shape reaches: less than its frame does, where its outline leaves the corners free.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { PathCommand } from '#types/scene.ts';

type Point = readonly [x: number, y: number];

export interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Steps in which a curve is followed. */
const steps = 12;
/** A pointed corner of a line ends at so many times its half width. */
const miterLimit = 8;

/** The form of a shape or picture at a size in EMU; nothing for drawings that have none. */
function formOf(properties: LosslessNode | undefined, width: number, height: number): SizedShape | undefined {
  const geometry = first(properties, 'prstGeom');
  const definition = presetShape(attribute(geometry, 'prst') ?? '');
  if (!definition || !(width > 0 && height > 0)) return undefined;
  const guides = elements(first(geometry, 'avLst') ?? geometry!, 'gd').map(guide => [
    attribute(guide, 'name') ?? '',
    Number(/^val (-?\d+)/.exec(attribute(guide, 'fmla') ?? '')?.[1] ?? 0),
  ]);
  return new SizedShape(definition, width, height, Object.fromEntries(guides));
}

/** The points around a form that is drawn in one go, in EMU from the frame's corner. */
export function pointsAround(
  properties: LosslessNode | undefined,
  width: number,
  height: number,
): readonly Point[] | undefined {
  const paths = formOf(properties, width, height)?.paths() ?? [];
  const points = paths.length === 1 ? followed(paths[0]!.commands) : [];
  return points.length > 2 ? points : undefined;
}

/** Of the line as it is painted, from the middle of the frame, in EMU; nothing for drawings that are as large as their frame. */
export function turnedOutline(
  properties: LosslessNode | undefined,
  width: number,
  height: number,
  degrees: number,
): Bounds | undefined {
  const shape = formOf(properties, width, height);
  if (!shape) return undefined;
  const line = first(properties, 'ln');
  const half = first(line, 'noFill') ? 0 : (numberOf(line, 'w') || 9525) / 2;
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const points = shape
    .paths()
    .flatMap(({ commands }) => painted(followed(commands), half))
    .map(([x, y]) => [x - width / 2, y - height / 2] as const)
    .map(([x, y]): Point => [x * cos - y * sin, x * sin + y * cos]);
  if (points.length === 0) return undefined;
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
}

/** The corners of a path, and places along its curves. */
function followed(commands: readonly PathCommand[]): readonly Point[] {
  const points: Point[] = [];
  for (const [, ...numbers] of commands) {
    const corners = numbers.flatMap((x, at): readonly Point[] =>
      at % 2 === 0 ? [[x as number, numbers[at + 1] as number]] : [],
    );
    const from = points.at(-1);
    if (corners.length < 2 || !from) points.push(...corners);
    else for (let step = 1; step <= steps; step++) points.push(along([from, ...corners], step / steps));
  }
  return points;
}

/** A place on the curve that these points pull. */
const along = (points: readonly Point[], share: number): Point =>
  points.length === 1
    ? points[0]!
    : along(
        points.slice(1).map(([x, y], at): Point => {
          const [fromX, fromY] = points[at]!;
          return [fromX + (x - fromX) * share, fromY + (y - fromY) * share];
        }),
        share,
      );

/** The outer edge of a line along these points: further out at pointed corners. */
function painted(points: readonly Point[], half: number): readonly Point[] {
  const distinct = points.filter(([x, y], at) => {
    const [nextX, nextY] = points[(at + 1) % points.length]!;
    return Math.hypot(nextX - x, nextY - y) > 1;
  });
  return distinct.map((point, at): Point => {
    const towards = (other: Point): Point => {
      const [x, y] = [other[0] - point[0], other[1] - point[1]];
      const length = Math.hypot(x, y) || 1;
      return [x / length, y / length];
    };
    const before = towards(distinct.at(at - 1)!);
    const next = towards(distinct[(at + 1) % distinct.length]!);
    const [x, y] = [before[0] + next[0], before[1] + next[1]];
    const length = Math.hypot(x, y);
    // Twice the cosine of half the angle between both lines.
    const sine = Math.sqrt(Math.max(0, 1 - (length / 2) ** 2));
    if (length < 1e-6) return point;
    const reach = half * Math.min(miterLimit, 1 / Math.max(sine, 1e-6));
    return [point[0] - (x / length) * reach, point[1] - (y / length) * reach];
  });
}
