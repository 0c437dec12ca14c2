// Letters that rich text stores as bytes, in the code page of their font or of the whole text.

const LABELS: Readonly<Record<number, string>> = {
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  10000: 'macintosh',
};

/** By the character set that a font names. */
const PAGES: Readonly<Record<number, number>> = {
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

export const codePageOf = (charset: number | undefined): number | undefined =>
  charset === undefined ? undefined : PAGES[charset];

const decoders = new Map<number, TextDecoder | undefined>();

function decoderOf(page: number): TextDecoder | undefined {
  if (!decoders.has(page)) {
    try {
      decoders.set(page, new TextDecoder(LABELS[page] ?? `windows-${page}`));
    } catch {
      decoders.set(page, undefined);
    }
  }
  return decoders.get(page);
}

/** Bytes of a code page that nobody knows stand for the letters of their own numbers. */
export const decodeBytes = (bytes: readonly number[], page: number): string =>
  decoderOf(page)?.decode(Uint8Array.from(bytes)) ?? String.fromCharCode(...bytes);
