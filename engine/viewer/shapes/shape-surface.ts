// What a shape shows beside its text: its fill or picture, its line and its effects.
import type { Effects } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { solidEffects } from '#drawing/theme/format-scheme.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { isVisibleFill } from '#painting/shapes/fill-paint.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { recolorFilters } from '#painting/shapes/recolor.ts';
import { type DrawnShape, shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import { missingPicture } from '#painting/shapes/stand-in.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { type ShapeBuildContext, shownPicture } from '#viewer/context/build-context.ts';
import { fillBehind } from './background-fill.ts';

/**
 * In points, since it takes the place of an outline's widthPt.
 */
const pixelWidth = 0.75;

/** Back to front. */
export function shapeSurface(
  shape: SlideShape,
  frame: ShapeFrame,
  context: ShapeBuildContext,
): readonly Primitive[] {
  const { colors } = context;
  const look = lookOf(shape);
  const { fill: ownFill, imageData } = shape;
  // A shape that shows the slide's background through itself ignores its own fill, even if it has
  // one.
  const fill = shape.useBackgroundFill ? fillBehind(frame, context) : ownFill;
  const painting = {
    colors,
    pictureOf: (picture: Fill) => shownPicture(picture, context),
  };
  // Image data alone is enough to go this way, whatever the shape's type.
  if (shape.shapeType === 'PICTURE' || imageData !== undefined) {
    const backing = shape.pictureBackingFill ?? fill;
    const { geometry } = look;
    // The backing gets the fill and geometry only. Line and effects are part of look and come with
    // the picture, so passing them here too would paint them twice.
    const behind = isVisibleFill(backing)
      ? shapePrimitives({ fill: backing, ...(geometry && { geometry }) }, frame, painting)
      : [];
    const dataUri = shownPicture(shape, context);
    if (!dataUri) return [...behind, ...missingPicture(frame)];
    return [...behind, ...picture(shape, dataUri, look, frame, context)];
  }
  return shapePrimitives({ ...look, ...(fill && { fill }) }, frame, painting);
}

function picture(
  shape: SlideShape,
  dataUri: string,
  look: DrawnShape,
  frame: ShapeFrame,
  { colors }: ShapeBuildContext,
): readonly Primitive[] {
  const { imageCrop: crop, imageOpacity: opacity, imageTurnedByFrame: turnedByFrame = 0 } = shape;
  const filters = recolorFilters(shape, colors);
  // Opacity is compared with undefined because 0 is a real value, a picture that can't be seen; a
  // plain truth test would drop it and paint the picture in full.
  const own = {
    dataUri,
    turnedByFrame,
    ...(crop && { crop }),
    ...(opacity !== undefined && { opacity }),
    ...(filters && { filters }),
  };
  return picturePrimitives({ ...look, ...own }, frame, { colors });
}

/** A level line of one point is drawn a pixel wide, so that it stays sharp. */
function lineOf({ shapeType, autoShapeType = '', height, outline }: SlideShape): Outline | undefined {
  // Only a width of exactly 1 qualifies: a level line of 1 point becomes 0.75, while one of 1.5
  // points or one with any height keeps its outline.
  const isThin = shapeType === 'LINE' && height === 0 && outline?.widthPt === 1;
  // A missing end and one of type 'none' both count as having no arrowhead.
  const isPlain = [outline?.headEnd, outline?.tailEnd].every(end => !end || end.type === 'none');
  return isThin && isPlain && !autoShapeType.startsWith('bentConnector')
    ? { ...outline, widthPt: pixelWidth }
    : outline;
}

/**
 * Fields the shape lacks are left out instead of being set to undefined, so spreading the look
 * into another record can't overwrite anything with undefined. Effects are there even when empty.
 */
function lookOf(shape: SlideShape): DrawnShape {
  const { connectionGeometry, shapeAdjustments } = shape;
  const outline = lineOf(shape);
  return {
    ...(connectionGeometry && { geometry: connectionGeometry }),
    ...(shapeAdjustments && { adjustments: shapeAdjustments }),
    ...(outline && { line: outline }),
    effects: effectsOf(shape),
  };
}

/**
 * A soft edge of radius 0 drops out like a missing one.
 */
function effectsOf(shape: SlideShape): Effects {
  const { shadow, presetShadow, innerShadow, glow, reflection, softEdgeRadiusPt, fillOverlay, threeD } =
    shape;
  const effects = {
    ...(shadow && { shadow }),
    ...(presetShadow && { presetShadow }),
    ...(innerShadow && { innerShadow }),
    ...(glow && { glow }),
    ...(reflection && { reflection }),
    ...(softEdgeRadiusPt && { softEdgeRadiusPt }),
    ...(fillOverlay && { fillOverlay }),
  };
  // The effects gathered so far are passed along, so this has to come after they are collected.
  return threeD ? solidEffects(effects, threeD) : effects;
}
