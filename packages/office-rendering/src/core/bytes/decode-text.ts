// Turns the bytes of a long part into text without holding up the thread that shows the document.
import { eventLoopTurn, inSlices, type SliceOptions } from './slices.ts';

/** Texts with other than plain letters take long: a megabyte more than a frame. */
const pieceBytes = 64 * 1024;

/** The text of UTF-8 bytes, decoded in slices that leave the event loop its turns; one of these ends it. */
export async function decodedText(bytes: Uint8Array, options: SliceOptions = {}): Promise<string> {
  const decoder = new TextDecoder();
  if (bytes.length <= pieceBytes) return decoder.decode(bytes);
  const pieces: string[] = [];
  let at = 0;
  await inSlices(() => {
    const piece = bytes.subarray(at, at + pieceBytes);
    at += piece.length;
    pieces.push(decoder.decode(piece, { stream: at < bytes.length }));
    return at < bytes.length;
  }, options);
  await (options.yield ?? eventLoopTurn)();
  return pieces.join('');
}
