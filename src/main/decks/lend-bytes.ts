// Lets the thread of edited decks read a document's bytes where they lie, instead of copying them with each question.
import { setImmediate as turn } from 'node:timers/promises';

/** Copied at once: few enough that nobody notices the pause, also on a slow machine. */
const stretch = 256 * 1024;

const lent = new WeakMap<Uint8Array, Promise<Uint8Array>>();

/**
 * The same bytes in memory that threads share, copied a stretch at a time and only once. They must not change
 * afterwards.
 */
export async function lendBytes(bytes: Uint8Array): Promise<Uint8Array> {
  if (bytes.buffer instanceof SharedArrayBuffer) return bytes;
  let copy = lent.get(bytes);
  if (copy === undefined) lent.set(bytes, (copy = copyToShared(bytes)));
  return copy;
}

async function copyToShared(bytes: Uint8Array): Promise<Uint8Array> {
  const shared = new Uint8Array(new SharedArrayBuffer(bytes.length));
  for (let at = 0; at < bytes.length; at += stretch) {
    if (at > 0) await turn();
    shared.set(bytes.subarray(at, at + stretch), at);
  }
  return shared;
}
