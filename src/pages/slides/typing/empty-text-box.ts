// A text box without a word in it shows nothing, and nobody would find it again: it goes when its text is left.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { isVisibleFill } from '#painting/shapes/fill-paint.ts';
import type { OpenText } from './text-typing.ts';

/** To be called with the text that was open until now. */
export function dropEmptyBox(view: SlideEditor, { shape, lines }: OpenText): void {
  const { slide, readOnly, selection } = view;
  const { shapeType, isPlaceholder, fill, outline, parentGroupId } = shape;
  const isSeen = isVisibleFill(fill) || (outline !== undefined && !outline.none);
  const isBox = shapeType === 'TEXT_BOX' && !isPlaceholder && parentGroupId === undefined && !isSeen;
  const isLeft = !selection.shapes.includes(shape.id) && slide?.shapes.includes(shape);
  if (!isBox || !isLeft || readOnly || lines.some(({ text }) => text !== '')) return;
  void view.edit([{ type: 'shape.delete', slideIndex: slide!.index, shapeId: String(shape.id) }], {
    foreseen: view.withSlide({ ...slide!, shapes: slide!.shapes.filter(each => each !== shape) }),
  });
}
