// Makes small workbooks of the 97-2003 format, record by record.
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { long, word } from './old-word-file.ts';

export type Piece = number | string | readonly number[] | Uint8Array;

/** Numbers are bytes, texts have letters of 8 bits. */
export const joined = (...pieces: readonly Piece[]): Uint8Array =>
  Uint8Array.from(
    pieces.flatMap(piece => {
      // A bare number keeps only its low 8 bits, so larger values have to come through `word` or
      // `long`: 0x809 on its own would become 9.
      if (typeof piece === 'number') return [piece];
      return typeof piece === 'string' ? [...piece].map(letter => letter.charCodeAt(0)) : [...piece];
    }),
  );

export function record(type: number, ...pieces: readonly Piece[]): Uint8Array {
  // Joined first, as its length goes in front. That length leaves out the four bytes of type and
  // length: `end`, which has no data, is 0a 00 00 00.
  const data = joined(...pieces);
  return joined(word(type), word(data.length), data);
}

/** A text with its count in 16 bits. */
export const text = (letters: string): Uint8Array => joined(word(letters.length), 0, letters);

export const double = (value: number): Uint8Array => new Uint8Array(new Float64Array([value]).buffer);

/** A cell's row, column and format. */
export const place = (row: number, col: number, xf = 15): Uint8Array =>
  joined(word(row), word(col), word(xf));

const begin = (kind: number) => record(0x809, word(0x600), word(kind), word(0), word(0), long(0), long(0));
const end = record(0x0a);

export interface OldWorkbook {
  /** Of the usual font, in points. */
  readonly fontSize?: number;
  /** Records of the workbook as a whole, behind its sheets' names. */
  readonly book?: readonly Uint8Array[];
  readonly sheets: Readonly<Record<string, readonly Uint8Array[]>>;
}

/** The stream with the workbook's records. */
export function oldWorkbookStream({ fontSize = 10, book = [], sheets }: OldWorkbook): Uint8Array {
  // Names and parts come from the same object in the same order, so one index serves both. Names
  // that look like whole numbers move to the front, ascending.
  const names = Object.keys(sheets);
  const font = record(
    0x31,
    word(fontSize * 20),
    word(0),
    word(0x7fff),
    word(400),
    word(0),
    0,
    0,
    0,
    0,
    5,
    0,
    'Arial',
  );
  const style = record(0xe0, word(0), word(0), word(0xfff5), 0x20, 0, 0, 0, long(0), long(0), word(0x20c0));
  const cell = record(0xe0, word(0), word(0), word(1), 0x20, 0, 0, 0, long(0), long(0), word(0x20c0));
  // The styles take the numbers 0 to 14, so `cell` becomes 15, the default format in `place`.
  const looks = [font, ...Array.from({ length: 15 }, () => style), cell];
  const bytes = (records: readonly Uint8Array[]) => joined(...records);
  const nameOf = (name: string, at: number) => record(0x85, long(at), 0, 0, name.length, 0, name);
  const parts = Object.values(sheets).map(records => bytes([begin(0x10), ...records, end]));
  const head = (places: readonly number[]) =>
    bytes([begin(5), ...looks, ...names.map((name, index) => nameOf(name, places[index]!)), ...book, end]);
  // A place takes four bytes whatever its value, so a head full of zeros is as long as the final
  // one.
  const first = head(names.map(() => 0)).length;
  // Each sheet begins behind the head and the sheets before it. An empty one takes 24 bytes, so
  // after a head of 700 bytes two of them begin at 700 and 724.
  const places = parts.map((_, index) =>
    parts.slice(0, index).reduce((sum, { length }) => sum + length, first),
  );
  return bytes([head(places), ...parts]);
}

export const oldWorkbookFile = (workbook: OldWorkbook): Uint8Array =>
  writeCompoundFile({ Workbook: oldWorkbookStream(workbook) });
