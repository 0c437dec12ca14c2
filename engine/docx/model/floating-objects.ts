// The objects of a document that stand outside its lines.
import { remembered } from '#core/lists/remembered.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';

export type FloatingObject = DrawingImage | DrawingTextBox;

/** Floating pictures and shapes, then all text boxes, group members among them: the same list for the same model. */
export const floatingObjectsOf = remembered((doc: WordDocumentModel): readonly FloatingObject[] => [
  ...doc.images.filter(image => !image.inline),
  ...doc.textBoxes,
]);
