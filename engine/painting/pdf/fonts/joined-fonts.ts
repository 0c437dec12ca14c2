// Each run of pages brings the letters that it has of a font. The whole document has the font once, with all of them.
import { fromLatin1, latin1 } from '#painting/pdf/pdf-syntax.ts';
import { type PaintedObjects, referenceIn, textsOf, widthsIn, widthsOf } from './font-objects.ts';
import { type GlyphProgram, joinedPrograms, readGlyphProgram, writeGlyphProgram } from './glyph-program.ts';

interface SubsetFont {
  /** The font, the one by its glyphs and its descriptor, as their objects tell but for what differs from run to run. */
  readonly syntax: readonly [font: string, glyphFont: string, descriptor: string];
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

  /** The number of the whole font's object, which is written at the end; nothing for a font that is copied as it is. */
  add(font: number, objects: PaintedObjects, reserve: () => number): number | undefined {
    const subset = subsetFont(font, objects);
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
      writeFont(number, font, text => text.replace(subsetTag, tagOf(place)), writer);
    }
  }
}

/** Before the name of a font that lacks letters, another one for each subset. */
const subsetTag = /\/[A-Z]{6}\+/g;
const tagOf = (place: number): string =>
  `/${Array.from({ length: 6 }, (_, at) => String.fromCharCode(65 + (Math.floor(place / 26 ** at) % 26))).join('')}+`;
const references = /\b\d+\s+0\s+R\b/g;
const widthList = /\/W\s*\[(?:[^[\]]|\[[^\]]*\])*\]/;
const unicodeList = /\d+\s+beginbf(?:char|range)[\s\S]*endbf(?:char|range)\s*/;

function subsetFont(number: number, { text, stream }: PaintedObjects): SubsetFont | undefined {
  const font = text(number);
  const [glyphs, unicode] = [referenceIn(font, 'DescendantFonts'), referenceIn(font, 'ToUnicode')];
  if (glyphs === undefined || unicode === undefined) return undefined;
  const glyphFont = text(glyphs);
  const description = referenceIn(glyphFont, 'FontDescriptor');
  if (description === undefined || !/\/CIDToGIDMap\s*\/Identity/.test(glyphFont)) return undefined;
  const descriptor = text(description);
  const file = referenceIn(descriptor, 'FontFile2');
  const program = file === undefined ? undefined : readGlyphProgram(stream(file));
  const map = latin1(stream(unicode));
  const list = unicodeList.exec(map);
  if (!program || !list || !widthList.test(glyphFont)) return undefined;
  const plain = (syntax: string) => syntax.replace(references, '0 0 R').replace(subsetTag, tagOf(0));
  return {
    syntax: [plain(font), plain(glyphFont.replace(widthList, '/W []')), plain(descriptor)],
    // Lists of widths go on over letters that the subset lacks.
    widths: new Map([...widthsIn(glyphFont)].filter(([glyph]) => program.glyphs.has(glyph))),
    texts: textsIn(list[0]),
    textsAround: [map.slice(0, list.index), map.slice(list.index + list[0].length)],
    program,
  };
}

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
  if (one.syntax.some((syntax, at) => syntax !== other.syntax[at])) return undefined;
  const widths = joinedMaps(one.widths, other.widths);
  const texts = joinedMaps(one.texts, other.texts);
  const program = widths && texts && joinedPrograms(one.program, other.program);
  return program && { ...one, widths, texts, program };
}

/** Nothing where they contradict each other. */
function joinedMaps<Value>(
  one: ReadonlyMap<number, Value>,
  other: ReadonlyMap<number, Value>,
): ReadonlyMap<number, Value> | undefined {
  for (const [key, value] of other) if (one.has(key) && one.get(key) !== value) return undefined;
  return new Map([...one, ...other]);
}

function writeFont(
  number: number,
  { syntax, widths, texts, textsAround, program }: SubsetFont,
  tagged: (syntax: string) => string,
  writer: FontWriter,
) {
  const [font, glyphFont, descriptor] = syntax.map(tagged) as [string, string, string];
  const sorted = <Value>(map: ReadonlyMap<number, Value>) => [...map].sort(([one], [other]) => one - other);
  const file = writeGlyphProgram(program);
  const fileObject = writer.writeStream(file, `/Length1 ${file.length}\n`);
  const letters = sorted(texts).map(([code, text]) => ({ code, text }));
  const unicode = writer.writeStream(fromLatin1(textsAround.join(textsOf(letters))));
  const [description, glyphs] = [writer.reserve(), writer.reserve()];
  const pointing = (text: string, key: string, object: number) =>
    text.replace(new RegExp(`(/${key}\\s*\\[?\\s*)0 0 R`), `$1${object} 0 R`);
  writer.write(description, pointing(descriptor, 'FontFile2', fileObject));
  const measured = glyphFont.replace('/W []', `/W [${widthsOf(sorted(widths))}]`);
  writer.write(glyphs, pointing(measured, 'FontDescriptor', description));
  writer.write(number, pointing(pointing(font, 'DescendantFonts', glyphs), 'ToUnicode', unicode));
}
