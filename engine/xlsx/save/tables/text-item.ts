// A text as the file stores it: plain, or in runs with fonts of their own.
import type { TextRun } from '#xlsx/model/cell.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import { type RawElement, rawElement } from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';

/** An element with a text, which says so where blanks at its ends count. */
export function textElement(name: string, text: string): RawElement {
  const kept = /^\s|\s$|\n/.test(text) ? { 'xml:space': 'preserve' } : {};
  return rawElement(name, kept, [escapedText(text)]);
}

/** An entry of the shared strings; `prefix` is that of the table's elements. */
export function textItem(prefix: string, text: string, runs: readonly TextRun[] | undefined): RawElement {
  const content = runs?.map(run => rawElement(`${prefix}r`, {}, runContent(prefix, run)));
  return rawElement(`${prefix}si`, {}, content ?? [textElement(`${prefix}t`, text)]);
}

function runContent(prefix: string, { text, font }: TextRun): RawElement[] {
  const content = textElement(`${prefix}t`, text);
  return font ? [rawElement(`${prefix}rPr`, {}, fontProperties(prefix, font)), content] : [content];
}

function fontProperties(prefix: string, font: CellFont): RawElement[] {
  const element = (name: string, val?: string | number) => rawElement(prefix + name, { val });
  const { bold, italic, strike, underline, verticalAlign, size, color, family, scheme } = font;
  return [
    element('rFont', family),
    ...(bold ? [element('b')] : []),
    ...(italic ? [element('i')] : []),
    ...(strike ? [element('strike')] : []),
    ...(color ? [rawElement(`${prefix}color`, { rgb: `FF${color.slice(1)}` })] : []),
    element('sz', size),
    ...(underline ? [element('u', underline)] : []),
    ...(verticalAlign ? [element('vertAlign', verticalAlign)] : []),
    ...(scheme ? [element('scheme', scheme)] : []),
  ];
}
