// Where a shape of the deck model stands on the scene of its slide.
import type { ShapeFrame } from '#painting/shapes/shape-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { pointsPerPixel } from '#types/units.ts';

/** The shape's box in points, with its turn and mirroring. */
export function frameOf(shape: SlideShape): ShapeFrame {
  const { left, top, width, height, rotation, flipH, flipV } = shape;
  return {
    x: left * pointsPerPixel,
    y: top * pointsPerPixel,
    width: width * pointsPerPixel,
    height: height * pointsPerPixel,
    ...(rotation && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
  };
}
