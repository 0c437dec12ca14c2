// Where a shape of the deck model stands on the scene of its slide.
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';

/** The shape's box in points, with its turn and mirroring. */
export function frameOf(shape: SlideShape): ShapeFrame {
  const { left, top, width, height, rotation, flipH, flipV } = shape;
  return {
    x: left,
    y: top,
    width,
    height,
    ...(rotation && { rotation }),
    ...(flipH && { flipH }),
    ...(flipV && { flipV }),
  };
}
