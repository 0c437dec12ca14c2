// The note beside the copy of a worksheet that lies in another document: where it goes back to after a crash.
import { readFile, rm } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { HeldObject } from '#shared/documents/documents.ts';

/** The document that holds another one, while both are open. */
export interface Holder extends HeldObject {
  readonly name: string;
  readonly file: string | null;
}

export interface HolderNote {
  /** As the document's editor calls it. */
  readonly object: string;
  /** The document's own recovery copy, which is there when it had unsaved work. */
  readonly copy: string;
  readonly file: string | null;
}

export const holderNotePath = (copy: string): string => `${copy}.holder`;

export const writeHolderNote = (copy: string, note: HolderNote | undefined): Promise<unknown> =>
  note
    ? writeAtomically(holderNotePath(copy), JSON.stringify(note), { mode: 0o600 })
    : rm(holderNotePath(copy), { force: true });

/** Nothing for documents of their own. */
export async function readHolderNote(copy: string): Promise<HolderNote | undefined> {
  try {
    return JSON.parse(await readFile(holderNotePath(copy), 'utf8')) as HolderNote;
  } catch {
    return undefined;
  }
}
