// Puts a new shape on the slide in front.
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { nothing } from './selection.ts';

interface InsertOptions {
  readonly opensText?: boolean;
  /** An empty placeholder that the shape takes the place of. */
  readonly instead?: SlideShape | undefined;
}

/** Settles when the shape is there and selected; what is typed meanwhile goes into it. */
export const insertShape = (
  view: SlideRooms,
  name: string,
  shape: ShapeInsert,
  options: InsertOptions = {},
): Promise<void> => view.keepKeysFor(insertAndSelect(view, name, shape, options));

/** The deck once something took a placeholder's place: nothing else can go into it. */
export const withoutShape = (view: SlideRooms, gone: SlideShape): DeckModel => {
  const slide = view.slide!;
  return view.withSlide({ ...slide, shapes: slide.shapes.filter(shape => shape !== gone) });
};

async function insertAndSelect(
  view: SlideRooms,
  name: string,
  shape: ShapeInsert,
  { opensText = false, instead }: InsertOptions,
): Promise<void> {
  if (!view.slide) return;
  const { index: slideIndex, shapes: before } = view.slide;
  const replaced: DeckOperation[] = instead
    ? [{ type: 'shape.delete', slideIndex, shapeId: String(instead.id) }]
    : [];
  await view.edit([{ type: 'shape.insert', slideIndex, shape }, ...replaced], {
    name,
    select: nothing,
    ...(instead && { foreseen: withoutShape(view, instead) }),
  });
  // Where somebody goes on before it is there, it shows only with the last step.
  if (!view.editor.isForeseen) await view.editor.foreseen();
  const shapes = view.slide?.index === slideIndex ? view.slide.shapes : [];
  const isNew = ({ id, parentGroupId }: SlideShape) =>
    parentGroupId === undefined && !before.some(each => each.id === id);
  const made = shapes.find(isNew);
  if (made && opensText) view.openText({ shape: made });
  // Shapes are often drawn one after the other, from the same gallery.
  else if (made) view.select({ shapes: [made.id], isNew: shape.shapeType === 'PICTURE' });
}
