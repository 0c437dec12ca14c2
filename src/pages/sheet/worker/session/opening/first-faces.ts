// Which of the many font files a workbook needs for its first picture: it doesn't wait for the others.
import type { OfficePackage } from '#core/package/office-package.ts';
import { letterFamilies, substituteOf } from '#painting/fonts/twins.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The letters and digits that nearly every sheet shows, and the window's own headings, too. */
const usual = [...'aA1'].map(character => character.codePointAt(0)!);
const headings = 'Carlito';
/** Texts stand in the order in which cells named them first: these are the ones in view. */
const mostTexts = 20_000;

/** Their texts aren't among those of the cells, and are laid out once. */
const objects = /^xl\/(?:drawings|charts|diagrams|comments).*\.(?:xml|vml)$/i;
/** To look through more of them takes longer than to load all fonts. */
const mostObjectBytes = 2_000_000;

/** The faces of the families that the workbook names, as far as its texts need them; all where it has very many objects. */
export function firstFaces(faces: readonly FontFaceAddress[], book: Workbook): ReadonlySet<FontFaceAddress> {
  const markup = objectMarkup(book.package);
  if (markup === undefined) return new Set(faces);
  const { named, others } = families(book, familiesIn(markup));
  const rare = rareCharacters(book, markup);
  const isNeeded = ({ family, unicodeRange }: FontFaceAddress) => {
    if (!named.has(family) && !others.has(family)) return false;
    const characters = named.has(family) ? [...usual, ...rare] : [...rare];
    if (!unicodeRange) return characters.length > 0;
    const ranges = rangesOf(unicodeRange);
    return characters.some(character => ranges.some(([from, to]) => character >= from && character <= to));
  };
  return new Set(faces.filter(isNeeded));
}

/** All that objects hold, unparsed; nothing where it is too much. */
function objectMarkup(source: OfficePackage): string | undefined {
  const parts = source.partNames().filter(name => objects.test(name));
  const length = parts.reduce((sum, name) => sum + (source.partLength(name) ?? 0), 0);
  if (length > mostObjectBytes) return undefined;
  return parts.map(name => new TextDecoder().decode(source.partPeek(name))).join('');
}

/** As drawings, notes and their boxes name them. */
const familiesIn = (markup: string): readonly string[] =>
  [...markup.matchAll(/\b(?:typeface|face|rFont val)="([^"+][^"]*)"/g)].map(([, family]) => family);

/** The brought families that show the workbook's fonts, and those that step in where these lack a character. */
function families(book: Workbook, inObjects: readonly string[]) {
  const { normalFont, theme } = book;
  const asked = new Set([headings, normalFont.family, theme.minorFont, theme.majorFont, ...inObjects]);
  for (let index = 0; index < book.formats.count; index++) asked.add(book.formats.style(index).font.family);
  for (let index = 0; index < Math.min(book.strings.storedCount, mostTexts); index++) {
    const text = book.strings.get(index);
    if (typeof text === 'string') continue;
    for (const { font } of text.richText) if (font) asked.add(font.family);
  }
  const shown = [...asked].map(substituteOf);
  return {
    named: new Set(shown.map(({ family }) => family)),
    others: new Set([
      ...shown.flatMap(({ beyond }) => beyond ?? []),
      ...letterFamilies.map(({ family }) => family),
    ]),
  };
}

/** The characters beyond those of western Europe. */
function rareCharacters({ strings, sheets }: Workbook, markup: string): ReadonlySet<number> {
  const found = new Set<number>();
  const look = (text: string) => {
    for (const [character] of text.matchAll(/[^\0-\xff]/gu)) found.add(character.codePointAt(0)!);
  };
  look(markup);
  for (const [, hex, decimal] of markup.matchAll(/&#(?:x([\da-f]+)|(\d+));/gi)) {
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    if (code > 0xff) found.add(code);
  }
  for (const { name } of sheets) look(name);
  for (let index = 0; index < Math.min(strings.storedCount, mostTexts); index++) look(strings.plain(index));
  return found;
}

/** Of a list such as "U+0000-00FF, U+0131, U+4??". */
function rangesOf(list: string): readonly (readonly [number, number])[] {
  return list.split(',').map(range => {
    const [from, to = from] = range.trim().replace(/^U\+/i, '').split('-') as [string, string?];
    return [Number.parseInt(from.replaceAll('?', '0'), 16), Number.parseInt(to.replaceAll('?', 'F'), 16)];
  });
}
