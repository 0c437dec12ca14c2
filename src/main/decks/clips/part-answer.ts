// Answers players that ask for stretches of a film or sound in a presentation: no more of it is read than they take.
import { rangeAnswer, typeOfFile } from '#shell/loopback/file-answer.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';

/** `end` isn't included; nothing for a part that isn't there. */
export type ReadPart = (
  start: number,
  end: number,
) => Promise<{ readonly bytes: Uint8Array; readonly size: number } | undefined>;

export async function partAnswer(
  path: string,
  read: ReadPart,
  request: SchemeRequest,
): Promise<SchemeAnswer> {
  const size = (await read(0, 0))?.size;
  if (size === undefined) return { status: 404, body: 'There is no such part' };
  const open = async () => ({ read: reading(read), close: async () => undefined });
  return rangeAnswer({ size, type: typeOfFile(path), open }, request);
}

const reading = (read: ReadPart) => async (into: Uint8Array, at: number) => {
  const bytes = (await read(at, at + into.length))?.bytes;
  if (bytes) into.set(bytes);
  return bytes?.length ?? 0;
};
