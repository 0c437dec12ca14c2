// Puts a new shape on the slide in front.
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { nothing } from './selection.ts';

interface InsertOptions {
  readonly opensText?: boolean;
}

export interface PlacedShape {
  readonly shape: ShapeInsert;
  /** An empty placeholder that the shape takes the place of. */
  readonly instead?: SlideShape | undefined;
}

/** Settles when the shape is there and selected; what is typed meanwhile goes into it. */
export const insertShape = (
  view: SlideRooms,
  name: string,
  shape: ShapeInsert,
  options: InsertOptions = {},
): Promise<void> => insertShapes(view, name, [{ shape }], options);

/** The same with several as one step. */
export const insertShapes = (
  view: SlideRooms,
  name: string,
  shapes: readonly PlacedShape[],
  options: InsertOptions = {},
): Promise<void> => view.keepKeysFor(insertAndSelect(view, name, shapes, options));

/** The deck once something took a placeholder's place: nothing else can go into it. */
export const withoutShape = (view: SlideRooms, ...gone: readonly SlideShape[]): DeckModel => {
  const slide = view.slide!;
  return view.withSlide({ ...slide, shapes: slide.shapes.filter(shape => !gone.includes(shape)) });
};

async function insertAndSelect(
  view: SlideRooms,
  name: string,
  placed: readonly PlacedShape[],
  { opensText = false }: InsertOptions,
): Promise<void> {
  if (!view.slide) return;
  const { index: slideIndex, shapes: before } = view.slide;
  const replaced = placed.flatMap(({ instead }) => instead ?? []);
  const operations: readonly DeckOperation[] = [
    ...placed.map(({ shape }) => ({ type: 'shape.insert', slideIndex, shape }) as const),
    ...replaced.map(({ id }) => ({ type: 'shape.delete', slideIndex, shapeId: String(id) }) as const),
  ];
  await view.edit(operations, {
    name,
    select: nothing,
    ...(replaced.length > 0 && { foreseen: withoutShape(view, ...replaced) }),
  });
  // Where somebody goes on before it is there, it shows only with the last step.
  if (!view.editor.isForeseen) await view.editor.foreseen();
  const shapes = view.slide?.index === slideIndex ? view.slide.shapes : [];
  const isNew = ({ id, parentGroupId }: SlideShape) =>
    parentGroupId === undefined && !before.some(each => each.id === id);
  const made = shapes.filter(isNew);
  if (made[0] && opensText) view.openText({ shape: made[0] });
  else if (made.length > 0) view.select({ shapes: made.map(({ id }) => id), isNew: true });
}
