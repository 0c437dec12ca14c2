// What text gets from its styles where it says nothing itself.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { XmlNode } from '#core/xml/node.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { reuseOf } from '#docx/read/again/last-reading.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import type { ResolvedParagraph, StyleResolver } from '#docx/read/styles/style-resolver.ts';

/** The styles by which a document was read. */
export const stylesOf = (model: WordDocumentModel): StyleResolver => reuseOf(model)!.looks.styles;

const element = (name: string, attributes: Record<string, string>, children: XmlNode[] = []): XmlNode => ({
  name,
  attributes,
  children,
  text: '',
});

const named = (owner: string, name: string, value: string | undefined): XmlNode =>
  element(owner, {}, value === undefined ? [] : [element(name, { val: value })]);

/** The properties of a paragraph that says nothing but its style. */
export const namesStyle = (id: string | undefined): XmlNode => named('pPr', 'pStyle', id);

/** The font that a paragraph style and a character style give, without a run's own properties. */
export function inheritedFont(styles: StyleResolver, paragraphStyle?: string, runStyle?: string): WordFont {
  const { font } = styles.paragraph(styles.bases, namesStyle(paragraphStyle));
  return styles.run(font, named('rPr', 'rStyle', runStyle));
}

/** How paragraphs of a style look where they say nothing themselves. */
export const styleLook = (styles: StyleResolver, id: string | undefined): ResolvedParagraph =>
  styles.paragraph(styles.bases, namesStyle(id));

const SWITCHES: Readonly<Record<string, (font: WordFont) => boolean>> = {
  b: font => font.bold === true,
  i: font => font.italic === true,
  bCs: font => font.complexBold === true,
  iCs: font => font.complexItalic === true,
  strike: font => font.strike === true,
  caps: font => font.caps === true,
  smallCaps: font => font.smallCaps === true,
  vanish: font => font.hidden === true,
  u: font => Boolean(font.underline),
};

export const isSwitchedOn = (font: WordFont, name: string): boolean => SWITCHES[name]?.(font) ?? false;

/** Whether the styles of a run of this paragraph turn a switch on. */
export function inheritedSwitch(
  styles: StyleResolver,
  paragraph: LosslessNode,
  properties: LosslessNode,
): (name: string) => boolean {
  const paragraphStyle = attribute(first(first(paragraph, 'pPr'), 'pStyle'), 'val');
  const runStyle = attribute(first(properties, 'rStyle'), 'val');
  return name => isSwitchedOn(inheritedFont(styles, paragraphStyle, runStyle), name);
}
