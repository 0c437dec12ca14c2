// The texts of a chart part: their letters, one look or several, and the titles that they make.

import type { ChartFont, ChartTitle, TextLine, TextPiece } from '#charts/model/looks.ts';
import {
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { scriptFace } from '#drawing/theme/script-faces.ts';
import { themeTypeface } from '#drawing/theme/theme-scheme.ts';
import type { SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { flagOf, type ReadContext, readLook, readPlace, stated } from './looks.ts';

/** Of the theme, for letters that its Latin typeface doesn't have. */
export const otherFaces = (
  { fonts }: ReadContext['theme'],
  language: string | undefined,
): readonly string[] =>
  (['eastAsian', 'complex'] as const).flatMap(letters => scriptFace(fonts.minor, letters, [language]) ?? []);

/** The font of character properties (`rPr`, `defRPr`) over another. */
export function characterFont(
  properties: XmlNode | undefined,
  below: SceneFont,
  { theme, colors }: ReadContext,
): ChartFont {
  if (!properties) return below;
  const size = numberAttr(properties, 'sz');
  const typeface = (name: string) => {
    const face = attrIfAny(child(properties, name), 'typeface');
    const family = face && (themeTypeface(face, theme.fonts) ?? face);
    return family && !family.startsWith('+') ? [family] : [];
  };
  const [family] = typeface('latin');
  // Letters that the typeface lacks are taken from those for their scripts.
  const named = [...typeface('ea'), ...typeface('cs')];
  const language = attrIfAny(properties, 'lang');
  const others = named.length > 0 || !language ? named : otherFaces(theme, language);
  const color = resolveColorText(readColor(child(properties, 'solidFill'), colors), theme.colors);
  const highlight = resolveColorText(readColor(child(properties, 'highlight'), colors), theme.colors);
  const underline = attrIfAny(properties, 'u');
  const strike = attrIfAny(properties, 'strike');
  const spacing = numberAttr(properties, 'spc');
  const capitals = attrIfAny(properties, 'cap');
  return {
    ...below,
    // As large as the schemas allow letters to be.
    ...(size && { size: Math.min(Math.max(size / 100, 1), 4000) }),
    ...(family && { family }),
    ...(others.length > 0 && { fallbackFamilies: others }),
    ...(color && { color }),
    ...(highlight && { highlight }),
    ...(underline && { underline: underline !== 'none' && underline }),
    ...(strike && { strike: strike !== 'noStrike' }),
    ...(spacing && Math.abs(spacing) <= 400_000 && { letterSpacing: spacing / 100 }),
    ...(capitals && { capitals: capitals === 'all' || capitals === 'small' ? capitals : 'none' }),
    bold: booleanAttr(properties, 'b') ?? below.bold ?? false,
    italic: booleanAttr(properties, 'i') ?? below.italic ?? false,
  };
}

const paragraphFont = (paragraph: XmlNode | undefined, below: SceneFont, context: ReadContext) =>
  characterFont(child(child(paragraph, 'pPr'), 'defRPr'), below, context);

const isRun = ({ name }: XmlNode) => name === 'r' || name === 'fld';

/** The font of a text body (`txPr` or `rich`): that of its first run, else that of its first paragraph. */
export function readFont(body: XmlNode | undefined, below: SceneFont, context: ReadContext): SceneFont {
  const paragraph = child(body, 'p');
  const font = paragraphFont(paragraph, below, context);
  return characterFont(child(paragraph?.children.find(isRun), 'rPr'), font, context);
}

/** What stands in a label for something that it tells (`#charts/model/series.ts`), by the field's type. */
const fields: Readonly<Record<string, string>> = {
  VALUE: '[VALUE]',
  CATEGORYNAME: '[CATEGORY NAME]',
  SERIESNAME: '[SERIES NAME]',
  PERCENTAGE: '[PERCENTAGE]',
  BUBBLESIZE: '[BUBBLE SIZE]',
  XVALUE: '[X VALUE]',
  YVALUE: '[Y VALUE]',
  CELLRANGE: '[CELLRANGE]',
};

export const fieldText = (type: string): string | undefined => fields[type];

function runText(run: XmlNode): string {
  const field = run.name === 'fld' ? fieldText(attrIfAny(run, 'type') ?? '') : undefined;
  return field ?? textContent(child(run, 't'));
}

/** Letters above or below their line are smaller. */
function raisedPiece(text: string, font: SceneFont, properties: XmlNode | undefined): TextPiece {
  const raise = numberAttr(properties, 'baseline', 0) / 100_000;
  return raise ? { text, font: { ...font, size: font.size * (2 / 3) }, raise } : { text, font };
}

/** A body's lines; paragraphs stand below each other. */
function readLines(body: XmlNode, below: SceneFont, context: ReadContext): TextLine[] {
  return children(body, 'p').flatMap(paragraph => {
    const font = paragraphFont(paragraph, below, context);
    const lines: TextPiece[][] = [[]];
    for (const run of paragraph.children) {
      if (run.name === 'br') lines.push([]);
      if (!isRun(run)) continue;
      const properties = child(run, 'rPr');
      const look = characterFont(properties, font, context);
      // Charts from older workbooks keep their line breaks within the text.
      const [first = '', ...further] = runText(run).split('\n');
      if (first || further.length === 0) lines.at(-1)!.push(raisedPiece(first, look, properties));
      for (const text of further) lines.push([raisedPiece(text, look, properties)]);
    }
    // An empty line is as high as its letters would be.
    return lines.map(line => (line.length > 0 ? line : [{ text: '', font }]));
  });
}

export interface RichText {
  readonly text: string;
  readonly font: SceneFont;
  readonly lines?: readonly TextLine[];
}

/** The text of a `rich` element; `lines` only where its letters look different. */
export function readRich(body: XmlNode, below: SceneFont, context: ReadContext): RichText {
  const lines = readLines(body, below, context);
  const text = lines.map(line => line.map(piece => piece.text).join('')).join('\n');
  const font = lines.flat().find(piece => piece.text)?.font ?? below;
  const look = JSON.stringify(font);
  const isOneLook = lines.flat().every(piece => !piece.text || JSON.stringify(piece.font) === look);
  return { text, font, ...(!isOneLook && { lines }) };
}

export function readRotation(body: XmlNode | undefined): number | undefined {
  const properties = child(body, 'bodyPr');
  const turned = numberAttr(properties, 'rot');
  const vertical = attrIfAny(properties, 'vert');
  if (vertical === 'vert' || vertical === 'eaVert') return 90;
  if (vertical === 'vert270') return -90;
  // The smallest number stands for the automatic rotation.
  return turned === undefined || Math.abs(turned) > 90 * 60_000 ? undefined : turned / 60_000;
}

const isStacked = (body: XmlNode | undefined) =>
  ['wordArtVert', 'wordArtVertRtl'].includes(attrIfAny(child(body, 'bodyPr'), 'vert') ?? '');

/** A title with a text of its own, or with the one that belongs there. */
export function readTitle(
  node: XmlNode | undefined,
  usual: { readonly text: string; readonly font: SceneFont },
  context: ReadContext,
): ChartTitle | undefined {
  if (!node) return undefined;
  const source = child(node, 'tx');
  const rich = child(source, 'rich');
  const font = readFont(child(node, 'txPr'), usual.font, context);
  const own = rich && readRich(rich, font, context);
  const text = own?.text ?? (linkedText(source, context) || usual.text);
  if (!text.trim()) return undefined;
  const body = rich ?? child(node, 'txPr');
  return {
    text,
    font: own?.font ?? font,
    look: readLook(node, context),
    isAutomatic: !source,
    overlay: flagOf(node, 'overlay'),
    ...stated({
      lines: own?.lines,
      rotation: readRotation(body),
      isStacked: isStacked(body) || undefined,
      place: readPlace(node),
      link: linkIn(source),
    }),
  };
}

export const linkIn = (source: XmlNode | undefined): string | undefined =>
  textContent(child(child(source, 'strRef'), 'f')) || undefined;

/** What the cell shows to which a title is linked. */
export function linkedText(source: XmlNode | undefined, { cells }: ReadContext): string {
  const link = child(source, 'strRef');
  const reference = textContent(child(link, 'f'));
  const live = reference ? cells?.(reference, true) : undefined;
  if (live) return live.map(({ text }) => text).join(' ');
  return children(child(link, 'strCache'), 'pt')
    .map(point => textContent(child(point, 'v')))
    .join(' ');
}

/** What a series without a name of its own is called, by its place. */
export const unnamedSeries = (position: number): string => tr('Series{number}', { number: position + 1 });
