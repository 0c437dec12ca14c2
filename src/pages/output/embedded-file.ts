// Files that lie in a document or on a sheet: opened in tabs of their own, or saved as files.
import { kestro } from '#bridge/kestro.ts';
import { fileIn, type NamedFile } from '#docx/edit/objects/embedded/packaged-file.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { tellSaved } from './tell-saved.ts';

interface Holder {
  readonly docId: string;
  readonly host: Pick<ViewHost, 'notify' | 'showError'>;
}

/** What stands behind an object: the name of its part, and what that holds. */
export interface ObjectPart {
  readonly part: string;
  readonly bytes: Uint8Array;
}

/** The file in the object; refused in words where there is none that a person could use. */
export function fileOf(content: ObjectPart | undefined): NamedFile {
  if (!content)
    throw new UserFacingError(tr('This object lies in another file. Open that file to change it.'));
  const file = fileIn(content.part, content.bytes);
  if (!file)
    throw new UserFacingError(
      tr('This object was made in another program and can’t be opened here. Its picture stays as it is.'),
    );
  return file;
}

/** Documents open as new ones; other files can only be saved. */
export async function openFile(view: Holder, file: NamedFile): Promise<void> {
  if (/\.(?:docx|xlsx|pptx)$/i.test(file.name)) await kestro().request(IPC.openMade, file);
  else await saveFile(view, file);
}

export async function saveFile({ docId, host }: Holder, { name, bytes }: NamedFile): Promise<void> {
  const question = { docId, suggestedName: name, data: bytes };
  await tellSaved(host, kestro().request(IPC.saveEmbeddedFile, question));
}
