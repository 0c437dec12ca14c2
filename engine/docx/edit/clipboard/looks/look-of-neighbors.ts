// New text in the look of the text beside it, also where that has its font or alignment without a style.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { lookBeside } from '#docx/edit/text/look-beside.ts';
import { nextStyle } from '#docx/edit/typing/new-paragraph.ts';

/** What all of a text has; marks such as italics are those of single words. */
const face = /^(?:rFonts|color|sz|szCs|lang)$/;
const setting = /^(?:spacing|ind|contextualSpacing|jc|bidi)$/;

/** The style of text behind the paragraph; nothing for the one that paragraphs have without one. */
export function textStyleBehind(edit: WordEdit, paragraph: number): string | undefined {
  const model = paragraphModel(edit.document, paragraph);
  if (!model || model.listFormat !== undefined) return undefined;
  const { styleId, outlineLevel } = model.style;
  const style = nextStyle(edit, styleId) ?? (outlineLevel === undefined ? styleId : undefined);
  return style === stylesOf(edit.document.model).defaultParagraphStyle ? undefined : style;
}

export interface TextLook {
  readonly face: readonly LosslessNode[];
  /** Entries of lists have one of their own. */
  readonly setting: readonly LosslessNode[];
}

/** That of the paragraph, or of one beside it where it is empty or a heading, be it only one by its bold letters. */
export function lookOfText(edit: WordEdit, paragraph: number): TextLook | undefined {
  const { document } = edit;
  const isText = (at: number) => {
    const text = document.paragraph(at)?.text ?? '';
    if (text.trim() === '' || document.parentOf(at) !== document.parentOf(paragraph)) return false;
    if (paragraphModel(document, at)?.style.outlineLevel !== undefined) return false;
    return !first(lookBeside(document, { paragraph: at, offset: text.length }), 'b');
  };
  const at = [0, 1, -1, 2, -2].map(step => paragraph + step).find(isText);
  if (at === undefined) return undefined;
  const { node, text } = document.paragraph(at)!;
  const look = lookBeside(document, { paragraph: at, offset: text.length });
  const isEntry = paragraphModel(document, at)?.listFormat !== undefined;
  return { face: chosen(look, face), setting: isEntry ? [] : chosen(first(node, 'pPr'), setting) };
}

const chosen = (properties: LosslessNode | undefined, names: RegExp): readonly LosslessNode[] =>
  properties ? elements(properties).filter(each => names.test(localName(each))) : [];

/** What the text says by itself stays, such as the font of code. */
export function setFace(
  { prefix }: WordEdit,
  block: LosslessNode,
  properties: readonly LosslessNode[],
): void {
  if (properties.length === 0) return;
  // Runs of equations have another prefix.
  for (const run of walk(block, 'r').filter(({ name }) => name === `${prefix}:r`)) {
    const own = opened(ensure(run, `${prefix}:rPr`));
    const isStyled = first(own, 'rStyle') !== undefined;
    complete(own, isStyled ? properties.filter(each => localName(each) !== 'color') : properties);
  }
}

export function complete(own: LosslessNode, properties: readonly LosslessNode[]): void {
  for (const each of properties) if (!first(own, localName(each))) insertInOrder(own, cloneTree(each));
}
