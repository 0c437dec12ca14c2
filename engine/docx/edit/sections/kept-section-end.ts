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
 * Whether a selection ends with the last paragraph of a section of which it holds only a part. An empty paragraph that
 * ends one is a break, which is meant itself.
 */
export function endsPartOfSection(document: WordEditingDocument, { start, end }: OrderedSelection): boolean {
  const last = end.offset === 0 && end.paragraph > start.paragraph && document.paragraph(end.paragraph - 1);
  if (!last || !endsSection(last.node) || paragraphText(last.node) === '') return false;
  const blocks = elements(document.body);
  const before = blocks[blocks.indexOf(document.blockOf(start.paragraph)) - 1];
  return start.offset > 0 || (before !== undefined && !endsSection(before));
}

/** Before whole paragraphs at the end of a part of a section are deleted, the section gets its end above them. */
export function keepSectionEnd(edit: WordEdit, { start, end }: OrderedSelection): void {
  const { document, prefix } = edit;
  const properties = first(edit.paragraph(end.paragraph - 1), 'pPr')!;
  const section = first(properties, 'sectPr')!;
  remove(properties, section);
  const blocks = elements(document.body);
  const block = document.blockOf(start.paragraph);
  const before = blocks[blocks.indexOf(block) - 1]!;
  const isText = hasLocalName(before, 'p');
  const last = isText ? edit.own([...document.bodyPath, before]) : emptyParagraph(prefix);
  putSection(ensure(last, `${prefix}:pPr`), section);
  const { children } = edit.body;
  if (!isText) children.splice(children.indexOf(edit.current(block)), 0, last);
}
