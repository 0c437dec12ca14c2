// The head of a Word file: which version wrote it, how long its stories are, and where its tables lie.
import { i32, stretch, u8, u16, u32 } from '#legacy/shared/bytes.ts';

/** The tables of a file by their place in the list that its head keeps. */
const places = {
  styles: 1,
  footnoteRefs: 2,
  footnoteTexts: 3,
  commentRefs: 4,
  commentTexts: 5,
  sections: 6,
  headers: 11,
  characterPages: 12,
  paragraphPages: 13,
  fonts: 15,
  fieldsMain: 16,
  fieldsHeaders: 17,
  fieldsFootnotes: 18,
  fieldsComments: 19,
  bookmarkNames: 21,
  bookmarkStarts: 22,
  bookmarkEnds: 23,
  document: 31,
  pieces: 33,
  commentAuthors: 36,
  commentBookmarkNames: 37,
  anchorsMain: 40,
  anchorsHeaders: 41,
  commentStarts: 42,
  commentEnds: 43,
  endnoteRefs: 46,
  endnoteTexts: 47,
  fieldsEndnotes: 48,
  drawings: 50,
  reviewers: 51,
  boxesMain: 56,
  fieldsBoxes: 57,
  boxesHeaders: 58,
  fieldsHeaderBoxes: 59,
  lists: 73,
  listOverrides: 74,
  commentDates: 112,
} as const;

export type TableName = keyof typeof places;

/** The first position of each story in the text that all of them share. */
export interface Stories {
  readonly main: number;
  readonly footnotes: number;
  readonly headers: number;
  readonly annotations: number;
  readonly endnotes: number;
  readonly textBoxes: number;
  readonly headerTextBoxes: number;
  readonly end: number;
}

export interface FileInformation {
  /** Of Word 6 or 95, whose records are smaller. */
  readonly isWord6: boolean;
  readonly version: number;
  readonly language: number;
  /** Letters of the old versions take two bytes each. */
  readonly isWide: boolean;
  readonly isFastSaved: boolean;
  readonly tableStream: string;
  readonly stories: Stories;
  /** Where the text begins and ends in files of the old versions without pieces. */
  readonly textFrom: number;
  /** How many pages of letters' and of paragraphs' looks an old file has. */
  readonly characterPageCount: number;
  readonly paragraphPageCount: number;
  /** Where a table lies in its stream; a length of 0 stands for none. */
  place(name: TableName): { readonly at: number; readonly size: number };
}

const versionOf = (stream: Uint8Array) => u16(stream, 2);

/** Whether the stream is of Word 6 or Word 95. Their first bytes differ by country. */
export function isWord6Document(stream: Uint8Array): boolean {
  if (stream.length < 682) return false;
  const [mark, version] = [u16(stream, 0) >> 8, versionOf(stream)];
  return (mark === 0xa5 || mark === 0xa6) && version >= 101 && version <= 105;
}

/** Whether a file, or a stream, is of Word 2 or 1. */
export function isWord2Document(bytes: Uint8Array): boolean {
  return (
    bytes.length > 4 && (u16(bytes, 0) === 0xa5db || u16(bytes, 0) === 0xa59b || u16(bytes, 0) === 0xa59c)
  );
}

/** Fails when the head is cut short. */
export function readFileInformation(stream: Uint8Array): FileInformation {
  return versionOf(stream) < 192 ? word6(stream) : word97(stream);
}

function word97(stream: Uint8Array): FileInformation {
  const flags = u16(stream, 10);
  // Each of these lists says how long it is.
  const longs = 34 + u16(stream, 32) * 2 + 2;
  const pairs = longs + u16(stream, longs - 2) * 4 + 2;
  const count = u16(stream, pairs - 2);
  const length = (index: number) => Math.max(0, i32(stream, longs + index * 4));
  const place = (name: TableName) => {
    const index = places[name];
    return index < count
      ? { at: u32(stream, pairs + index * 8), size: u32(stream, pairs + index * 8 + 4) }
      : none;
  };
  return {
    isWord6: false,
    version: versionOf(stream),
    language: u16(stream, 6),
    isWide: false,
    isFastSaved: (flags & 4) !== 0,
    tableStream: (flags & 0x200) !== 0 ? '1Table' : '0Table',
    stories: storiesOf([3, 4, 5, 6, 7, 8, 9, 10].map(length)),
    textFrom: u32(stream, 24),
    characterPageCount: 0,
    paragraphPageCount: 0,
    place,
  };
}

const none = { at: 0, size: 0 };

function word6(stream: Uint8Array): FileInformation {
  stretch(stream, 0, 682);
  const flags = u16(stream, 10);
  const place = (name: TableName) => {
    const index = places[name];
    if (index > 60) return none;
    const at = index < 38 ? 88 + index * 8 : 402 + (index - 38) * 8;
    return { at: u32(stream, at), size: u32(stream, at + 4) };
  };
  const lengths = Array.from({ length: 8 }, (_, index) => Math.max(0, i32(stream, 52 + index * 4)));
  return {
    isWord6: true,
    version: versionOf(stream),
    language: u16(stream, 6),
    isWide: (flags & 0x1000) !== 0,
    isFastSaved: (flags & 4) !== 0,
    tableStream: 'WordDocument',
    stories: storiesOf(lengths),
    textFrom: u32(stream, 24),
    characterPageCount: u16(stream, 398),
    paragraphPageCount: u16(stream, 400),
    place,
  };
}

/** Lengths of the main text, footnotes, headers, macros, comments, endnotes, text boxes and those in headers. */
function storiesOf(lengths: readonly number[]): Stories {
  const starts = [0];
  for (const length of lengths) starts.push(starts.at(-1)! + length);
  const [main, footnotes, headers, , annotations, endnotes, textBoxes, headerTextBoxes, end] = starts;
  return {
    main: main!,
    footnotes: footnotes!,
    headers: headers!,
    annotations: annotations!,
    endnotes: endnotes!,
    textBoxes: textBoxes!,
    headerTextBoxes: headerTextBoxes!,
    end: end!,
  };
}

/** Whether the text can't be read without a password. */
export const isEncrypted = (stream: Uint8Array): boolean => (u8(stream, 11) & 1) !== 0;
