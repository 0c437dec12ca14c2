// The text of a Word file, whatever else of the file can be read.
import { tried } from '#legacy/shared/bytes.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { decodeNarrow, decodeWide, word6Encoding } from './encodings.ts';
import { type FileInformation, readFileInformation } from './file-information.ts';
import { type LetterSize, type PiecedText, readPieces } from './pieces.ts';

/** Fails when neither the table of its pieces nor the place of the text can be read. */
export function readText(stream: Uint8Array, streams: Streams): PiecedText {
  const info = readFileInformation(stream);
  const old = info.isWord6 ? oldLetters(stream, info) : undefined;
  const { at, size } = info.place('pieces');
  const table = streams.read(info.tableStream)?.subarray(at, at + size);
  const found = table?.length ? tried(() => readPieces(stream, table, old)) : undefined;
  return found ?? wholeText(stream, info, old ?? usualLetters(stream, info.textFrom));
}

function oldLetters(stream: Uint8Array, { isWide }: FileInformation): LetterSize {
  const encoding = word6Encoding(stream);
  return {
    bytesPerLetter: isWide ? 2 : 1,
    decode: bytes => (isWide ? decodeWide(encoding, bytes) : decodeNarrow(encoding, bytes)),
  };
}

/** Without its table nothing tells how large letters are: western text of two bytes has a zero in every second one. */
function usualLetters(stream: Uint8Array, from: number): LetterSize {
  const head = stream.subarray(from, from + 512);
  const isWide = head.filter((byte, index) => index % 2 === 1 && byte < 8).length > head.length / 4;
  const encoding = isWide ? 'utf-16le' : 'windows-1252';
  return { bytesPerLetter: isWide ? 2 : 1, decode: bytes => new TextDecoder(encoding).decode(bytes) };
}

/** Text that was never saved in a hurry lies in one piece. */
function wholeText(
  stream: Uint8Array,
  { textFrom, stories }: FileInformation,
  { bytesPerLetter, decode }: LetterSize,
): PiecedText {
  const bytes = stream.subarray(textFrom, textFrom + stories.end * bytesPerLetter);
  if (bytes.length === 0) throw new Error('The file has no text');
  const text = decode(bytes);
  return { text, pieces: [{ start: 0, end: text.length, at: textFrom, bytesPerLetter, grpprl: undefined }] };
}
