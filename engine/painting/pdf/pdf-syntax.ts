// The PDF syntax that the canvases write: classic cross-reference tables, direct dictionaries, references of
// generation 0. Whatever else a file holds is not guessed at: the answer is then nothing.
//
// Files are bytes; only short pieces of them become text, one character for each byte.

const decoder = new TextDecoder('latin1');

/** The bytes between two places as text of one character each. */
export function latin1(bytes: Uint8Array, from = 0, to = bytes.length): string {
  // `latin1` is windows-1252 to a decoder, which has other characters from 128 to 159; PDF syntax has none there.
  return decoder.decode(bytes.subarray(from, to));
}

/** PDF syntax as bytes. */
export function fromLatin1(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

const [slash, open, close, less, greater] = [0x5c, 0x28, 0x29, 0x3c, 0x3e];

/** Where the dictionary that starts at `at` ends, behind its closing marks. */
export function dictionaryEnd(bytes: Uint8Array, at: number): number | undefined {
  if (bytes[at] !== less || bytes[at + 1] !== less) return undefined;
  let depth = 0;
  for (let place = at; place < bytes.length; place++) {
    const byte = bytes[place];
    if (byte === open) place = stringEnd(bytes, place);
    else if (byte === less && bytes[place + 1] === less) {
      depth++;
      place++;
    } else if (byte === less) {
      place = bytes.indexOf(greater, place);
      if (place < 0) return undefined;
    } else if (byte === greater && bytes[place + 1] === greater) {
      place++;
      if (--depth === 0) return place + 1;
    }
  }
  return undefined;
}

/** The place of the parenthesis that closes a text. */
function stringEnd(bytes: Uint8Array, at: number): number {
  let depth = 0;
  for (let place = at; place < bytes.length; place++) {
    const byte = bytes[place];
    if (byte === slash) place++;
    else if (byte === open) depth++;
    else if (byte === close && --depth === 0) return place;
  }
  return bytes.length;
}

export interface PdfIndex {
  /** Where each object in use starts, by its number. */
  readonly offsets: ReadonlyMap<number, number>;
  /** What stands in the newest trailer's dictionary. */
  readonly trailer: string;
  /** Where the newest table starts. */
  readonly at: number;
}

/** The file's table of objects, the newest entry of each; nothing for a damaged file or another kind of table. */
export function readXref(bytes: Uint8Array): PdfIndex | undefined {
  const tail = latin1(bytes, Math.max(0, bytes.length - 1024));
  const start = /startxref\s+(\d+)\s+%%EOF\s*$/.exec(tail)?.[1];
  if (!start) return undefined;
  const offsets = new Map<number, number>();
  const visited = new Set<number>();
  let newest: string | undefined;
  for (let next: number | undefined = Number(start); next !== undefined; ) {
    const section: Section | undefined = visited.has(next) ? undefined : readSection(bytes, next);
    if (!section) return undefined;
    visited.add(next);
    for (const [number, offset] of section.entries) if (!offsets.has(number)) offsets.set(number, offset);
    newest ??= section.trailer;
    const previous: string | undefined = /\/Prev\s+(\d+)/.exec(section.trailer)?.[1];
    next = previous === undefined ? undefined : Number(previous);
  }
  return newest === undefined ? undefined : { offsets, trailer: newest, at: Number(start) };
}

interface Section {
  readonly entries: readonly (readonly [number: number, offset: number])[];
  readonly trailer: string;
}

function readSection(bytes: Uint8Array, at: number): Section | undefined {
  if (latin1(bytes, at, at + 4) !== 'xref') return undefined;
  const word = fromLatin1('trailer');
  const end = indexOfBytes(bytes, word, at);
  if (end < 0) return undefined;
  const words = latin1(bytes, at + 4, end)
    .trim()
    .split(/\s+/);
  const entries: [number, number][] = [];
  for (let place = 0; place + 1 < words.length; ) {
    const first = Number(words[place++]);
    const count = Number(words[place++]);
    for (let index = 0; index < count; index++, place += 3) {
      if (words[place + 2] === 'n') entries.push([first + index, Number(words[place])]);
    }
  }
  const from = skipBlanks(bytes, end + word.length);
  const to = dictionaryEnd(bytes, from);
  return to === undefined ? undefined : { entries, trailer: latin1(bytes, from + 2, to - 2) };
}

/** The first place at or behind `from` where the wanted bytes stand, or -1. */
export function indexOfBytes(bytes: Uint8Array, wanted: Uint8Array, from = 0): number {
  for (let at = bytes.indexOf(wanted[0]!, from); at >= 0; at = bytes.indexOf(wanted[0]!, at + 1)) {
    if (wanted.every((byte, index) => bytes[at + index] === byte)) return at;
  }
  return -1;
}

export function skipBlanks(bytes: Uint8Array, from: number): number {
  let at = from;
  while (at < bytes.length && bytes[at]! <= 32) at++;
  return at;
}

/** A text for people, as a PDF holds it: readable syntax for plain letters, else as UTF-16. */
export function pdfText(text: string): string {
  if (/^[\x20-\x7e]*$/.test(text)) return `(${text.replace(/[\\()]/g, '\\$&')})`;
  const units = text.split('').map(unit => unit.charCodeAt(0).toString(16).padStart(4, '0'));
  return `<FEFF${units.join('').toUpperCase()}>`;
}

/** At most four decimals and never an exponent, which PDF has not. */
export const pdfNumber = (value: number): string => String(Number(value.toFixed(4)));
