// Lets the thread of edited decks read a document's bytes where they lie, instead of copying them with each question.
import { setImmediate as turn } from 'node:timers/promises';
import { remembered } from '#core/lists/remembered.ts';
import { type FileContent, piecesOf } from '#core/zip/pieced-file.ts';

/** Copied at once: few enough that nobody notices the pause, also on a slow machine. */
const stretch = 256 * 1024;

/**
 * The same bytes in memory that threads share, copied a stretch at a time and only once. They must not change
 * afterwards.
 */
export async function lendBytes(content: FileContent): Promise<Uint8Array> {
  const isShared = content instanceof Uint8Array && content.buffer instanceof SharedArrayBuffer;
  return isShared ? content : copyToShared(content);
}

const copyToShared = remembered(async (content: FileContent): Promise<Uint8Array> => {
  const shared = new Uint8Array(new SharedArrayBuffer(content.length));
  let at = 0;
  for (const piece of piecesOf(content)) {
    for (let from = 0; from < piece.length; from += stretch) {
      if (at > 0) await turn();
      shared.set(piece.subarray(from, from + stretch), at + from);
    }
    at += piece.length;
  }
  return shared;
});
