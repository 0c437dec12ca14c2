// What the person looks at in a presentation.

import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckPlace } from '#shared/documents/document-place.ts';

export function deckPlace(view: SlideEditor): DeckPlace {
  const { current, count, slideSelection, selected, selection } = view;
  // `editingShapeId` is the first selected shape's id, and the key is left out entirely unless the
  // selection has a text range and at least one shape is selected.
  return {
    kind: 'pptx',
    slideIndex: current,
    slideCount: count,
    selectedSlideIndexes: slideSelection,
    selectedShapes: selected.map(({ id, name, textContent: text }) => ({ id, name, text })),
    ...(selection.text && selected[0] && { editingShapeId: selected[0].id }),
  };
}
