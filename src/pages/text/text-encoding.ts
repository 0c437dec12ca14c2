// How a text file is stored: its encoding, its byte order mark and its line ends. A save keeps all three.

export interface TextForm {
  readonly encoding: 'utf-8' | 'utf-16le' | 'utf-16be' | 'windows-1252';
  /**
   * True only for a file that began with one of the byte sequences in `marks`, which has none for
   * windows-1252.
   */
  readonly mark: boolean;
  readonly lineEnd: '\n' | '\r\n' | '\r';
}

export interface StoredText {
  /** Its lines end in `\n`. */
  readonly text: string;
  readonly form: TextForm;
}

const marks: readonly (readonly [TextForm['encoding'], readonly number[]])[] = [
  ['utf-8', [0xef, 0xbb, 0xbf]],
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
];

export function readStoredText(bytes: Uint8Array): StoredText {
  const marked = marks.find(([, mark]) => mark.every((byte, at) => bytes[at] === byte));
  const encoding = marked?.[0] ?? (isUtf8(bytes) ? 'utf-8' : 'windows-1252');
  // The decoder drops the mark of its own encoding, so the text comes without it and `storedBytes`
  // has to put it back.
  const stored = new TextDecoder(encoding).decode(bytes);
  // The first line end speaks for the whole file: `a\r\nb` gives `\r\n`, and a text on a single
  // line gets `\n`.
  const lineEnd = (/\r\n|\n|\r/.exec(stored)?.[0] ?? '\n') as TextForm['lineEnd'];
  return {
    text: stored.replace(/\r\n?/g, '\n'),
    form: { encoding, mark: marked !== undefined, lineEnd },
  };
}

function isUtf8(bytes: Uint8Array): boolean {
  try {
    // Without `fatal`, wrong bytes would become replacement characters instead of throwing, and
    // every file would pass as UTF-8.
    new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return true;
  } catch {
    return false;
  }
}

/** In the file's own form; a text that its old code page can't hold is written as UTF-8. */
export function storedBytes(text: string, { encoding, mark, lineEnd }: TextForm): Uint8Array {
  const lines = lineEnd === '\n' ? text : text.replaceAll('\n', lineEnd);
  if (encoding === 'utf-16le' || encoding === 'utf-16be')
    return utf16Bytes(`${mark ? '\ufeff' : ''}${lines}`, encoding === 'utf-16le');
  const inCodePage = encoding === 'windows-1252' ? codePageBytes(lines) : undefined;
  return inCodePage ?? new TextEncoder().encode(`${mark ? '\ufeff' : ''}${lines}`);
}

function utf16Bytes(text: string, littleEndian: boolean): Uint8Array {
  const bytes = new Uint8Array(text.length * 2);
  const view = new DataView(bytes.buffer);
  for (let at = 0; at < text.length; at++) view.setUint16(at * 2, text.charCodeAt(at), littleEndian);
  return bytes;
}

function codePageBytes(text: string): Uint8Array | undefined {
  // Decoding all 256 byte values gives the code page's table, which the map then turns round: 0x80
  // decodes to `€`, so `€` is written as 0x80.
  const all = new TextDecoder('windows-1252').decode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
  const byteOf = new Map([...all].map((character, byte) => [character, byte]));
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) {
    const byte = byteOf.get(text[at]);
    // One character without a byte gives up the whole text, and the caller falls back to UTF-8.
    if (byte === undefined) return undefined;
    bytes[at] = byte;
  }
  return bytes;
}
