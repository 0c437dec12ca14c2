// Many readers take a letter's text from its font alone, where one glyph has one text. Arabic letters share their forms,
// so a glyph gets a code of its own for each letter that it is drawn for, and the font tells of which.
import { fromLatin1, latin1 } from '#painting/pdf/pdf-syntax.ts';
import { fourDigits, type PaintedObjects, referenceIn, textsOf, widthsIn } from './font-objects.ts';

interface FontObjects {
  /** The font by its glyphs, and the texts of these. */
  readonly descendant: number;
  readonly unicode: number;
  readonly glyphs: number;
}

/** What stands in the place of a font's objects. */
export interface FontWithCodes extends FontObjects {
  readonly unicodeText: Uint8Array;
  readonly glyphMap: Uint8Array;
  /** Of the new codes, as the font tells widths. */
  readonly widths: string;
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
const firstUnseen = Math.min(...unseen);

export class LetterCodes {
  readonly #objects: PaintedObjects;
  readonly #fonts = new Map<number, FontObjects | undefined>();
  /** For each font, the new codes by glyph and text. */
  readonly #codes = new Map<number, Map<string, number>>();

  constructor(objects: PaintedObjects) {
    this.#objects = objects;
  }

  /** Four digits; nothing where the font can't have other codes, or no more. */
  codeOf(font: number, glyph: string, text: string): string | undefined {
    if (!this.#fonts.has(font)) this.#fonts.set(font, this.#read(font));
    const known = this.#fonts.get(font);
    if (!known) return undefined;
    const codes = this.#codes.get(font) ?? new Map<string, number>();
    this.#codes.set(font, codes);
    const key = `${glyph.toUpperCase()} ${text}`;
    const before = codes.get(key);
    if (before !== undefined) return fourDigits(before);
    const count = Array.from(codes.keys()).filter(each => each.endsWith(' ') === (text === '')).length;
    const code = text === '' ? unseen[count] : known.glyphs + count;
    if (code === undefined || (text !== '' && code >= firstUnseen)) return undefined;
    codes.set(key, code);
    return fourDigits(code);
  }

  /** Nothing for a font whose glyphs keep their codes. */
  fontWithCodes(font: number): FontWithCodes | undefined {
    const codes = this.#codes.get(font);
    const known = this.#fonts.get(font);
    if (!codes || !known) return undefined;
    const letters = Array.from(codes, ([key, code]) => {
      const [glyph = '', text = ''] = key.split(' ');
      return { code, glyph: Number.parseInt(glyph, 16), text };
    });
    const glyphMap = new Uint8Array(2 * (Math.max(known.glyphs, ...codes.values()) + 1));
    const view = new DataView(glyphMap.buffer);
    for (let glyph = 0; glyph < known.glyphs; glyph++) view.setUint16(2 * glyph, glyph);
    for (const { code, glyph } of letters) view.setUint16(2 * code, glyph);
    const widths = widthsIn(this.#objects.text(known.descendant));
    return {
      ...known,
      glyphMap,
      unicodeText: fromLatin1(
        latin1(this.#objects.stream(known.unicode)).replace(
          'endcmap',
          `${textsOf(letters.filter(({ text }) => text !== ''))}endcmap`,
        ),
      ),
      widths: letters
        .flatMap(({ code, glyph }) => (widths.has(glyph) ? [`${code} [${widths.get(glyph)}]`] : []))
        .join(' '),
    };
  }

  #read(font: number): FontObjects | undefined {
    const text = this.#objects.text(font);
    const descendant = referenceIn(text, 'DescendantFonts');
    const unicode = referenceIn(text, 'ToUnicode');
    if (descendant === undefined || unicode === undefined) return undefined;
    const glyphFont = this.#objects.text(descendant);
    const descriptor = referenceIn(glyphFont, 'FontDescriptor');
    const file =
      descriptor === undefined ? undefined : referenceIn(this.#objects.text(descriptor), 'FontFile2');
    const isPlain = /\/CIDToGIDMap\s*\/Identity/.test(glyphFont) && /\/W\s*\[/.test(glyphFont);
    const glyphs = isPlain && file !== undefined ? glyphCount(this.#objects.stream(file)) : undefined;
    return glyphs && glyphs < firstUnseen ? { descendant, unicode, glyphs } : undefined;
  }
}

/** Of a TrueType font. */
function glyphCount(font: Uint8Array): number | undefined {
  const view = new DataView(font.buffer, font.byteOffset, font.byteLength);
  for (let table = 0; table < view.getUint16(4); table++) {
    const entry = 12 + 16 * table;
    if (latin1(font, entry, entry + 4) === 'maxp') return view.getUint16(view.getUint32(entry + 8) + 4);
  }
  return undefined;
}
