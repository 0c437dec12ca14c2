// A drawn shape of a Word document or a worksheet as scene primitives.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { PathPrimitive, Primitive, SceneSource } from '#types/scene.ts';
import { isVisibleFill, pathFill } from './fill-paint.ts';
import { strokeOf, withLineEnds } from './line-paint.ts';
import { outlineOf } from './outlines.ts';
import { pictureFill } from './picture-fill.ts';
import { effectsBelow, innerShadows, softEdged } from './shape-effects.ts';
import { planeOf, type ShapeFrame } from './shape-frame.ts';

export interface DrawnShape {
  readonly geometry?: ShapeGeometry;
  readonly adjustments?: Readonly<Record<string, number>>;
  readonly fill?: Fill;
  readonly line?: Outline;
  readonly effects?: Effects;
}

export interface ShapeContext {
  readonly source?: SceneSource;
  /** What colors that refer to a theme stand for; colors that were worked out before need none. */
  readonly colors?: ColorsBySlot;
  /** The picture of a fill as a data URI; nothing where it can't be shown. */
  readonly pictureOf?: (fill: Fill) => string | undefined;
}

const noGeometry: ShapeGeometry = { kind: 'none' };

/**
 * The shape's fill, line and effects in its frame, back to front. Nothing for a shape that shows neither fill
 * nor line.
 */
export function shapePrimitives(
  shape: DrawnShape,
  frame: ShapeFrame,
  context: ShapeContext = {},
): readonly Primitive[] {
  const { fill, line, effects = {}, geometry = noGeometry, adjustments } = shape;
  const { colors = {}, source, pictureOf } = context;
  if (![frame.x, frame.y, frame.width, frame.height].every(Number.isFinite)) return [];
  const plane = planeOf(frame);
  const { box, transform } = plane;
  const stroke = strokeOf(line, colors);
  const picture = fill?.type === 'picture' ? pictureOf?.(fill) : undefined;
  const place = {
    kind: 'path' as const,
    ...box,
    ...(transform && { transform }),
    ...(source && { source }),
  };
  const painted = outlineOf(geometry, frame.width, frame.height, adjustments).paths.flatMap(path => {
    const items: Primitive[] = [];
    const paint = pathFill(fill, path.fill, colors, frame.rotation);
    const isFilled = path.fill !== 'none' && isVisibleFill(fill);
    if (isFilled && picture)
      items.push(...pictureFill(fill, picture, { ...place, commands: path.commands }, colors));
    const isStroked = stroke && path.stroke;
    if (!isStroked || !line) {
      if (Object.keys(paint).length) items.push({ ...place, ...paint, commands: path.commands });
      return items;
    }
    const ended = withLineEnds(path.commands, line, stroke.strokeWidth ?? 1);
    if (ended.heads.length === 0) items.push({ ...place, ...paint, ...stroke, commands: path.commands });
    else {
      if (Object.keys(paint).length) items.push({ ...place, ...paint, commands: path.commands });
      items.push({ ...place, ...stroke, commands: ended.commands });
    }
    const { dash: _, ...solid } = stroke;
    const heads = ended.heads.map(
      ({ commands, isOpen }): PathPrimitive => ({
        ...place,
        commands,
        ...(isOpen ? solid : { fill: stroke.stroke! }),
      }),
    );
    return [...items, ...heads];
  });
  return [
    ...effectsBelow(painted, effects, plane, colors),
    ...softEdged(painted, effects.softEdgeRadiusPt),
    ...innerShadows(painted, effects, plane, colors),
  ];
}
