// Tells the copies whose work a save had taken over when the application was killed. The save notes beforehand which
// file it is about to put in place: once that file is there, the copy holds nothing new.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { setImmediate as turn } from 'node:timers/promises';
import { type FileContent, piecesOf } from '#core/zip/pieced-file.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';

/** The note beside a copy. */
export const saveNotePath = (copy: string) => `${copy}.saved`;

/** Taken between two turns of the main thread. */
const stretch = 1024 * 1024;

/** Of many bytes too, while the main thread goes on; nothing is copied. */
export async function digestOf(pieces: readonly Uint8Array[]): Promise<string> {
  const hash = createHash('sha256');
  for (const piece of pieces) {
    for (let at = 0; at < piece.length; at += stretch) {
      hash.update(piece.subarray(at, at + stretch));
      await turn();
    }
  }
  return hash.digest('hex');
}

interface Note {
  /** The copy as it was: later work may be written over it. */
  readonly copy: string;
  readonly file: string;
  readonly content: string;
}

/** `copied` is the digest of the copy, `content` what `file` is about to hold. */
export async function noteSave(
  copy: string,
  copied: string,
  file: string,
  content: FileContent,
): Promise<void> {
  const note: Note = { copy: copied, file, content: await digestOf(piecesOf(content)) };
  await writeAtomically(saveNotePath(copy), JSON.stringify(note), { mode: 0o600 });
}

/** False also where it can't be told. */
export async function isCovered(copy: string): Promise<boolean> {
  try {
    const note = JSON.parse(await readFile(saveNotePath(copy), 'utf8')) as Note;
    return note.copy === (await digestOfFile(copy)) && note.content === (await digestOfFile(note.file));
  } catch {
    return false;
  }
}

export async function digestOfFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}
