// Where slide text meets the shapes around it.
//
// The shape builder asks for text once, in the shape's own upright plane; it then places what it gets on the slide,
// turned with the shape and never mirrored.
import type { TextBody } from '#text/text-body.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/stage/build-context.ts';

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
