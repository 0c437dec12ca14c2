// Files that the text holds: put there as icons, opened, and saved as files of their own.
import { kestro } from '#bridge/kestro.ts';
import {
  type EmbeddedObject,
  embeddedObjectAt,
  worksheetProgram,
} from '#docx/edit/objects/embedded/embedded-objects.ts';
import { insertObject } from '#docx/edit/objects/embedded/new-object.ts';
import { embeddedFile } from '#docx/edit/objects/embedded/packaged-file.ts';
import { fileOf, type ObjectPart, openFile, saveFile } from '#pages/output/embedded-file.ts';
import { insertAndSelect } from '#pages/word/objects/put-objects.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { fileIcon } from './file-icon.ts';
import { openWorksheet, putWorksheet } from './word-worksheets.ts';

/** The object that is selected; nothing where it is a picture or shape of the document's own. */
export function selectedEmbedded({ session, objects }: WordRooms): EmbeddedObject | undefined {
  const [place, ...others] = objects.places;
  return place && others.length === 0 ? embeddedObjectAt(session.document, place) : undefined;
}

/** The workbook of the selected worksheet, for a copy that other documents take as one. */
export function selectedWorkbook(view: WordRooms): Uint8Array | undefined {
  const { program, content } = selectedEmbedded(view) ?? {};
  return program === worksheetProgram && content ? view.session.document.package.bytes(content) : undefined;
}

/** Workbooks show their cells, other files an icon. */
export async function insertEmbeddedFile(view: WordRooms): Promise<void> {
  const file = await kestro().request(IPC.chooseFileToEmbed, undefined);
  if (!file) return;
  if ('error' in file) throw new UserFacingError(file.error);
  const content = embeddedFile(file);
  const name = tr('Insert File');
  if (content.program === worksheetProgram) await putWorksheet(view, name, file.bytes);
  else insertAndSelect(view, name, insertObject(content, await fileIcon(file.name), 'Icon'));
}

/** Worksheets open in a tab that leads back here, other documents in one of their own. */
export async function openEmbedded(view: WordRooms, object: EmbeddedObject): Promise<void> {
  const file = fileOf(contentOf(view, object));
  if (object.program === worksheetProgram) await openWorksheet(view, object, file.bytes);
  else await openFile(view, file);
}

export const saveEmbedded = (view: WordRooms, object: EmbeddedObject): Promise<void> =>
  saveFile(view, fileOf(contentOf(view, object)));

const contentOf = ({ session }: WordRooms, { content: part }: EmbeddedObject): ObjectPart | undefined =>
  part === undefined ? undefined : { part, bytes: session.document.package.bytes(part) };
