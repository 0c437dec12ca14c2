// Answers players that ask for stretches of a film or sound in a presentation: no more of it is read than they take.
import { open } from 'node:fs/promises';
import { rangeAnswer, typeOfFile } from '#shell/loopback/file-answer.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { isPackedSound, unpackedSound } from './packed-sound.ts';

/** `end` isn't included; nothing for a part that isn't there. */
export type ReadPart = (
  start: number,
  end: number,
) => Promise<{ readonly bytes: Uint8Array; readonly size: number } | undefined>;

export async function partAnswer(
  path: string,
  stored: ReadPart,
  request: SchemeRequest,
): Promise<SchemeAnswer> {
  const read = /\.wav$/i.test(path) ? await playable(stored) : stored;
  const size = (await read(0, 0))?.size;
  if (size === undefined) return { status: 404, body: 'There is no such part' };
  const open = async () => ({ read: reading(read), close: async () => undefined });
  return rangeAnswer({ size, type: typeOfFile(path), open }, request);
}

const longestHead = 64;

/** Of a packed sound, players get stretches of the unpacked one. */
async function playable(stored: ReadPart): Promise<ReadPart> {
  const head = await stored(0, longestHead);
  if (!head || !isPackedSound(head.bytes)) return stored;
  const whole = await stored(0, head.size);
  const sound = whole && unpackedSound(whole.bytes);
  return sound ? async (start, end) => ({ bytes: sound.slice(start, end), size: sound.length }) : stored;
}

/** Stretches of a file on the disk. */
export const partOfFile =
  (path: string): ReadPart =>
  async (start, end) => {
    const file = await open(path).catch(() => undefined);
    if (!file) return undefined;
    try {
      const { size } = await file.stat();
      const bytes = new Uint8Array(Math.max(0, Math.min(end, size) - start));
      const { bytesRead } = await file.read(bytes, 0, bytes.length, start);
      return { bytes: bytes.subarray(0, bytesRead), size };
    } finally {
      await file.close();
    }
  };

const reading = (read: ReadPart) => async (into: Uint8Array, at: number) => {
  const bytes = (await read(at, at + into.length))?.bytes;
  if (bytes) into.set(bytes);
  return bytes?.length ?? 0;
};
