// Where slide text meets the shapes around it.
//
// The shape builder asks for text once, in the shape's own upright plane; it then places what it gets on the slide,
// turned with the shape and never mirrored.

import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';

/** All lengths are points from the top left corner of the shape's upright box. */
export interface TextFrame {
  /** The size of the shape's box. */
  readonly width: number;
  readonly height: number;
  /** Where the shape's form leaves room for text; the body's insets are still to be taken off. */
  readonly box: Box;
}

export interface LaidOutText {
  /** Back to front, in the frame's coordinates; what text stands on its side carries a transform of its own. */
  readonly primitives: readonly Primitive[];
  /** How high the text is, insets included: what a shape that fits its text needs. */
  readonly height: number;
}

/** `source` is the body's place, for painted text to tell its own. */
export type LayOutShapeText = (
  body: TextBody,
  frame: TextFrame,
  context: ShapeBuildContext,
  source?: SceneSource,
) => LaidOutText;

/** A form may leave its text no width at all: then lines end where paragraphs do, and not after every letter. */
export function unwrappedWithoutRoom<Body extends TextBody>(body: Body, shapeWidth: number, box: Box): Body {
  const isLevel = (body.textDirection ?? 'horz') === 'horz';
  const hasRoom = shapeWidth <= 0 || Math.abs(box.width) > shapeWidth * 1e-9;
  return hasRoom || !isLevel ? body : { ...body, wordWrap: false, marginLeftPt: 0, marginRightPt: 0 };
}

/** The part of the shape's box that its form leaves to text, as seen from the upright text. */
export function textBoxOf(shape: SlideShape, { width, height, flipH, flipV }: ShapeFrame): Box {
  const { smartArtTextFrame: insets, connectionGeometry: geometry } = shape;
  if (insets) {
    const { left, top, right, bottom } = insets;
    const isTurned = Math.abs(Math.abs((shape.textRotation ?? 0) % 180) - 90) < 45;
    const [across, down] = isTurned ? [height, width] : [width, height];
    return {
      x: (width - across) / 2 + left * across,
      y: (height - down) / 2 + top * down,
      width: across * (1 - left - right),
      height: down * (1 - top - bottom),
    };
  }
  if (!geometry) return { x: 0, y: 0, width, height };
  const { left, top, right, bottom } = outlineOf(geometry, width, height, shape.shapeAdjustments).textBox;
  // An upside-down shape has its text turned with it, which mirrors the box sideways as well.
  const isMirrored = Boolean(flipH) !== Boolean(flipV);
  return { x: isMirrored ? width - right : left, y: top, width: right - left, height: bottom - top };
}
