// A text as the file stores it: plain, or in runs with fonts of their own.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { StoredFont, TextRun } from '#xlsx/model/cell.ts';
import type { CellFont } from '#xlsx/model/style.ts';

/** An element with a text, which says so where blanks at its ends count. */
export function textElement(name: string, text: string): LosslessNode {
  const kept = /^\s|\s$|\n/.test(text) ? { 'xml:space': 'preserve' } : {};
  return create(name, kept, [escapeText(escapedText(text))]);
}

/** An entry of the shared strings; `prefix` is that of the table's elements. */
export function textItem(prefix: string, text: string, runs: readonly TextRun[] | undefined): LosslessNode {
  const content = runs?.map(run => create(`${prefix}r`, {}, runContent(prefix, run)));
  return create(`${prefix}si`, {}, content ?? [textElement(`${prefix}t`, text)]);
}

function runContent(prefix: string, { text, font, stored }: TextRun): LosslessNode[] {
  const content = textElement(`${prefix}t`, text);
  if (!font) return [content];
  const properties = stored ? changedProperties(stored, font) : fontProperties(font);
  const elements = properties.map(([name, attributes]) => create(prefix + name, attributes));
  return [create(`${prefix}rPr`, {}, elements), content];
}

type Property = StoredFont['properties'][number];

/** What each look of a font is called in the file. */
const names = {
  family: 'rFont',
  bold: 'b',
  italic: 'i',
  strike: 'strike',
  color: 'color',
  size: 'sz',
  underline: 'u',
  verticalAlign: 'vertAlign',
  scheme: 'scheme',
} as const satisfies Partial<Record<keyof CellFont, string>>;

function fontProperties({ color, ...font }: CellFont): Property[] {
  return Object.entries(names).flatMap(([look, name]): Property[] => {
    if (look === 'color') return color ? [[name, { rgb: `FF${color.slice(1)}` }]] : [];
    const value = font[look as keyof typeof font];
    if (value === undefined || value === false) return [];
    return [[name, value === true ? {} : { val: String(value) }]];
  });
}

/** The stored properties with those changed in which the font differs. */
function changedProperties({ font: before, properties }: StoredFont, font: CellFont): Property[] {
  const changed = new Set<string>();
  for (const [look, name] of Object.entries(names)) {
    if (before[look as keyof typeof names] !== font[look as keyof typeof names]) changed.add(name);
  }
  // These tell more of the family alone.
  const gone = changed.has('rFont') ? new Set([...changed, 'family', 'charset']) : changed;
  return [
    ...properties.filter(([name]) => !gone.has(name)),
    ...fontProperties(font).filter(([name]) => changed.has(name)),
  ];
}
