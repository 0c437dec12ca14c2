// Text of older files, whose letters are bytes in the code page of a language.

/** The letters of windows-1252 for the bytes 0x80 to 0x9F; every other byte stands for the letter of its own number. */
export const WINDOWS_1252_HIGH =
  '\u20ac\x81\u201a\u0192\u201e\u2026\u2020\u2021\u02c6\u2030\u0160\u2039\u0152\x8d\u017d\x8f' +
  '\x90\u2018\u2019\u201c\u201d\u2022\u2013\u2014\u02dc\u2122\u0161\u203a\u0153\x9d\u017e\u0178';

/** One letter for each byte, on every platform the same. */
export function decodeWindows1252(bytes: Uint8Array): string {
  const pieces: string[] = [];
  for (let at = 0; at < bytes.length; at += 8192)
    pieces.push(String.fromCharCode(...bytes.subarray(at, at + 8192)));
  return pieces.join('').replace(/[\x80-\x9f]/g, letter => WINDOWS_1252_HIGH[letter.charCodeAt(0) - 0x80]!);
}

export interface LetterDecoder {
  /** The name that the label stands for. */
  readonly encoding: string;
  decode(bytes: Uint8Array): string;
}

/** By a label of the web's list of encodings. Fails with a RangeError on one that isn't listed. */
export function textDecoderFor(label: string): LetterDecoder {
  const { encoding } = new TextDecoder(label);
  if (encoding === 'windows-1252') return { encoding, decode: decodeWindows1252 };
  // A new one each time: none keeps half a letter for the next text.
  return { encoding, decode: bytes => new TextDecoder(encoding).decode(bytes) };
}

const labels: Readonly<Record<number, string>> = {
  866: 'ibm866',
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  1200: 'utf-16le',
  1201: 'utf-16be',
  10000: 'macintosh',
  10007: 'x-mac-cyrillic',
  // Two further numbers for the Macintosh and Windows pages in workbooks.
  32768: 'macintosh',
  32769: 'windows-1252',
  20866: 'koi8-r',
  21866: 'koi8-u',
};

/** The label of a code page by the number that Windows gives it; nothing for one that isn't known. */
export const encodingOfCodePage = (page: number): string | undefined =>
  page >= 1250 && page <= 1258 ? `windows-${page}` : labels[page];

/** Text of a code page that isn't known is read as windows-1252. */
export const decodeCodePage = (bytes: Uint8Array, page: number): string =>
  textDecoderFor(encodingOfCodePage(page) ?? 'windows-1252').decode(bytes);

const pagesOfCharsets: Readonly<Record<number, number>> = {
  0: 1252,
  77: 10000,
  128: 932,
  129: 949,
  134: 936,
  136: 950,
  161: 1253,
  162: 1254,
  163: 1258,
  177: 1255,
  178: 1256,
  186: 1257,
  204: 1251,
  222: 874,
  238: 1250,
};

/** The code page of the character set that a font names. */
export const codePageOfCharset = (charset: number | undefined): number | undefined =>
  charset === undefined ? undefined : pagesOfCharsets[charset];
