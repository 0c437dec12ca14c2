// Which of the many font files a workbook needs for its first picture: it doesn't wait for the others.
import { letterFamilies, substituteOf } from '#painting/fonts/twins.ts';
import type { FontFaceAddress } from '#shared/channels/fonts.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The letters and digits that nearly every sheet shows, and the window's own headings, too. */
const usual = [...'aA1'].map(character => character.codePointAt(0)!);
const headings = 'Carlito';
/** Texts stand in the order in which cells named them first: these are the ones in view. */
const mostTexts = 20_000;

/** Their texts aren't among those of the cells, and are laid out once. */
const objects = /^xl\/(?:drawings|charts)\//i;

/** The faces of the families that the workbook names, as far as its texts need them; all where it has objects. */
export function firstFaces(faces: readonly FontFaceAddress[], book: Workbook): ReadonlySet<FontFaceAddress> {
  if (book.package.partNames().some(name => objects.test(name))) return new Set(faces);
  const { named, others } = families(book);
  const rare = rareCharacters(book);
  const isNeeded = ({ family, unicodeRange }: FontFaceAddress) => {
    if (!named.has(family) && !others.has(family)) return false;
    const characters = named.has(family) ? [...usual, ...rare] : [...rare];
    if (!unicodeRange) return characters.length > 0;
    const ranges = rangesOf(unicodeRange);
    return characters.some(character => ranges.some(([from, to]) => character >= from && character <= to));
  };
  return new Set(faces.filter(isNeeded));
}

/** The brought families that show the workbook's fonts, and those that step in where these lack a character. */
function families(book: Workbook) {
  const asked = new Set([headings, book.normalFont.family, book.theme.minorFont, book.theme.majorFont]);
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
function rareCharacters({ strings, sheets }: Workbook): ReadonlySet<number> {
  const found = new Set<number>();
  const look = (text: string) => {
    for (const [character] of text.matchAll(/[^\0-\xff]/gu)) found.add(character.codePointAt(0)!);
  };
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
