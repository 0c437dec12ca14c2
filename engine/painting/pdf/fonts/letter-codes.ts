// Many readers take a letter's text from its font alone, where one glyph has one text. Arabic letters share their forms,
// so a glyph gets a code of its own for each letter that it is drawn for, and the font tells of which.
import { fourDigits } from './font-objects.ts';

/** A glyph drawn for a text, in hexadecimal digits. */
export interface CodedLetter {
  readonly code: number;
  readonly glyph: number;
  readonly text: string;
}

/**
 * For glyphs without a text, such as the dots of a letter. Readers that take a code without a text for a character find one
 * that nobody sees.
 */
const unseen = [
  ...[0x200b, 0x200c, 0x200d, 0x2060, 0x2061, 0x2062, 0x2063, 0x2064],
  ...[0x206a, 0x206b, 0x206c, 0x206d, 0x206e, 0x206f],
  ...[0x202a, 0x202b, 0x202c, 0x202d, 0x202e, 0x2066, 0x2067, 0x2068, 0x2069, 0x200e, 0x200f],
];
/** Glyphs have their numbers as codes: a font of more can't have others. */
export const mostGlyphs = Math.min(...unseen);
const firstSeen = 0x2100;
const lastCode = 0xffff;

/** The further codes of one font. */
export class LetterCodes {
  readonly #letters = new Map<string, CodedLetter>();
  #seen = 0;

  get letters(): readonly CodedLetter[] {
    return [...this.#letters.values()];
  }

  /** Four digits; nothing when there are no more. */
  codeOf(glyph: string, text: string): string | undefined {
    const key = `${glyph.toUpperCase()} ${text}`;
    const known = this.#letters.get(key);
    if (known) return fourDigits(known.code);
    const code = text === '' ? unseen[this.#letters.size - this.#seen] : firstSeen + this.#seen;
    if (code === undefined || code > lastCode) return undefined;
    if (text !== '') this.#seen++;
    this.#letters.set(key, { code, glyph: Number.parseInt(glyph, 16), text });
    return fourDigits(code);
  }
}
