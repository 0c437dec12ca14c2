// Lists of names, and the bookmarks that have them.
import { decodeWindows1252 } from '#core/bytes/code-pages.ts';
import { tried, u8, u16, u32, utf16 } from '#legacy/shared/bytes.ts';

export interface TableString {
  readonly text: string;
  /** What the table keeps beside the text, in a form of its own. */
  readonly extra: Uint8Array;
}

/** What stands before damage is kept. */
export function readSttb(data: Uint8Array): readonly TableString[] {
  if (data.length < 6) return [];
  const isWide = u16(data, 0) === 0xffff;
  let at = isWide ? 2 : 0;
  const [count, extraBytes] = [u16(data, at), u16(data, at + 2)];
  at += 4;
  const strings: TableString[] = [];
  tried(() => {
    while (strings.length < count && at + 2 <= data.length) {
      const letters = isWide ? u16(data, at) : u8(data, at);
      at += isWide ? 2 : 1;
      const text = isWide ? utf16(data, at, letters) : decodeWindows1252(data.subarray(at, at + letters));
      at += isWide ? letters * 2 : letters;
      strings.push({ text, extra: data.subarray(at, at + extraBytes) });
      at += extraBytes;
    }
  });
  return strings;
}

export interface Bookmark {
  readonly name: string;
  readonly extra: Uint8Array;
  readonly start: number;
  readonly end: number;
}

/** `base` is the first position of the story from which the tables count. */
export function readBookmarks(
  names: Uint8Array,
  firsts: Uint8Array,
  lasts: Uint8Array,
  base: number,
): readonly Bookmark[] {
  const strings = readSttb(names);
  const count = Math.floor((firsts.length - 4) / 8);
  const endCount = Math.floor((lasts.length - 4) / 4);
  const bookmarks: Bookmark[] = [];
  for (let index = 0; index < Math.min(count, strings.length); index++) {
    const end = u16(firsts, (count + 1) * 4 + index * 4);
    if (end >= endCount) continue;
    const start = base + u32(firsts, index * 4);
    const { text, extra } = strings[index]!;
    bookmarks.push({ name: text, extra, start, end: Math.max(start, base + u32(lasts, end * 4)) });
  }
  return bookmarks;
}
