// A document's pictures, shapes, diagrams and stretched texts as scene primitives, wherever layout places them.
import type { OfficePackage } from '#core/package/office-package.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { translatePrimitive } from '#painting/scene/move-primitive.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { type ShapeContext, shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { diagramPrimitives } from './diagrams/diagram-primitives.ts';
import { withRoundDots } from './round-dots.ts';
import { bentWords } from './vml/bent-words.ts';
import { vmlTextPathPrimitives } from './vml/text-path.ts';

export interface DrawingTools {
  readonly package: OfficePackage;
  readonly measure: TextMeasurer;
  /** Draws the chart in a part; charts stay empty without it. */
  readonly chart?: (part: string, box: Box, source: SceneSource) => readonly Primitive[];
}

/** The drawing, back to front, with its frame's top left corner at (x, y). A group's member stands inside the frame. */
export function drawingPrimitives(
  image: DrawingImage,
  x: number,
  y: number,
  tools: DrawingTools,
): readonly Primitive[] {
  // The order of the checks decides what is drawn: picture data goes first, then stretched text,
  // then charts and diagrams, and a plain shape is what remains.
  const { source, graphic, textPath } = image;
  const frame = frameOf(image, x, y);
  if (image.dataUri) return pictureOf(image, frame);
  if (textPath) {
    const { text, font, bend } = textPath;
    const { width, height, rotation = 0 } = frame;
    // Bent letters are given the whole frame and come back in place, while straight text gets only
    // its size and rotation and has to be moved to the frame's corner afterwards.
    if (bend)
      return bentWords({ text, font, bend }, frame, tools.measure).map(letter => ({ ...letter, source }));
    return vmlTextPathPrimitives(text, width, height, rotation, tools.measure, font).map(each => ({
      ...translatePrimitive(each, frame.x, frame.y),
      source,
    }));
  }
  // Without the `chart` tool the chart yields no primitives, and it doesn't fall through to
  // `shapeOf`.
  if (graphic?.kind === 'chart') return tools.chart?.(graphic.part, frame, source) ?? [];
  if (graphic?.kind === 'diagram') return diagramPrimitives(graphic, frame, tools, source);
  return shapeOf(image, frame, source);
}

/**
 * A group's member brings its own size, and its position counts from the group's corner: a group
 * at x 100 with a member at x 12 gives 112. For other drawings a rotation of 0 and flips that are
 * false are left out.
 */
function frameOf(image: DrawingImage, x: number, y: number): ShapeFrame {
  const { memberFrame, width, height, rotation, flipH, flipV } = image;
  if (memberFrame) return { ...memberFrame, x: x + memberFrame.x, y: y + memberFrame.y };
  return {
    x,
    y,
    width,
    height,
    ...(rotation && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
  };
}

/** The picture in a fill, as painters of shapes ask for it. */
export const pictureOfFill = ({ imageData, imageContentType }: Fill) =>
  imageData && imageContentType ? `data:${imageContentType};base64,${imageData}` : undefined;

function shapeOf(
  { shape, paint }: Pick<DrawingImage, 'shape' | 'paint'>,
  frame: ShapeFrame,
  source: SceneSource,
): readonly Primitive[] {
  const context: ShapeContext = { source, pictureOf: pictureOfFill };
  // Needs both the geometry and the paint; a drawing that lacks either draws nothing.
  return shape && paint ? shapePrimitives({ ...shape, ...paint }, frame, context) : [];
}

/**
 * The outline's geometry for a picture that has no shape of its own.
 */
const rectangle = { kind: 'preset', preset: 'rect' } as const;

/** A border stands wholly outside the picture, which covers nothing of it. */
function pictureOf(image: DrawingImage, frame: ShapeFrame): readonly Primitive[] {
  const { dataUri, crop, shape, outline, effects = {}, source } = image;
  // Opacity and filters are passed to the picture as settings of their own; only the remaining
  // effects go in as `effects`.
  const { opacity, filters, ...around } = effects;
  const picture = picturePrimitives(
    {
      dataUri,
      ...(crop && { crop }),
      ...shape,
      effects: around,
      ...(opacity !== undefined && { opacity }),
      ...(filters && { filters }),
    },
    frame,
    { source },
  );
  if (!outline) return picture;
  // `shape` is spread after the rectangle, so a geometry of its own replaces it and the border
  // follows the picture's form.
  const border = { geometry: rectangle, ...shape, line: outline };
  const painted = shapePrimitives(border, grown(frame, outline), { source });
  // The border comes after the picture and so is painted over it.
  return [...picture, ...withRoundDots(painted, outline)];
}

/**
 * A line is centred on its path, so the path moves out by half the line's width on each side. With
 * a 3 pt line, a picture at x 10 that is 100 wide gets a path at 8.5 that is 103 wide, and the
 * line's inner edge meets the picture at 10. An outline without a width counts as 0.75 pt;
 * rotation and flips are carried over.
 */
function grown(frame: ShapeFrame, { widthPt = 0.75 }: Outline): ShapeFrame {
  return {
    ...frame,
    x: frame.x - widthPt / 2,
    y: frame.y - widthPt / 2,
    width: frame.width + widthPt,
    height: frame.height + widthPt,
  };
}
