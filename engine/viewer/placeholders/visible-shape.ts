// Whether a shape would show anything at all.
import type { SlideShape } from '#pptx/deck-model/shape.ts';

export const hasText = (shape: SlideShape): boolean => shape.textContent.trim() !== '';

/** Whether a placeholder was filled with something other than text. */
export const holdsContent = (shape: SlideShape): boolean =>
  holdsOwnPicture(shape) || shape.chartData !== undefined || shape.tableData !== undefined;

const holdsOwnPicture = (shape: SlideShape): boolean =>
  shape.imageData !== undefined || shape.imageLink !== undefined || shape.svgImageData !== undefined;

/** An empty placeholder shows only where it asks to be filled. */
export function isInvisibleShape(shape: SlideShape): boolean {
  if (shape.shapeType === 'GROUP') return true;
  return shape.isPlaceholder && isEmptyPlaceholder(shape) && !hasOwnPaint(shape);
}

export const isEmptyPlaceholder = (shape: SlideShape): boolean =>
  shape.isPlaceholder && !hasText(shape) && !holdsContent(shape) && shape.diagram === undefined;

/** A shape of a diagram that waits for its picture. */
export const isPicturePlace = ({ smartArtTakesPicture, fill }: SlideShape): boolean =>
  smartArtTakesPicture === true && fill?.type !== 'picture';

function hasOwnPaint({ fill, outline }: SlideShape): boolean {
  const isFilled = fill !== undefined && fill.type !== 'none';
  return isFilled || (outline?.color !== undefined && !outline.none);
}
