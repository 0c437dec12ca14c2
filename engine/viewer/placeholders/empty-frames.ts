// Frames that wait for text.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { hasText, holdsContent } from './visible-shape.ts';

/** A placeholder or text box of the slide itself that holds nothing, and is large enough to be seen. */
export function isEmptyTextFrame(shape: SlideShape): boolean {
  if (shape.sourceLayer || hasText(shape) || holdsContent(shape) || shape.diagram) return false;
  if (shape.width <= 1 || shape.height <= 1) return false;
  return shape.isPlaceholder ? shape.shapeType !== 'GROUP' : shape.shapeType === 'TEXT_BOX';
}
