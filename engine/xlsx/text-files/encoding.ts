// The bytes of text files: how they were encoded, and the same encoding again.
import {
  decodeCodePage,
  decodeWindows1252,
  encodingOfCodePage,
  WINDOWS_1252_HIGH,
} from '#core/bytes/code-pages.ts';

export type TextEncoding = 'utf-8' | 'utf-16le' | 'utf-16be' | 'windows-1252';

export interface DecodedText {
  readonly text: string;
  readonly encoding: TextEncoding;
  /** The file began with the mark that names its encoding. */
  readonly bom: boolean;
}

const marks: readonly (readonly [TextEncoding, readonly number[]])[] = [
  ['utf-8', [0xef, 0xbb, 0xbf]],
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
];

/** Never fails: what is no UTF-8 is read as the text of older Windows programs. */
export function decodeText(bytes: Uint8Array): DecodedText {
  for (const [encoding, mark] of marks) {
    if (!mark.every((byte, at) => bytes[at] === byte)) continue;
    const text = new TextDecoder(encoding, { ignoreBOM: true }).decode(bytes.subarray(mark.length));
    return { text, encoding, bom: true };
  }
  try {
    return { text: new TextDecoder('utf-8', { fatal: true }).decode(bytes), encoding: 'utf-8', bom: false };
  } catch {
    return { text: decodeWindows1252(bytes), encoding: 'windows-1252', bom: false };
  }
}

const codePages: Readonly<Record<TextEncoding, number>> = {
  'utf-8': 65_001,
  'utf-16le': 1200,
  'utf-16be': 1201,
  'windows-1252': 1252,
};

/** The number under which Windows knows the encoding. */
export const codePageOf = (encoding: TextEncoding): number => codePages[encoding];

/** As `decodeText`, but older text is read in the code page that somebody told of it, where that is known. */
export function decodeTextIn(bytes: Uint8Array, codePage: number): string {
  const { text, encoding } = decodeText(bytes);
  return encoding === 'windows-1252' && encodingOfCodePage(codePage) ? decodeCodePage(bytes, codePage) : text;
}

/** The bytes for the characters of the code page that aren't at their own number. */
const moved = new Map(Array.from(WINDOWS_1252_HIGH, (letter, at) => [letter.charCodeAt(0), 0x80 + at]));

export interface EncodedText {
  readonly bytes: Uint8Array;
  /** The encoding lacks characters of the text, which became question marks. */
  readonly lossy: boolean;
}

export function encodeText(
  text: string,
  { encoding, bom }: Pick<DecodedText, 'encoding' | 'bom'>,
): EncodedText {
  const clean = text.startsWith('\uFEFF') ? text.slice(1) : text;
  const marked = bom ? `\uFEFF${clean}` : clean;
  if (encoding === 'utf-8') return { bytes: new TextEncoder().encode(marked), lossy: false };
  if (encoding === 'windows-1252') return windowsBytes(clean);
  const view = new DataView(new ArrayBuffer(marked.length * 2));
  for (let at = 0; at < marked.length; at++) {
    view.setUint16(at * 2, marked.charCodeAt(at), encoding === 'utf-16le');
  }
  return { bytes: new Uint8Array(view.buffer), lossy: false };
}

function windowsBytes(text: string): EncodedText {
  const bytes: number[] = [];
  let lossy = false;
  for (const character of text) {
    const code = character.codePointAt(0)!;
    const byte = code < 0x80 || (code >= 0xa0 && code < 0x100) ? code : moved.get(code);
    lossy ||= byte === undefined;
    bytes.push(byte ?? 63);
  }
  return { bytes: Uint8Array.from(bytes), lossy };
}
