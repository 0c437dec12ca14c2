// Puts drawn objects into the text, and selects them.
import { endPictureRequest } from '#docx/edit/forms/picture-control.ts';
import { insertPicture, replacePicture } from '#docx/edit/objects/pictures/new-picture.ts';
import { together } from '#docx/edit/session/together.ts';
import { newPicture, pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { objectsOn } from './object-places.ts';

export const insertAndSelect = (view: WordRooms, name: string, run: Parameters<WordRooms['edit']>[1]): void =>
  selectingNew(view, () => view.edit(name, run));

/** Runs an edit, and selects the object that it puts in. */
export function selectingNew(view: WordRooms, edit: () => void): void {
  const { pages } = view.pages;
  const near = [view.caretPage, view.caretPage + 1].filter(page => page < pages.count);
  const known = new Set(near.flatMap(page => objectsOn(pages, page).map(({ id }) => id)));
  edit();
  view.objects.selectNew(known);
}

/** Puts pictures in one after the other; the last one is selected. */
export async function putPictures(view: WordRooms, pictures: readonly Blob[]): Promise<void> {
  for (const picture of pictures)
    insertAndSelect(view, tr('Insert Picture'), insertPicture(await newPicture(picture)));
}

/** Asks for another picture in the place of the selected one. */
export async function changePicture(view: WordRooms): Promise<void> {
  const [picture] = await pickPictures(false);
  // The text may have moved on while the picture was read.
  const { place } = view.objects;
  if (picture && place)
    view.edit(tr('Change Picture'), together(replacePicture(place, picture), endPictureRequest));
}
