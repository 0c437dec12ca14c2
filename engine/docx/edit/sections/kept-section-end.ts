// Text at the end of a section is copied and deleted without it: what stands before keeps its pages.
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';
import { putSection } from './breaks.ts';
import { endsSection } from './section-properties.ts';

/**
 * Whether a selection ends with the last paragraph of a section, and begins behind the start of one. An empty paragraph that
 * ends one is a break, which is meant itself.
 */
export function endsPartOfSection(document: WordEditingDocument, range: OrderedSelection): boolean {
  const { start, end } = range;
  const last = end.offset === 0 && end.paragraph > start.paragraph && document.paragraph(end.paragraph - 1);
  if (!last || !endsSection(last.node) || paragraphText(last.node) === '') return false;
  return beginsWithinSection(document, range);
}

/** Whether text of the same section stands before a selection. */
export function beginsWithinSection(document: WordEditingDocument, { start }: OrderedSelection): boolean {
  const blocks = elements(document.body);
  const before = blocks[blocks.indexOf(document.blockOf(start.paragraph)) - 1];
  return start.offset > 0 || (before !== undefined && !endsSection(before));
}

/** The paragraph that ends the section in which a selection begins; -1 where none does. */
export const firstSectionEnd = (document: WordEditingDocument, { start }: OrderedSelection): number =>
  document.paragraphs.findIndex(({ node }, at) => at >= start.paragraph && endsSection(node));

/** Before whole paragraphs at the end of a part of a section are deleted, the section gets its end above them. */
export function keepSectionEnd(edit: WordEdit, range: OrderedSelection): void {
  const { document, prefix } = edit;
  const properties = first(edit.paragraph(firstSectionEnd(document, range)), 'pPr')!;
  const section = first(properties, 'sectPr')!;
  remove(properties, section);
  const blocks = elements(document.body);
  const block = document.blockOf(range.start.paragraph);
  const before = blocks[blocks.indexOf(block) - 1]!;
  const isText = hasLocalName(before, 'p');
  const last = isText ? edit.own([...document.bodyPath, before]) : emptyParagraph(prefix);
  putSection(ensure(last, `${prefix}:pPr`), section);
  const { children } = edit.body;
  if (!isText) children.splice(children.indexOf(edit.current(block)), 0, last);
}
