// The fonts of a PDF page, from the codes of its texts to outlines and widths.
import { OutlineFont } from './outline-font.ts';
import { type PdfDict, PdfName, type PdfObjects, Unsupported } from './pdf-objects.ts';

export interface PageFont {
  readonly isTwoByte: boolean;
  readonly outlines: OutlineFont;
  /**
   * A simple font takes 0 from its own table as not found, and then tries the letter's Unicode
   * value.
   */
  glyph(code: number): number;
  /** In thousandths of the font's size. */
  width(code: number): number;
}

export function loadFont(objects: PdfObjects, font: PdfDict): PageFont {
  return objects.name(font.get('Subtype')) === 'Type0' ? composite(objects, font) : simple(objects, font);
}

function outlinesOf(objects: PdfObjects, font: PdfDict): OutlineFont {
  // Only fonts embedded under FontFile2 are read. Without one the page is given up, as no other
  // font is put in its place.
  const file = objects.stream(objects.dict(font.get('FontDescriptor'))?.get('FontFile2'));
  if (!file) throw new Unsupported('font');
  return new OutlineFont(objects.decode(file));
}

function simple(objects: PdfObjects, font: PdfDict): PageFont {
  const outlines = outlinesOf(objects, font);
  const find = outlines.glyphsByCode();
  const widths = objects.numbers(font.get('Widths'));
  const first = objects.number(font.get('FirstChar'));
  const missing = objects.number(objects.dict(font.get('FontDescriptor'))?.get('MissingWidth'));
  // Gives the Unicode value for codes above 127: 128 becomes 0x20AC, the euro sign.
  const letters = new TextDecoder('windows-1252');
  return {
    isTwoByte: false,
    outlines,
    // Some fonts know their letters by Unicode alone.
    glyph: code => find(code) || (code > 127 ? find(letters.decode(Uint8Array.of(code)).charCodeAt(0)) : 0),
    // The list starts at the first code: with FirstChar 32, code 65 reads entry 33. Codes outside
    // of it get the missing width.
    width: code => widths[code - first] ?? missing,
  };
}

function composite(objects: PdfObjects, font: PdfDict): PageFont {
  const own = objects.dict(objects.list(font.get('DescendantFonts'))[0]);
  // With an Identity encoding the two-byte code is itself the number that widths and glyphs go by;
  // other encodings would need a table.
  if (!own || !/^Identity/.test(objects.name(font.get('Encoding')) ?? ''))
    throw new Unsupported('codes of a font');
  const map = objects.stream(own.get('CIDToGIDMap'));
  const glyphs = map && objects.decode(map);
  const widths = widthsOf(objects, own);
  const usual = objects.number(own.get('DW'), 1000);
  return {
    isTwoByte: true,
    outlines: outlinesOf(objects, own),
    // The map has two bytes for each code, high one first: code 5 reads bytes 10 and 11, and 1 and
    // 44 give glyph 300. Past its end the glyph is 0; without a map the code is the glyph.
    glyph: code => (glyphs ? ((glyphs[2 * code] ?? 0) << 8) | (glyphs[2 * code + 1] ?? 0) : code),
    width: code => widths.get(code) ?? usual,
  };
}

/** A first code with a list of widths, or a first and a last one with the width of all. */
function widthsOf(objects: PdfObjects, font: PdfDict): ReadonlyMap<number, number> {
  const widths = new Map<number, number>();
  const entries = objects.list(font.get('W'));
  // Entries take two or three places: "10 [500 600]" gives 10 and 11 their own widths, while "20
  // 30 700" gives 700 to all from 20 to 30.
  for (let at = 0; at + 1 < entries.length; ) {
    const first = objects.number(entries[at]);
    const next = objects.get(entries[at + 1]);
    if (Array.isArray(next)) {
      for (const [index, width] of objects.numbers(next).entries()) widths.set(first + index, width);
      at += 2;
      continue;
    }
    // Two-byte codes end at 0xffff, so a larger last code can't prolong the loop.
    const last = Math.min(objects.number(next), 0xffff);
    for (let code = first; code <= last; code++) widths.set(code, objects.number(entries[at + 2]));
    at += 3;
  }
  return widths;
}

export type ColorFamily = 'gray' | 'rgb' | 'cmyk';
export type Rgb = readonly [number, number, number];

const families: Readonly<Record<string, ColorFamily>> = {
  DeviceGray: 'gray',
  G: 'gray',
  CalGray: 'gray',
  DeviceRGB: 'rgb',
  RGB: 'rgb',
  CalRGB: 'rgb',
  DeviceCMYK: 'cmyk',
  CMYK: 'cmyk',
};

export function colorFamily(
  objects: PdfObjects,
  resources: PdfDict | undefined,
  stated: unknown,
): ColorFamily {
  const value = objects.get(stated as PdfName);
  if (value instanceof PdfName) {
    const known = families[value.name];
    if (known) return known;
    const named = objects.dict(resources?.get('ColorSpace'))?.get(value.name);
    if (named === undefined) throw new Unsupported('color space');
    // Looked up without resources, so a name that leads to another unknown name fails instead of
    // going round in circles.
    return colorFamily(objects, undefined, named);
  }
  const [kind, profile] = Array.isArray(value) ? value : [];
  const name = objects.name(kind) ?? '';
  if (name === 'ICCBased') {
    // The profile isn't applied; its number of components alone picks the family, with rgb for
    // what is neither 1 nor 4.
    const count = objects.number(objects.dict(profile)?.get('N'), 3);
    return count === 1 ? 'gray' : count === 4 ? 'cmyk' : 'rgb';
  }
  const known = /^Cal/.test(name) ? families[name] : undefined;
  if (!known) throw new Unsupported(`color space ${name}`);
  return known;
}

export const channelCounts = { gray: 1, rgb: 3, cmyk: 4 } as const;

/** Each from 0 to 1. */
export function rgbOf(family: ColorFamily, components: readonly number[]): Rgb {
  // Components are brought into range, and missing ones are 0.
  const [a = 0, b = 0, c = 0, d = 0] = components.map(each => Math.min(1, Math.max(0, each)));
  if (family === 'gray') return [a, a, a];
  // Black darkens each of the others: cyan 0.2 with black 0.5 leaves 0.8 * 0.5 = 0.4 of red.
  return family === 'rgb' ? [a, b, c] : [(1 - a) * (1 - d), (1 - b) * (1 - d), (1 - c) * (1 - d)];
}
