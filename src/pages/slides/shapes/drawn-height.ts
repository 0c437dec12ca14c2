// How high tables really are: rows grow with their text, whatever the file says.
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** In points. */
export function drawnHeight(session: DeckSession, slide: Slide, shape: SlideShape): number {
  if (!shape.tableData) return shape.height;
  const bottoms = session.cells(slide, shape).map(({ box }) => box.y + box.height);
  return Math.max(shape.top, ...bottoms) - shape.top;
}

/** The shapes with the boxes that a person sees. */
export const asDrawn = (
  session: DeckSession,
  slide: Slide,
  shapes: readonly SlideShape[],
): readonly SlideShape[] =>
  shapes.map(shape => (shape.tableData ? { ...shape, height: drawnHeight(session, slide, shape) } : shape));
