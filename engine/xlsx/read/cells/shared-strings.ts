// Reads the texts that cells share, and those that stand in a cell itself.
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { child, childElements, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { StoredText } from '#xlsx/model/strings.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { ColorSource } from '#xlsx/read/styles/colors.ts';
import { readFont } from '#xlsx/read/styles/styles.ts';

export interface RunFonts {
  readonly colors: ColorSource;
  readonly base: CellFont;
}

/** Control characters are stored as `_x000D_`; a literal text of that form has its underscore stored so. */
export function decodeXstring(text: string): string {
  if (!text.includes('_x')) return text;
  return text.replace(/_x([0-9A-Fa-f]{4})_/g, (_, code: string) =>
    String.fromCharCode(Number.parseInt(code, 16)),
  );
}

/** The first edition of the format called them by a longer name. */
const isEntry = /(?:^|:)(?:si|sstItem)$/;

/** The entries of a shared strings part, by index. */
export function readSharedStrings(xml: string, fonts: RunFonts): StoredText[] {
  const entries: StoredText[] = [];
  const tokens = new XmlTokens(xml);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === BROKEN) throw new MalformedXmlError(`a tag at ${tokens.start} never ends`);
    if (kind !== START && kind !== EMPTY) continue;
    const name = xml.slice(tokens.start + 1, tokens.nameEnd);
    if (!isEntry.test(name)) continue;
    entries.push(kind === EMPTY ? '' : entryAt(tokens, name, fonts));
  }
  return entries;
}

/** Reads on to the end of the entry whose start tag was just read. */
function entryAt(tokens: XmlTokens, name: string, fonts: RunFonts): StoredText {
  const xml = tokens.text;
  const start = tokens.start;
  const close = `</${name}`;
  const end = xml.indexOf(close, tokens.end);
  if (end < 0) throw new MalformedXmlError(`<${name}> at ${start} is never closed`);
  const inside = xml.slice(tokens.end, end);
  tokens.end = end;
  if (tokens.next() !== END) throw new MalformedXmlError(`<${name}> at ${start} is never closed`);
  const plain = /^\s*<(?:\w+:)?t(?: [^>]*)?>([^<]*)<\/(?:\w+:)?t>\s*$/.exec(inside);
  if (plain) return decodeXstring(decodeXmlEntities(plain[1].replace(/\r\n?/g, '\n')));
  return readTextItem(parseXmlText(`<si>${inside}</si>`), fonts);
}

/** The same parts of a text with the colors and fonts that a theme has now; those that were chosen since stay. */
export const followingRuns =
  ({ colors, base }: RunFonts) =>
  (runs: readonly TextRun[]): readonly TextRun[] =>
    runs.map(run => {
      const { font: own, stored } = run;
      if (!own || !stored) return run;
      const children = stored.properties.map(([name, attributes]) => ({
        name,
        attributes,
        children: [],
        text: '',
      }));
      const font = readFont({ name: 'rPr', attributes: {}, children, text: '' }, colors, base);
      const { color, family } = stored.font;
      return {
        ...run,
        font: {
          ...own,
          ...(own.color === color && { color: font.color }),
          ...(own.family === family && { family: font.family }),
        },
        stored: { ...stored, font },
      };
    });

/** The text of an `si` or `is` element, without its readings in another script. */
export function readTextItem(item: XmlNode, { colors, base }: RunFonts): StoredText {
  const runs = childElements(item).flatMap((each): TextRun[] => {
    if (each.name === 't') return [{ text: decodeXstring(textContent(each)) }];
    if (each.name !== 'r') return [];
    const properties = child(each, 'rPr');
    const text = decodeXstring(textContent(child(each, 't')));
    if (!properties) return [{ text }];
    const font = readFont(properties, colors, base);
    const stored = childElements(properties).map(({ name, attributes }) => [name, attributes] as const);
    return [{ text, font, stored: { font, properties: stored } }];
  });
  const text = runs.map(run => run.text).join('');
  return runs.some(run => run.font) ? { text, richText: runs.filter(run => run.text !== '') } : text;
}
