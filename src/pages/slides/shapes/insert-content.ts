// Puts pictures and tables on the slide in front.
import { changedSize, fillsPage } from '#pages/shared/pictures/changed-size.ts';
import { commonPicture, ownSizeOf } from '#pages/shared/pictures/picked-pictures.ts';
import { standInOf } from '#pages/shared/pictures/stand-in.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { lowEnough, usualRowHeight } from '#pages/slides/clipboard/pasted-table.ts';
import { blobUri } from '#pages/slides/deck/deck-pictures.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { TableInsert } from '#pptx/edit/tables/new-table.ts';
import { coverBox } from '#shapes/format/cover-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { isEmptyPlaceholder } from '#viewer/placeholders/visible-shape.ts';
import { inPoints } from './frames.ts';
import { insertShapes, withoutShape } from './insert-shape.ts';
import { besideEachOther } from './picture-stairs.ts';
import { nothing } from './selection.ts';

/** The empty placeholder that new content fills, when there is one for it. */
export const slotFor = (view: SlideRooms, types: readonly string[]): SlideShape | undefined =>
  slotsFor(view, types)[0];

/** All of them, the selected ones first. */
function slotsFor({ selected, slide }: SlideRooms, types: readonly string[]): readonly SlideShape[] {
  const all = new Set([...selected, ...(slide?.shapes ?? [])]);
  return [...all].filter(shape => isEmptyPlaceholder(shape) && types.includes(shape.placeholderType ?? ''));
}

/** In the middle of the slide, or of a placeholder; never larger than there is room. */
export function placedOnSlide(view: SlideRooms, size: PictureSize, room?: SlideShape): Box {
  const { width, height } = view.deck.dimensions;
  const box = room
    ? { x: room.left, y: room.top, width: room.width, height: room.height }
    : { x: width * 0.05, y: height * 0.05, width: width * 0.9, height: height * 0.9 };
  const scale = Math.min(
    room ? Number.POSITIVE_INFINITY : 1,
    box.width / size.width,
    box.height / size.height,
  );
  const own = { width: size.width * scale, height: size.height * scale };
  return { x: box.x + (box.width - own.width) / 2, y: box.y + (box.height - own.height) / 2, ...own };
}

/** The placeholders that take a picture, as files name them. */
const pictureSlots: Readonly<Record<string, string>> = { PICTURE: 'pic', OBJECT: 'obj', CLIP_ART: 'clipArt' };

/** The empty placeholder that a picture fills next. */
export const pictureSlot = (view: SlideRooms): SlideShape | undefined =>
  slotFor(view, Object.keys(pictureSlots));

/** A picture stays in the placeholder that it fills. One made for pictures is covered by it, without being distorted. */
function inSlot(slot: SlideShape, size: PictureSize | undefined) {
  const { placeholderType = '', placeholderIdx: index, left, top, width, height } = slot;
  const type = pictureSlots[placeholderType]!;
  const placeholder = { type, ...(index !== undefined && { index }) };
  if (type !== 'pic' || !size) return { placeholder };
  const fill = { type: 'picture', imageFit: 'cover', imageSize: size } as const;
  const { imageCrop } = coverBox(fill, width, height);
  return { placeholder, left, top, width, height, ...(imageCrop && { imageCrop }) };
}

/** A picture as the slide takes it. */
interface ReadPicture {
  readonly image: Pick<ShapeInsert, 'imageData' | 'imageContentType' | 'imageFallbackData'>;
  /** Whoever writes the slide can read the sizes of more kinds than the browser. */
  readonly size: PictureSize | undefined;
}

export async function readPicture(given: Blob, known?: PictureSize): Promise<ReadPicture> {
  const picture = await commonPicture(given);
  const [uri, size, standIn] = await Promise.all([
    blobUri(picture),
    known ?? ownSizeOf(given),
    standInOf(picture),
  ]);
  const imageData = uri.slice(uri.indexOf(',') + 1);
  return { image: { imageData, imageContentType: picture.type, ...standIn }, size };
}

interface PictureOptions {
  /** What it shows, for who can't see it. A file's name doesn't say that. */
  readonly name?: string;
  readonly at?: Point | undefined;
}

/**
 * Puts pictures on the slide in front, as one step: with their middles at a point, or in the places of empty placeholders
 * for them, or in the middle. Where no placeholder takes them, each lies a little beside the one before it.
 */
export async function insertPictures(
  view: SlideRooms,
  pictures: readonly ReadPicture[],
  { name, at }: PictureOptions = {},
): Promise<void> {
  if (!view.slide) return;
  const slots = at ? [] : slotsFor(view, Object.keys(pictureSlots));
  const own = pictures.map(({ size }, index) => {
    const box = placedOnSlide(view, inPoints(size ?? { width: 640, height: 480 }), slots[index]);
    return at ? { ...box, x: at.x - box.width / 2, y: at.y - box.height / 2 } : box;
  });
  const inSlots = own.slice(0, slots.length);
  const boxes = [...inSlots, ...besideEachOther(view.deck.dimensions, own.slice(slots.length))];
  const placed = pictures.map(({ image, size }, index) => {
    const slot = slots[index];
    const { x: left, y: top, width, height } = boxes[index]!;
    const shape: ShapeInsert = {
      shapeType: 'PICTURE',
      ...image,
      ...{ left, top, width, height },
      ...(!size && { imageFit: 'contain' }),
      ...(slot && inSlot(slot, size)),
      ...(name && { altText: name }),
    };
    return { shape, instead: slot };
  });
  await insertShapes(view, tr('Insert Picture'), placed);
}

/** The same with a single one; `size` is for one whose pixels don't tell it. */
export const insertPicture = async (
  view: SlideRooms,
  picture: Blob,
  { size, ...options }: PictureOptions & { readonly size?: PictureSize | undefined } = {},
): Promise<void> => insertPictures(view, [await readPicture(picture, size)], options);

/**
 * Another picture in the middle of the frame of the selected one, as large as fits into it. What fills its placeholder, or
 * the slide, stays filled.
 */
export async function changePicture(view: SlideRooms, picture: Blob): Promise<void> {
  const [shape] = view.selected;
  if (shape) await view.edit(await pictureChange(view, shape, picture));
}

/** The same for any picture of the slide, as edits. */
export async function pictureChange(
  view: SlideRooms,
  shape: SlideShape,
  picture: Blob,
): Promise<readonly DeckOperation[]> {
  const { slide } = view;
  if (!slide) return [];
  const [uri, size = shape, standIn] = await Promise.all([
    blobUri(picture),
    ownSizeOf(picture),
    standInOf(picture),
  ]);
  const frame = { x: shape.left, y: shape.top, width: shape.width, height: shape.height };
  const isFilled = shape.placeholderType === 'PICTURE' || fillsPage(frame, view.deck.dimensions);
  const fitted = isFilled ? undefined : changedSize(size, { now: frame, room: shape.pictureRoom });
  const { width, height } = fitted?.size ?? frame;
  const fill = { type: 'picture', imageFit: 'cover', imageSize: size } as const;
  const { imageCrop } = isFilled ? coverBox(fill, width, height) : {};
  const at = { slideIndex: slide.index, shapeId: String(shape.id) };
  const imageData = uri.slice(uri.indexOf(',') + 1);
  return [
    { type: 'picture.replace', ...at, imageData, imageContentType: picture.type, ...standIn },
    {
      type: 'shape.update',
      ...at,
      updates: {
        left: shape.left + (shape.width - width) / 2,
        top: shape.top + (shape.height - height) / 2,
        width,
        height,
        ...(imageCrop && { imageCrop }),
        ...(fitted && { pictureRoom: fitted.room }),
      },
    },
  ];
}

interface TableOptions {
  readonly name?: string;
  /** What is typed next goes into the first cell. */
  readonly opensText?: boolean;
  /** What the table is given beside its texts; widths of columns count beside each other. */
  readonly table?: Partial<TableInsert>;
  /** What else belongs to the same step; the new table answers to `newTableId` there. */
  readonly more?: readonly DeckOperation[];
}

export const newTableId = 'new-table';

/** Settles when the table is there and selected. */
export const insertTable = (
  view: SlideRooms,
  values: readonly (readonly string[])[],
  options: TableOptions = {},
): Promise<void> => view.keepKeysFor(insertAndSelect(view, values, options));

async function insertAndSelect(
  view: SlideRooms,
  values: readonly (readonly string[])[],
  { name = tr('Insert Table'), opensText = false, table = {}, more = [] }: TableOptions,
): Promise<void> {
  const { slide } = view;
  if (!slide) return;
  const slot = slotFor(view, ['TABLE', 'OBJECT']);
  const { width, height } = view.deck.dimensions;
  const room = slot ?? { left: width * 0.1, top: height * 0.3, width: width * 0.8 };
  const { left, top } = room;
  // However many rows there are, the table ends on the slide.
  const bottom = slot ? slot.top + slot.height : height * 0.95;
  const rowHeight = Math.min(usualRowHeight, (bottom - top) / values.length);
  // A table takes over the id of the placeholder that it fills.
  const known = new Set(slide.shapes.filter(shape => shape.tableData).map(({ id }) => id));
  const { columnWidths, excelCells, ...given } = table;
  const share = room.width / (columnWidths ?? []).reduce((sum, each) => sum + each, 0);
  const operation = {
    type: 'table.insert',
    slideIndex: slide.index,
    frameId: newTableId,
    table: {
      left,
      top,
      width: room.width,
      height: rowHeight * values.length,
      values,
      ...given,
      ...(excelCells && { excelCells: lowEnough(excelCells, rowHeight) }),
      ...(columnWidths && { columnWidths: columnWidths.map(each => each * share) }),
    },
    ...(slot && { placeholderShapeId: String(slot.id) }),
  } as const;
  await view.edit([operation, ...more], {
    name,
    select: nothing,
    ...(slot && { foreseen: withoutShape(view, slot) }),
  });
  if (!view.editor.isForeseen) await view.editor.foreseen();
  const made = view.slide?.shapes.find(({ id, tableData }) => tableData && !known.has(id));
  if (made && opensText) view.openText({ shape: made, cell: { row: 0, column: 0 } });
  else if (made) view.select({ shapes: [made.id] });
}
