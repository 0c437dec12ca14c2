// Worksheets in the text: put there, opened in tabs of their own, and taken back when they are saved.
import { type EmbeddedObject, embeddedObjectNamed } from '#docx/edit/objects/embedded/embedded-objects.ts';
import { insertWorksheet, replaceWorksheet } from '#docx/edit/objects/embedded/worksheets.ts';
import { noteTaken, openHeld } from '#pages/shared/worksheets/open-held.ts';
import { shownWorksheet } from '#pages/shared/worksheets/shown-worksheet.ts';
import { insertAndSelect } from '#pages/word/objects/put-objects.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { pointsPerPixel } from '#types/units.ts';

export async function putWorksheet(view: WordRooms, name: string, workbook: Uint8Array): Promise<void> {
  insertAndSelect(view, name, insertWorksheet(await contentOf(workbook)));
}

async function contentOf(workbook: Uint8Array, before?: Uint8Array) {
  const { width, height, ...shown } = await shownWorksheet(workbook, before);
  return { ...shown, width: width * pointsPerPixel, height: height * pointsPerPixel };
}

/** In a tab of its own; saving it there brings it back. */
export const openWorksheet = (
  view: WordRooms,
  { part, id }: EmbeddedObject,
  bytes: Uint8Array,
): Promise<void> =>
  openHeld(view, `${part} ${id}`, {
    name: tr('Worksheet in {name}', { name: view.fileName.replace(/\.\w+$/, '') }),
    bytes,
  });

/** The workbook of that worksheet, as the document has it now. */
export function workbookNamed({ session }: WordRooms, name: string): Uint8Array | undefined {
  const { package: source } = session.document;
  const [part = '', id = ''] = name.split(' ');
  const content = embeddedObjectNamed(source, part, id)?.content;
  return content === undefined ? undefined : source.bytes(content);
}

/** The worksheet was saved in its own tab. */
export async function takeWorksheet(view: WordRooms, name: string, workbook: Uint8Array): Promise<void> {
  const [part = '', id = ''] = name.split(' ');
  const before = workbookNamed(view, name);
  const content = before && (await contentOf(workbook, before));
  // The text may have gone on meanwhile.
  if (!content || !workbookNamed(view, name))
    throw new UserFacingError(
      tr('The worksheet isn’t in its document any more. Save it as a file of its own to keep it.'),
    );
  if (!view.editOnce(tr('Edit Worksheet'), replaceWorksheet({ part, id }, content)))
    throw new UserFacingError(tr('This file can’t be changed. Save a copy to edit it.'));
  noteTaken(view, name, content.workbook);
}
