// Each run of pages brings the letters that it has of a font. The whole document has the font once, with all of them.
import { fromLatin1, latin1 } from '#painting/pdf/pdf-syntax.ts';
import { type PaintedObjects, referenceIn, textsOf, widthsIn, widthsOf } from './font-objects.ts';
import { type GlyphProgram, joinedPrograms, readGlyphProgram, writeGlyphProgram } from './glyph-program.ts';
import { type CodedLetter, LetterCodes, mostGlyphs } from './letter-codes.ts';

interface SubsetFont {
  /** The font, the one by its glyphs and its descriptor, as their objects tell but for what differs from run to run. */
  readonly syntax: readonly [font: string, glyphFont: string, descriptor: string];
  /** The same for all subsets of a font; it has so many glyphs that none can have a further code, or not. */
  readonly key: string;
  readonly isLarge: boolean;
  /** By glyph, in thousandths of its size. */
  readonly widths: ReadonlyMap<number, number>;
  /** What the glyphs stand for, as hexadecimal digits, and what is written around that. */
  readonly texts: ReadonlyMap<number, string>;
  readonly textsAround: readonly [before: string, after: string];
  readonly program: GlyphProgram;
}

export interface FontWriter {
  reserve(): number;
  write(number: number, syntax: string): void;
  /** Answers the number of its object. */
  writeStream(data: Uint8Array, entries?: string): number;
}

export class JoinedFonts {
  readonly #fonts: { readonly number: number; font: SubsetFont }[] = [];
  /** The fonts of each run by their numbers there. */
  readonly #subsets = new WeakMap<PaintedObjects, Map<number, SubsetFont | undefined>>();
  /** By how the font is described: the same letters have the same codes in all runs. */
  readonly #codes = new Map<string, LetterCodes>();

  /** Four digits for a glyph that stands for this text; nothing where the font can't have other codes, or no more. */
  codeOf(font: number, objects: PaintedObjects, glyph: string, text: string): string | undefined {
    const subset = this.#subset(font, objects);
    if (!subset || subset.isLarge) return undefined;
    let codes = this.#codes.get(subset.key);
    if (!codes) this.#codes.set(subset.key, (codes = new LetterCodes()));
    return codes.codeOf(glyph, text);
  }

  /** The number of the whole font's object, which is written at the end; nothing for a font that is copied as it is. */
  add(font: number, objects: PaintedObjects, reserve: () => number): number | undefined {
    const subset = this.#subset(font, objects);
    if (!subset) return undefined;
    for (const known of this.#fonts) {
      const whole = joined(known.font, subset);
      if (!whole) continue;
      known.font = whole;
      return known.number;
    }
    const number = reserve();
    this.#fonts.push({ number, font: subset });
    return number;
  }

  write(writer: FontWriter): void {
    for (const [place, { number, font }] of this.#fonts.entries()) {
      const codes = font.isLarge ? undefined : this.#codes.get(font.key);
      const letters = codes?.letters.filter(({ glyph }) => font.program.glyphs.has(glyph)) ?? [];
      writeFont(number, font, letters, text => text.replace(subsetTag, tagOf(place)), writer);
    }
  }

  #subset(font: number, objects: PaintedObjects): SubsetFont | undefined {
    let subsets = this.#subsets.get(objects);
    if (!subsets) this.#subsets.set(objects, (subsets = new Map()));
    if (!subsets.has(font)) subsets.set(font, subsetFont(font, objects));
    return subsets.get(font);
  }
}

/** Before the name of a font that lacks letters, another one for each subset. */
const subsetTag = /\/[A-Z]{6}\+/g;
const tagOf = (place: number): string =>
  `/${Array.from({ length: 6 }, (_, at) => String.fromCharCode(65 + (Math.floor(place / 26 ** at) % 26))).join('')}+`;
const identity = /\/CIDToGIDMap\s*\/Identity/;
const references = /\b\d+\s+0\s+R\b/g;
const widthList = /\/W\s*\[(?:[^[\]]|\[[^\]]*\])*\]/;
const unicodeList = /\d+\s+beginbf(?:char|range)[\s\S]*endbf(?:char|range)\s*/;

function subsetFont(number: number, { text, stream }: PaintedObjects): SubsetFont | undefined {
  const font = text(number);
  const [glyphs, unicode] = [referenceIn(font, 'DescendantFonts'), referenceIn(font, 'ToUnicode')];
  if (glyphs === undefined || unicode === undefined) return undefined;
  const glyphFont = text(glyphs);
  const description = referenceIn(glyphFont, 'FontDescriptor');
  if (description === undefined || !identity.test(glyphFont)) return undefined;
  const descriptor = text(description);
  const file = referenceIn(descriptor, 'FontFile2');
  const program = file === undefined ? undefined : readGlyphProgram(stream(file));
  const map = latin1(stream(unicode));
  const list = unicodeList.exec(map);
  if (!program || !list || !widthList.test(glyphFont)) return undefined;
  const plain = (syntax: string) => syntax.replace(references, '0 0 R').replace(subsetTag, tagOf(0));
  const syntax = [plain(font), plain(glyphFont.replace(widthList, '/W []')), plain(descriptor)] as const;
  const isLarge = Math.max(0, ...program.glyphs.keys()) >= mostGlyphs;
  return {
    syntax,
    key: `${isLarge} ${syntax.join()}`,
    isLarge,
    // Lists of widths go on over letters that the subset lacks, and tell 0 for those that are only parts of others.
    widths: new Map([...widthsIn(glyphFont)].filter(([glyph]) => program.glyphs.has(glyph))),
    texts: textsIn(list[0]),
    textsAround: [map.slice(0, list.index), map.slice(list.index + list[0].length)],
    program,
  };
}

/** Of a glyph that stands for no letter alone. */
const noText = '0000';

/** Ranges count their last letter on. */
function textsIn(list: string): ReadonlyMap<number, string> {
  const texts = new Map<number, string>();
  for (const [, from = '', to = '', last] of list.matchAll(/^<(\w+)> *<(\w+)>(?: *<(\w+)>)?/gm)) {
    const first = Number.parseInt(from, 16);
    if (last === undefined) texts.set(first, to);
    else
      for (let glyph = first; glyph <= Number.parseInt(to, 16); glyph++) {
        const letter = Number.parseInt(last.slice(-4), 16) + glyph - first;
        texts.set(glyph, `${last.slice(0, -4)}${letter.toString(16).padStart(4, '0').toUpperCase()}`);
      }
  }
  return texts;
}

function joined(one: SubsetFont, other: SubsetFont): SubsetFont | undefined {
  if (one.key !== other.key) return undefined;
  const widths = joinedMaps(one.widths, other.widths, 0);
  const texts = joinedMaps(one.texts, other.texts, noText);
  const program = widths && texts && joinedPrograms(one.program, other.program);
  return program && { ...one, widths, texts, program };
}

/** Nothing where they contradict each other; what is `open` in one is as the other tells. */
function joinedMaps<Value>(
  one: ReadonlyMap<number, Value>,
  other: ReadonlyMap<number, Value>,
  open?: Value,
): ReadonlyMap<number, Value> | undefined {
  const both = new Map(one);
  for (const [key, value] of other) {
    const known = both.get(key) ?? open;
    if (known === undefined || known === open) both.set(key, value);
    else if (known !== value && value !== open) return undefined;
  }
  return both;
}

function writeFont(
  number: number,
  { syntax, widths, texts, textsAround, program }: SubsetFont,
  letters: readonly CodedLetter[],
  tagged: (syntax: string) => string,
  writer: FontWriter,
) {
  const [font, glyphFont, descriptor] = syntax.map(tagged) as [string, string, string];
  const sorted = <Value>(map: ReadonlyMap<number, Value>) => [...map].sort(([one], [other]) => one - other);
  const file = writeGlyphProgram(program);
  const fileObject = writer.writeStream(file, `/Length1 ${file.length}\n`);
  const coded = letters.filter(({ text }) => text !== '').map(({ code, text }) => [code, text] as const);
  const told = sorted(new Map([...texts, ...coded])).map(([code, text]) => ({ code, text }));
  const unicode = writer.writeStream(fromLatin1(textsAround.join(textsOf(told))));
  const codedWidths = letters.flatMap(({ code, glyph }) =>
    widths.has(glyph) ? [[code, widths.get(glyph)!] as const] : [],
  );
  const measured = glyphFont.replace(
    '/W []',
    `/W [${widthsOf(sorted(new Map([...widths, ...codedWidths])))}]`,
  );
  const map = letters.length > 0 ? `${writer.writeStream(glyphsByCode(program, letters))} 0 R` : '/Identity';
  const [description, glyphs] = [writer.reserve(), writer.reserve()];
  const pointing = (text: string, key: string, object: number) =>
    text.replace(new RegExp(`(/${key}\\s*\\[?\\s*)0 0 R`), `$1${object} 0 R`);
  writer.write(description, pointing(descriptor, 'FontFile2', fileObject));
  writer.write(
    glyphs,
    pointing(measured, 'FontDescriptor', description).replace(identity, `/CIDToGIDMap ${map}`),
  );
  writer.write(number, pointing(pointing(font, 'DescendantFonts', glyphs), 'ToUnicode', unicode));
}

/** Two bytes for each code. */
function glyphsByCode({ glyphs }: GlyphProgram, letters: readonly CodedLetter[]): Uint8Array {
  const codes = [...glyphs.keys(), ...letters.map(({ code }) => code)];
  const view = new DataView(new ArrayBuffer(2 * (Math.max(...codes) + 1)));
  for (const glyph of glyphs.keys()) view.setUint16(2 * glyph, glyph);
  for (const { code, glyph } of letters) view.setUint16(2 * code, glyph);
  return new Uint8Array(view.buffer);
}
