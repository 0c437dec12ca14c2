// The objects of a document that stand outside its lines.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';

export type FloatingObject = DrawingImage | DrawingTextBox;

const known = new WeakMap<WordDocumentModel, readonly FloatingObject[]>();

/** Floating pictures and shapes, then all text boxes, group members among them: the same list for the same model. */
export function floatingObjectsOf(doc: WordDocumentModel): readonly FloatingObject[] {
  let objects = known.get(doc);
  if (objects === undefined) {
    objects = [...doc.images.filter(image => !image.inline), ...doc.textBoxes];
    known.set(doc, objects);
  }
  return objects;
}
