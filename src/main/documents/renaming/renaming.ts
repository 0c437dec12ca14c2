// Renames a document's file, and lets everything that names it follow.
import { link, rename, rm } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import type { Desk } from '#main/documents/registry/desk.ts';
import { type DocumentRecord, openedDocument } from '#main/documents/registry/document-record.ts';
import { refuseWhileAgentEdits } from '#main/files/file-locks.ts';
import { exists, namesSameFile } from '#main/files/recent/same-file.ts';
import { fileKindOf, templateKindOf } from '#shared/documents/file-kind.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

/** What a name can't hold on one system or another, so that a renamed file can travel. */
const refusedSigns = /[\\/:*?"<>|\u0000-\u001f]/g;

/** The typed name fit for a file, with the old extension where it has none; empty when nothing is left of it. */
export function renamedName(typed: string, before: string): string {
  const name = typed
    .replace(refusedSigns, '')
    .trim()
    .replace(/[. ]+$/, '');
  if (!name) return '';
  const extension = extname(before);
  const hasExtension = name.toLowerCase().endsWith(extension.toLowerCase()) || isKnownFile(name);
  return hasExtension ? name : name + extension;
}

/** "Notes 1.2" has no extension; "Notes.pdf" has. */
const isKnownFile = (name: string) => fileKindOf(name) !== 'binary' || templateKindOf(name) !== undefined;

/** Answers the new path. */
export async function renameDocument(desk: Desk, doc: DocumentRecord, typed: string): Promise<string> {
  const from = doc.filePath;
  if (from === null) throw new UserFacingError(tr('Save the document first: it has no file to rename yet.'));
  const name = renamedName(typed, basename(from));
  if (!name) throw new UserFacingError(tr('Enter a name.'));
  if (isOffice(doc.kind) && extname(name).toLowerCase() !== extname(from).toLowerCase()) {
    throw new UserFacingError(tr("A new name can't change a document's format. Use Save As for that."));
  }
  const to = join(dirname(from), name);
  if (to === from) return from;
  refuseWhileAgentEdits(from);
  await renameFile(from, to);
  await followMovedEntry(desk, from, to);
  return to;
}

/** A change of letter case alone is no other file on a disk that ignores case. */
async function renameFile(from: string, to: string): Promise<void> {
  if (await exists(to)) {
    const isOwn = to.toLowerCase() === from.toLowerCase() && (await namesSameFile(from, to));
    if (!isOwn) throw new UserFacingError(tr('"{name}" already exists.', { name: basename(to) }));
    return rename(from, to);
  }
  try {
    // Unlike a rename, a link never replaces a file that appeared just now.
    await link(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') {
      throw new UserFacingError(tr('"{name}" already exists.', { name: basename(to) }));
    }
    return rename(from, to);
  }
  await rm(from);
}

/** A file or folder was renamed or moved in the application: open documents, their tabs and all notes follow. */
export async function followMovedEntry(desk: Desk, from: string, to: string, byAgent = false): Promise<void> {
  const documents = desk.registry.moved(from, to).flatMap(({ docId }) => desk.registry.get(docId) ?? []);
  for (const doc of documents)
    desk.senders.sendDocumentEvent({ event: 'moved', document: openedDocument(doc) });
  // Whatever else remembers paths hears of it, too.
  await desk.happened.fileMoved.settled({ from, to, documents, byAgent });
}
