// The names of the fonts that a Word file uses, in the order in which looks refer to them.
import { codePageOfCharset, encodingOfCodePage, textDecoderFor } from '#core/bytes/code-pages.ts';
import { u8, u16, utf16 } from '#legacy/shared/bytes.ts';

/**
 * The table begins at the byte `at`. The names of a Word 6 file are in the code page of each font's letters, or else in
 * that of the document, `encoding`.
 */
export function readFonts(
  table: Uint8Array,
  at: number,
  size: number,
  word6: boolean,
  encoding: string,
): readonly string[] {
  const data = table.subarray(at, at + size);
  if (data.length < 4) return [];
  const names: string[] = [];
  const most = word6 ? Number.POSITIVE_INFINITY : u16(data, 0);
  const end = word6 ? Math.min(u16(data, 0), data.length) : data.length;
  for (let from = word6 ? 2 : 4; from < end && names.length < most; ) {
    const length = u8(data, from);
    const entry = data.subarray(from + 1, from + 1 + length);
    names.push(word6 ? narrowName(entry, encoding) : wideName(entry));
    from += 1 + length;
  }
  return names;
}

function narrowName(entry: Uint8Array, encoding: string): string {
  const end = entry.indexOf(0, 5);
  const name = entry.subarray(5, end < 0 ? entry.length : end);
  return textDecoderFor(fontNameEncoding(entry[3] ?? 0, encoding)).decode(name);
}

function fontNameEncoding(charset: number, encoding: string): string {
  const page = charset === 0 ? undefined : codePageOfCharset(charset);
  return (page === undefined ? undefined : encodingOfCodePage(page)) ?? encoding;
}

/** The code page of each font's letters in a Word 6 file; nothing for one that says none. */
export function fontEncodings(table: Uint8Array): readonly (string | undefined)[] {
  const encodings: (string | undefined)[] = [];
  for (let at = 2; at + 5 < table.length; at += 1 + u8(table, at)) {
    const page = codePageOfCharset(u8(table, at + 4) || undefined);
    encodings.push(page === undefined ? undefined : encodingOfCodePage(page));
  }
  return encodings;
}

function wideName(entry: Uint8Array): string {
  const letters = Math.floor((entry.length - 39) / 2);
  return letters > 0 ? utf16(entry, 39, letters).replace(/\0.*$/s, '') : '';
}
