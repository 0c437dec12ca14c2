// The letters of Word 6 and 95, which are bytes in the code page of the document's language.
import { decodeWindows1252, textDecoderFor } from '#core/bytes/code-pages.ts';
import { u16 } from '#legacy/shared/bytes.ts';

const SERBIAN_IN_CYRILLIC = 0x0c1a;

/** Primary languages whose letters aren't those of windows-1252. */
const encodings: readonly (readonly [encoding: string, languages: readonly number[]])[] = [
  ['windows-1251', [25, 34, 35, 2, 47, 63, 68]],
  ['windows-1250', [5, 14, 21, 24, 27, 36, 26, 28]],
  ['windows-1253', [8]],
  ['windows-1254', [31, 44]],
  ['windows-1255', [13]],
  ['windows-1256', [1, 41, 32]],
  ['windows-1257', [37, 38, 39]],
  ['windows-1258', [42]],
  ['windows-874', [30]],
];

/** The code page that a Word 6 or 95 document's language implies, by its label. */
export function word6Encoding(wordStream: Uint8Array): string {
  const language = u16(wordStream, 6);
  if (language === SERBIAN_IN_CYRILLIC) return 'windows-1251';
  return encodings.find(([, languages]) => languages.includes(language & 0x3ff))?.[0] ?? 'windows-1252';
}

const wideChars = new Map<string, string>();
const upperHalves = new Map<string, string>();
const LOST = '\ufffd';

/** The letter that a 16-bit value of a code page with double bytes stands for; U+FFFD where there is none. */
export function wideChar(encoding: string, value: number): string {
  const key = `${encoding} ${value}`;
  let letter = wideChars.get(key);
  if (letter === undefined) wideChars.set(key, (letter = decodedWide(encoding, value)));
  return letter;
}

function decodedWide(encoding: string, value: number): string {
  // Single bytes may be marked as such.
  const code = value >> 8 === 0x10 ? value & 255 : value;
  const bytes = code < 256 ? [code] : [code >> 8, code & 255];
  const letter = textDecoderFor(encoding).decode(Uint8Array.from(bytes));
  const isLost = letter.length !== 1 || letter === LOST || /[\x80-\x9f]/.test(letter);
  if (code >= 0x80 && code < 256 && isLost) return highByte('windows-1252', code);
  return letter.length === 1 ? letter : LOST;
}

/** The letter that a byte from 0x80 on stands for in a code page of single bytes; U+FFFD where there is none. */
export function highByte(encoding: string, byte: number): string {
  let letters = upperHalves.get(encoding);
  if (letters === undefined) {
    const bytes = Uint8Array.from({ length: 128 }, (_, index) => index + 0x80);
    const decoded = textDecoderFor(encoding).decode(bytes);
    letters = decoded.length === 128 ? decoded : decodeWindows1252(bytes);
    upperHalves.set(encoding, letters);
  }
  return letters[byte - 0x80] ?? LOST;
}

/** Text with one letter for each byte, whatever the bytes are. */
export const decodeNarrow = (encoding: string, bytes: Uint8Array): string =>
  Array.from(bytes, byte => (byte < 0x80 ? String.fromCharCode(byte) : highByte(encoding, byte))).join('');

/** Text with one letter for every two bytes. */
export function decodeWide(encoding: string, bytes: Uint8Array): string {
  const letters: string[] = [];
  for (let at = 0; at + 2 <= bytes.length; at += 2) {
    const value = u16(bytes, at);
    letters.push(value < 0x80 ? String.fromCharCode(value) : wideChar(encoding, value));
  }
  return letters.join('');
}
