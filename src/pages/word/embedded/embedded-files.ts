// Files that the text holds: put there as icons, opened, and saved as files of their own.
import { kestro } from '#bridge/kestro.ts';
import {
  type EmbeddedObject,
  embeddedObjectAt,
  worksheetProgram,
} from '#docx/edit/objects/embedded/embedded-objects.ts';
import { insertObject } from '#docx/edit/objects/embedded/new-object.ts';
import { embeddedFile, fileIn, type NamedFile } from '#docx/edit/objects/embedded/packaged-file.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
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

/** Worksheets open in a tab that leads back here, documents in one of their own; other files can only be saved. */
export async function openEmbedded(view: WordRooms, object: EmbeddedObject): Promise<void> {
  const file = fileOf(view, object);
  if (object.program === worksheetProgram) await openWorksheet(view, object, file.bytes);
  else if (/\.docx$/i.test(file.name)) await kestro().request(IPC.openMade, file);
  else await saveEmbedded(view, object);
}

export async function saveEmbedded(view: WordRooms, object: EmbeddedObject): Promise<void> {
  const { name, bytes } = fileOf(view, object);
  const question = { docId: view.docId, suggestedName: name, data: bytes };
  await tellSaved(view.host, kestro().request(IPC.saveEmbeddedFile, question));
}

function fileOf({ session }: WordRooms, { content }: EmbeddedObject): NamedFile {
  if (content === undefined)
    throw new UserFacingError(tr('This object lies in another file. Open that file to change it.'));
  const file = fileIn(content, session.document.package.bytes(content));
  if (!file)
    throw new UserFacingError(
      tr('This object was made in another program and can’t be opened here. Its picture stays as it is.'),
    );
  return file;
}
