// A drawn shape of a Word document or a worksheet as scene primitives.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { planeOf, type ShapeFrame, turnWithin } from '#painting/scene/shape-frame.ts';
import { solidObject } from '#painting/space/solid.ts';
import type { PathPrimitive, Primitive, SceneSource } from '#types/scene.ts';
import { beveledEdges } from './bevels.ts';
import { withFillOverlay } from './fill-overlay.ts';
import { fadedFill, isVisibleFill, overFilledPart, pathFill } from './fill-paint.ts';
import { outlineOf } from './outlines.ts';
import { pictureFill } from './picture-fill.ts';
import { effectsBelow, innerShadows, shadedInside, softEdged } from './shape-effects.ts';
import { isPainted, strokedPaths } from './stroked-paths.ts';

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
  const { line, effects = {}, geometry = noGeometry, adjustments } = shape;
  const { colors = {}, source } = context;
  if (![frame.x, frame.y, frame.width, frame.height].every(Number.isFinite)) return [];
  const plane = planeOf(frame);
  const { box, transform } = plane;
  const place = { kind: 'path' as const, ...box, ...(transform && { transform }), ...(source && { source }) };
  const outline = outlineOf(geometry, frame.width, frame.height, adjustments);
  const own = geometry.kind === 'custom' ? overFilledPart(shape.fill, outline.paths, frame) : shape.fill;
  const fill = effects.seeThrough ? fadedFill(own, 1 - effects.seeThrough) : own;
  // Lines lie over areas that have none, in whatever order both are stored.
  const paths = outline.paths.toSorted((one, other) => Number(one.stroke) - Number(other.stroke));
  const painted = paths.flatMap(path => {
    const outline = { ...place, commands: path.commands };
    const paint = pathFill(fill, path.fill, colors, turnWithin(transform));
    const pictures = path.fill === 'none' ? [] : picturesIn(outline, fill, context);
    const lines = line && path.stroke ? strokedPaths(outline, paint, line, colors) : undefined;
    return [...pictures, ...(lines ?? (isPainted(paint) ? [{ ...outline, ...paint }] : []))];
  });
  const filled = paths.filter(path => path.fill !== 'none' && isVisibleFill(fill));
  const outlines = filled.map(({ commands }) => ({ ...place, commands }));
  const { fillOverlay } = effects;
  const mixed = fillOverlay ? withFillOverlay(painted, outlines, fillOverlay, colors) : painted;
  const flat = {
    below: effectsBelow(painted, effects, plane, colors),
    face: [
      ...shadedInside(
        softEdged(mixed, effects.softEdgeRadiusPt),
        innerShadows(painted, effects, plane, colors),
      ),
      ...(effects.bevel ? beveledEdges(outlines, effects.bevel) : []),
    ],
    outlines,
  };
  return solidObject(flat, frame, effects.space, colors);
}

function picturesIn(
  outline: PathPrimitive,
  fill: Fill | undefined,
  { colors = {}, pictureOf }: ShapeContext,
): Primitive[] {
  const picture = fill?.type === 'picture' ? pictureOf?.(fill) : undefined;
  return fill && picture ? pictureFill(fill, picture, outline, colors) : [];
}
