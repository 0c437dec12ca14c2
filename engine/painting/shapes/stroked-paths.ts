// A path with its line: one stroke or several beside each other, with what stands at its ends.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { PathCommand, PathPrimitive } from '#types/scene.ts';
import { besidePath, compoundBands } from './compound-lines.ts';
import { strokeOf, withLineEnds } from './line-paint.ts';

export const isPainted = (paint: object): boolean => Object.keys(paint).length > 0;

/** The path with its fill, its line and the ends of that; nothing for a line that isn't drawn. */
export function strokedPaths(
  outline: PathPrimitive,
  paint: Partial<PathPrimitive>,
  line: Outline,
  colors: ColorsBySlot,
): PathPrimitive[] | undefined {
  const stroke = strokeOf(line, colors);
  if (!stroke) return undefined;
  const hasCappedDashes = stroke.dash !== undefined && (stroke.lineCap ?? 'butt') !== 'butt';
  const drawn = hasCappedDashes ? closingSideFirst(outline.commands) : outline.commands;
  const ended = withLineEnds(drawn, line, stroke.strokeWidth ?? 1);
  const bands = compoundBands(line.compound, stroke.strokeWidth ?? 1);
  const isSingle = bands.length === 1;
  if (ended.heads.length === 0 && isSingle) return [{ ...outline, commands: drawn, ...paint, ...stroke }];
  const { dash: _, ...solid } = stroke;
  const heads = ended.heads.map(({ commands, isOpen }) => ({
    ...outline,
    commands,
    ...(isOpen ? solid : { fill: stroke.stroke! }),
  }));
  const filled = isPainted(paint) ? [{ ...outline, ...paint }] : [];
  const lines = bands.map(({ offset, width }) => ({
    ...outline,
    ...stroke,
    strokeWidth: width,
    commands: besidePath(ended.commands, offset),
  }));
  return [...filled, ...lines, ...heads];
}

type Point = readonly [x: number, y: number];

const endOf = (command: PathCommand): Point => command.slice(-2) as unknown as Point;
const isSame = ([x, y]: Point, [u, v]: Point): boolean => Math.hypot(x - u, y - v) < 0.01;

/** A closed outline that begins with the side that closes it: there the first of dashes with caps is drawn. */
export function closingSideFirst(commands: readonly PathCommand[]): readonly PathCommand[] {
  const [move, ...others] = commands;
  const sides = others.slice(0, -1);
  const isOneRing = others.at(-1)?.[0] === 'Z' && sides.every(([letter]) => letter !== 'M' && letter !== 'Z');
  if (!move || !isOneRing) return commands;
  const start = endOf(move);
  const last = sides.at(-1);
  const closesItself = last?.[0] === 'L' && isSame(endOf(last), start);
  const drawn = closesItself ? sides.slice(0, -1) : sides;
  const corner = drawn.at(-1);
  if (!corner || isSame(endOf(corner), start)) return commands;
  return [['M', ...endOf(corner)], ['L', ...start], ...drawn, ['Z']];
}
