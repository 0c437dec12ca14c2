// Puts drawn objects into the text, and selects them.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { endPictureRequest } from '#docx/edit/forms/picture-control.ts';
import { type DrawingPlace, drawingPlace } from '#docx/edit/objects/find-drawing.ts';
import { formatObjects } from '#docx/edit/objects/format/format-objects.ts';
import { objectFormat } from '#docx/edit/objects/format/object-format.ts';
import { insertPictures, replacePicture } from '#docx/edit/objects/pictures/new-picture.ts';
import { drawingOffsets } from '#docx/edit/objects/place/relocate-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import { changedSize, fillsPage } from '#pages/shared/pictures/changed-size.ts';
import {
  newPicture,
  type PickedPicture,
  pickPicture,
  pickPictures,
  putReadable,
} from '#pages/shared/pictures/picked-pictures.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { coverBox } from '#shapes/format/cover-box.ts';
import { tr } from '#types/tr.ts';
import { isInline, isNumbered, type ShownObject } from './object-places.ts';

export const insertAndSelect = (view: WordRooms, name: string, run: Parameters<WordRooms['edit']>[1]): void =>
  selectingNew(view, () => view.edit(name, run));

/** Runs an edit, and selects the object that it puts in; of several, the last one. */
export function selectingNew(view: WordRooms, edit: () => void): void {
  const known = new Set(drawnObjects(view.session.document));
  edit();
  const { document, selection } = view.session;
  const made =
    drawnObjects(document).findLast(id => isNumbered(id) && !known.has(id)) ??
    objectBefore(document, selection.focus);
  if (made) view.objects.selectNew(made);
}

/** Runs an edit, and selects the objects that it puts beside the text; behind those in the line, the caret goes on. */
export function selectingPasted(view: WordRooms, edit: () => void): void {
  const known = new Set(drawnObjects(view.session.document));
  edit();
  const { images, textBoxes } = view.session.document.model;
  const floating = [...images, ...textBoxes].filter(model => !isInline(model));
  const made = floating.flatMap(({ source: { objectId } }) => objectId ?? []);
  const pasted = made.filter(id => isNumbered(id) && !known.has(id));
  const last = pasted.at(-1);
  if (last === undefined) return;
  view.objects.selectNew(last);
  view.objects.choose(pasted);
}

const drawnObjects = ({ model }: WordEditingDocument): readonly string[] =>
  [...model.images, ...model.textBoxes].flatMap(({ source: { objectId } }) => objectId ?? []);

/** What the older markup holds has no number of its own; it was put in before the caret. */
const objectBefore = (document: WordEditingDocument, { paragraph, offset }: WordPosition) =>
  drawnObjects(document).find(id => {
    const stored = document.paragraph(paragraph);
    const place = stored && drawingPlace(document, paragraph, id);
    return place && !isNumbered(id) && drawingOffsets(stored.node, place)?.end === offset;
  });

/** Puts pictures in one behind the other; the last one is selected. */
const putRead = (view: WordRooms, pictures: readonly PickedPicture[]): void =>
  insertAndSelect(view, tr('Insert Picture'), insertPictures(pictures));

export const choosePictures = (view: WordRooms): Promise<void> =>
  pickPictures(newPicture, pictures => putRead(view, pictures));

export const putPictures = (view: WordRooms, files: readonly Blob[]): Promise<void> =>
  putReadable(
    files,
    file => newPicture(file),
    pictures => putRead(view, pictures),
  );

/** The name is what those hear who don't see it. */
export const putIcon = async (view: WordRooms, icon: Blob, name: string): Promise<void> =>
  insertAndSelect(view, tr('Insert Icon'), insertPictures([{ ...(await newPicture(icon)), altText: name }]));

/** Asks for another picture in the place of the selected one. */
export async function changePicture(view: WordRooms): Promise<void> {
  const picture = await pickPicture();
  // The text may have moved on while the picture was read.
  const { place, shown } = view.objects;
  if (!picture || !place || !shown) return;
  view.edit(tr('Change Picture'), together(...changing(view, shown, place, picture), endPictureRequest));
}

/** A picture that fills its page stays that large, cropped. */
function changing(
  view: WordRooms,
  { frame, member }: ShownObject,
  place: DrawingPlace,
  picture: PickedPicture,
): readonly WordCommand[] {
  // Members count in their group's own units.
  if (member !== undefined) return [replacePicture(place, picture)];
  if (fillsPage(frame, view.pages.pages.page(view.objects.page))) {
    const { imageCrop } = coverBox({ ...covering, imageSize: picture }, frame.width, frame.height);
    return [
      replacePicture(place, picture, frame),
      ...(imageCrop ? [formatObjects([place], { imageCrop })] : []),
    ];
  }
  const { imageCrop: crop, pictureRoom } = objectFormat(view.session.document, place) ?? {};
  const { size, room } = changedSize(picture, { now: frame, room: pictureRoom, crop });
  return [replacePicture(place, picture, size), formatObjects([place], { pictureRoom: room })];
}

const covering = { type: 'picture', imageFit: 'cover' } as const;
