// Makes small Word 97 files for tests: text, and lists of changes for its letters, paragraphs and sections.
import { writeCompoundFile } from '#core/compound-file/write.ts';

/** One change of a property: its number and its operand's bytes. */
export type OldChange = readonly [opcode: number, ...operand: readonly number[]];

export interface OldRun {
  readonly text: string;
  readonly looks?: readonly OldChange[];
}

export interface OldParagraph {
  /** Each ends with its mark: `\r`, or `\x07` at the end of a cell or row. */
  readonly runs: readonly OldRun[];
  readonly style?: number;
  readonly looks?: readonly OldChange[];
}

export interface OldWordFile {
  readonly paragraphs: readonly OldParagraph[];
  /** Further tables, by their places in the list at the head of the file. */
  readonly tables?: Readonly<Record<number, Uint8Array>>;
  /** Changes of each section, with the position behind its last letter. */
  readonly sections?: readonly { readonly end: number; readonly looks: readonly OldChange[] }[];
  /** How many letters of the text belong to the footnotes, headers, … behind the main text, by their places. */
  readonly stories?: Readonly<Record<number, number>>;
  /** Streams beside those of the text. */
  readonly streams?: Readonly<Record<string, Uint8Array>>;
  readonly flags?: number;
}

const textAt = 1024;
const pageBytes = 512;
const tablesAt = 154;
const lengthsAt = 64;

export const word = (value: number): readonly number[] => [value & 255, (value >> 8) & 255];
export const long = (value: number): readonly number[] => [...word(value), ...word(value >>> 16)];

export const changeList = (changes: readonly OldChange[] = []): Uint8Array =>
  Uint8Array.from(changes.flatMap(([opcode, ...operand]) => [...word(opcode), ...operand]));

/** A table of places with a record for each but the last. */
export const plex = (places: readonly number[], records: readonly (readonly number[])[]): Uint8Array =>
  Uint8Array.from([...places.flatMap(long), ...records.flat()]);

/** A page that lists stretches of the stream, each with what the entry and the list of changes are made of. */
function page(
  runs: readonly { readonly end: number; readonly data: Uint8Array }[],
  start: number,
  entryBytes: number,
): Uint8Array {
  const bytes = new Uint8Array(pageBytes);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, start, true);
  let free = pageBytes - 1;
  for (const [index, { end, data }] of runs.entries()) {
    view.setUint32((index + 1) * 4, end, true);
    free = (free - data.length) & ~1;
    bytes.set(data, free);
    bytes[(runs.length + 1) * 4 + index * entryBytes] = free / 2;
  }
  bytes[pageBytes - 1] = runs.length;
  return bytes;
}

function paragraphData({ style = 0, looks }: OldParagraph): Uint8Array {
  const data = Uint8Array.from([...word(style), ...changeList(looks)]);
  // Told in pairs of bytes, one less or with a zero in front.
  return data.length % 2 === 1
    ? Uint8Array.of((data.length + 1) / 2, ...data)
    : Uint8Array.of(0, data.length / 2, ...data);
}

export function oldWordFile(file: OldWordFile): Uint8Array {
  return writeCompoundFile(oldWordStreams(file));
}

export function oldWordStreams({
  paragraphs,
  tables = {},
  sections = [],
  stories = {},
  streams = {},
  flags = 0,
}: OldWordFile): Readonly<Record<string, Uint8Array>> {
  const text = paragraphs.flatMap(({ runs }) => runs.map(run => run.text)).join('');
  const place = (letters: number) => textAt + letters * 2;
  let at = 0;
  const characters = paragraphs.flatMap(({ runs }) =>
    runs.map(run => {
      const list = changeList(run.looks);
      return { end: place((at += run.text.length)), data: Uint8Array.of(list.length, ...list) };
    }),
  );
  at = 0;
  const marked = paragraphs.map(paragraph => {
    const length = paragraph.runs.reduce((sum, run) => sum + run.text.length, 0);
    return { end: place((at += length)), data: paragraphData(paragraph) };
  });
  const firstPage = Math.ceil(place(text.length) / pageBytes);
  const sectionsAt = (firstPage + 2) * pageBytes;
  const sectionLists = sections.map(({ looks }) => changeList(looks));
  const stream = new Uint8Array(sectionsAt + sectionLists.reduce((sum, list) => sum + list.length + 2, 0));
  const view = new DataView(stream.buffer);
  for (let index = 0; index < text.length; index++)
    view.setUint16(place(index), text.charCodeAt(index), true);
  stream.set(page(characters, textAt, 1), firstPage * pageBytes);
  stream.set(page(marked, textAt, 13), (firstPage + 1) * pageBytes);
  let next = sectionsAt;
  const sectionPlaces = sectionLists.map(list => {
    const from = next;
    stream.set([...word(list.length), ...list], from);
    next += list.length + 2;
    return from;
  });

  const others = Object.values(stories).reduce((sum, length) => sum + length, 0);
  const all: Record<number, Uint8Array> = {
    6: plex(
      [0, ...sections.map(({ end }) => end)],
      sectionPlaces.map(from => [0, 0, ...long(from), ...long(0), ...word(0)]),
    ),
    12: plex([textAt, place(text.length)], [long(firstPage)]),
    13: plex([textAt, place(text.length)], [long(firstPage + 1)]),
    33: Uint8Array.from([2, ...long(16), ...plex([0, text.length], [[0, 0, ...long(textAt), 0, 0]])]),
    ...tables,
  };
  view.setUint16(0, 0xa5ec, true);
  view.setUint16(2, 193, true);
  view.setUint16(6, 1033, true);
  view.setUint16(10, 0x200 | flags, true);
  view.setUint32(24, textAt, true);
  view.setUint16(32, 14, true);
  view.setUint16(62, 22, true);
  view.setUint16(152, 93, true);
  view.setUint32(lengthsAt + 12, text.length - others, true);
  for (const [index, length] of Object.entries(stories))
    view.setUint32(lengthsAt + Number(index) * 4, length, true);
  const pieces: Uint8Array[] = [];
  let size = 0;
  for (const [index, table] of Object.entries(all)) {
    view.setUint32(tablesAt + Number(index) * 8, size, true);
    view.setUint32(tablesAt + Number(index) * 8 + 4, table.length, true);
    pieces.push(table);
    size += table.length;
  }
  return { WordDocument: stream, '1Table': Buffer.concat(pieces), ...streams };
}
