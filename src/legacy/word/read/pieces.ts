// The text of a Word file. It lies in pieces, in the order in which it was typed when the file was saved in a hurry; a
// table tells which piece stands where.
import { decodeWindows1252 } from '#core/bytes/code-pages.ts';
import { i16, stretch, u8, u16, u32, utf16 } from '#legacy/shared/bytes.ts';

/** Letters of one file; a damaged table may claim the same bytes again and again. */
const MAX_LETTERS = 64_000_000;

/** Letters from `start` up to `end` of the text, which lie from the byte `at` on. */
export interface Piece {
  readonly start: number;
  readonly end: number;
  readonly at: number;
  readonly bytesPerLetter: 1 | 2;
  /** Changes of the looks of all letters and paragraphs of the piece, over what they have otherwise. */
  readonly grpprl: Uint8Array | undefined;
}

export interface PiecedText {
  readonly text: string;
  readonly pieces: readonly Piece[];
}

/** How a piece's letters are read, when it isn't by the rules of the newer files. */
export interface LetterSize {
  readonly bytesPerLetter: 1 | 2;
  readonly decode: (bytes: Uint8Array) => string;
}

/**
 * The text by the table of pieces. A piece that runs past the end of the stream is the last one; fails when there is no
 * table.
 */
export function readPieces(stream: Uint8Array, table: Uint8Array, old?: LetterSize): PiecedText {
  const grpprls: Uint8Array[] = [];
  let at = 0;
  while (u8(table, at) === 1) {
    const size = Math.max(0, i16(table, at + 1));
    grpprls.push(stretch(table, at + 3, size));
    at += 3 + size;
  }
  if (u8(table, at) !== 2) throw new Error('The file has no table of its text');
  const list = table.subarray(at + 5, at + 5 + u32(table, at + 1));
  const count = Math.floor((list.length - 4) / 12);
  const texts: string[] = [];
  const pieces: Piece[] = [];
  let start = 0;
  for (let index = 0; index < count; index++) {
    const length = u32(list, (index + 1) * 4) - u32(list, index * 4);
    const entry = (count + 1) * 4 + index * 8;
    const place = placeOf(u32(list, entry + 2), old);
    const there = Math.floor((stream.length - place.at) / place.bytesPerLetter);
    const letters = Math.min(length, there, MAX_LETTERS - start);
    if (letters > 0) {
      texts.push(place.decode(stretch(stream, place.at, letters * place.bytesPerLetter)));
      const { at, bytesPerLetter } = place;
      const grpprl = pieceChange(u16(list, entry + 6), grpprls);
      pieces.push({ start, end: start + letters, at, bytesPerLetter, grpprl });
      start += letters;
    }
    if (letters < length) break;
  }
  return { text: texts.join(''), pieces };
}

function placeOf(place: number, old: LetterSize | undefined) {
  if (old) return { at: place, ...old };
  const isNarrow = (place & 0x40000000) !== 0;
  const at = place & 0x3fffffff;
  return isNarrow
    ? { at: at >> 1, bytesPerLetter: 1 as const, decode: decodeWindows1252 }
    : { at, bytesPerLetter: 2 as const, decode: (bytes: Uint8Array) => utf16(bytes, 0, bytes.length >> 1) };
}

/** A piece changes one property by itself, or many by a list that stands before the table. */
function pieceChange(change: number, grpprls: readonly Uint8Array[]): Uint8Array | undefined {
  if ((change & 1) !== 0) return grpprls[change >> 1];
  const opcode = shortChanges.get((change >> 1) & 127);
  return opcode === undefined ? undefined : Uint8Array.of(opcode & 255, opcode >> 8, change >> 8);
}

/** Changes that pieces name by one byte. */
const shortChanges: ReadonlyMap<number, number> = new Map([
  [0x04, 0x2602],
  [0x05, 0x2403],
  [0x07, 0x2405],
  [0x08, 0x2406],
  [0x09, 0x2407],
  [0x0c, 0x260a],
  [0x0e, 0x240c],
  [0x18, 0x2416],
  [0x19, 0x2417],
  [0x1d, 0x261b],
  [0x25, 0x2423],
  [0x2c, 0x242a],
  [0x32, 0x2430],
  [0x33, 0x2431],
  [0x35, 0x2433],
  [0x36, 0x2434],
  [0x37, 0x2435],
  [0x38, 0x2436],
  [0x39, 0x2437],
  [0x3a, 0x2438],
  [0x41, 0x0800],
  [0x42, 0x0801],
  [0x43, 0x0802],
  [0x47, 0x0806],
  [0x4b, 0x080a],
  [0x4d, 0x2a0c],
  [0x4e, 0x0858],
  [0x4f, 0x2859],
  [0x53, 0x2a33],
  [0x55, 0x0835],
  [0x56, 0x0836],
  [0x57, 0x0837],
  [0x58, 0x0838],
  [0x59, 0x0839],
  [0x5a, 0x083a],
  [0x5b, 0x083b],
  [0x5c, 0x083c],
  [0x5e, 0x2a3e],
  [0x62, 0x2a42],
  [0x68, 0x2a48],
  [0x73, 0x2a53],
  [0x74, 0x0854],
  [0x75, 0x0855],
  [0x76, 0x0856],
  [0x78, 0x2640],
]);
