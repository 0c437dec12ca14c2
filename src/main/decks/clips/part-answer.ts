// Answers players that ask for stretches of a film or sound in a presentation: no more of it is read than they take.
import { type LongContent, rangeAnswer, typeOfFile } from '#shell/loopback/file-answer.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';

/** `end` isn't included; nothing for a part that isn't there. */
export type ReadPart = (
  start: number,
  end: number,
) => Promise<{ readonly bytes: Uint8Array; readonly size: number } | undefined>;

const stretch = 512 * 1024;

export async function partAnswer(
  path: string,
  read: ReadPart,
  request: SchemeRequest,
): Promise<SchemeAnswer> {
  const size = (await read(0, 0))?.size;
  if (size === undefined) return { status: 404, body: 'There is no such part' };
  const content: LongContent = { size, type: typeOfFile(path), read: (from, to) => streamOf(read, from, to) };
  return rangeAnswer(content, request);
}

function streamOf(read: ReadPart, start: number, last: number): ReadableStream<Uint8Array> {
  let at = start;
  return new ReadableStream<Uint8Array>(
    {
      async pull(controller) {
        const piece = await read(at, Math.min(at + stretch, last + 1));
        if (piece && piece.bytes.length > 0) controller.enqueue(piece.bytes);
        at += piece?.bytes.length ?? 0;
        // A part that changed meanwhile may be shorter.
        if (at > last || !piece?.bytes.length) controller.close();
      },
    },
    { highWaterMark: 1 },
  );
}
