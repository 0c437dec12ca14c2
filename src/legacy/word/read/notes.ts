// Footnotes, endnotes and comments: where the text refers to them, and where their own text lies.
import { tried, u8, u16, u32, utf16 } from '#legacy/shared/bytes.ts';
import { dttmDate } from './properties/looks.ts';
import { type Bookmark, readBookmarks } from './string-tables.ts';

export interface Note {
  /** The position of the sign that refers to it. */
  readonly ref: number;
  readonly start: number;
  readonly end: number;
}

/**
 * Notes by their two tables; `base` is the first position of their story, `size` that of what is kept with each
 * reference.
 */
export function readNotes(ref: Uint8Array, txt: Uint8Array, base: number, size = 2): readonly Note[] {
  const count = Math.floor((ref.length - 4) / (4 + size));
  const notes: Note[] = [];
  let last = base;
  for (let index = 0; index < count && (index + 2) * 4 <= txt.length; index++) {
    const start = Math.max(last, base + u32(txt, index * 4));
    const end = Math.max(start, base + u32(txt, index * 4 + 4));
    notes.push({ ref: u32(ref, index * 4), start, end });
    last = end;
  }
  return notes;
}

export interface Comment extends Note {
  readonly author: string;
  readonly initials: string;
  readonly date: string | undefined;
  /** The text that it is about; nothing when it stands at one place. */
  readonly range: Pick<Bookmark, 'start' | 'end'> | undefined;
}

export interface CommentTables {
  readonly refs: Uint8Array;
  readonly texts: Uint8Array;
  readonly authors: Uint8Array;
  readonly names: Uint8Array;
  readonly starts: Uint8Array;
  readonly ends: Uint8Array;
  /** With their dates; only later files have it. */
  readonly more: Uint8Array;
}

const noTag = 0xffffffff;

export function readComments(tables: CommentTables, base: number, isWord6: boolean): readonly Comment[] {
  const { refs, texts, more } = tables;
  const size = isWord6 ? 20 : 30;
  const notes = readNotes(refs, texts, base, size);
  const authors = readAuthors(tables.authors, isWord6);
  const ranges = new Map(
    readBookmarks(tables.names, tables.starts, tables.ends, 0).map(range => [tagOf(range), range]),
  );
  const heads = refs.length - size * Math.floor((refs.length - 4) / (4 + size));
  return notes.map((note, index) => {
    const head = refs.subarray(heads + index * size, heads + (index + 1) * size);
    const [initials, author, tag] = isWord6
      ? [narrow(head, 0), u16(head, 10), u32(head, 16)]
      : [wide(head, 0), u16(head, 20), u32(head, 26)];
    return {
      ...note,
      initials,
      author: authors[author] ?? '',
      date: tried(() => dttmDate(u32(more, index * 18))),
      range: tag === noTag ? undefined : ranges.get(tag),
    };
  });
}

const tagOf = ({ extra }: Bookmark): number => tried(() => u32(extra, 2)) ?? noTag;
const wide = (data: Uint8Array, at: number): string =>
  tried(() => utf16(data, at + 2, Math.min(u16(data, at), 9))) ?? '';
const narrow = (data: Uint8Array, at: number): string =>
  String.fromCharCode(...data.subarray(at + 1, at + 1 + Math.min(u8(data, at), 9)));

function readAuthors(data: Uint8Array, isWord6: boolean): readonly string[] {
  const authors: string[] = [];
  tried(() => {
    for (let at = 0; at < data.length; ) {
      const letters = isWord6 ? u8(data, at) : u16(data, at);
      const from = at + (isWord6 ? 1 : 2);
      authors.push(
        isWord6 ? String.fromCharCode(...data.subarray(from, from + letters)) : utf16(data, from, letters),
      );
      at = from + (isWord6 ? letters : letters * 2);
    }
  });
  return authors;
}
