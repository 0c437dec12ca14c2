// How a paragraph is set, taken over from another one.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { trackParagraph } from '#docx/edit/format/tracked-format.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/**
 * The paragraph keeps its section, and what is tracked of it. One that was empty before a tracked edit is so again when that
 * is rejected: it remembers how it was set.
 */
export function setAs(edit: WordEdit, paragraph: LosslessNode, model: LosslessNode): void {
  const { prefix, document, range } = edit;
  const properties = opened(ensure(paragraph, `${prefix}:pPr`));
  const wasEmpty = document.paragraph(range.end.paragraph)!.text === '';
  const settle = trackParagraph(edit, properties, wasEmpty ? edit.track : undefined);
  const record = first(properties, 'pPrChange');
  const own = first(model, 'pPr');
  const section = first(properties, 'sectPr');
  const mark = first(properties, 'rPr');
  const changes = mark ? elements(mark).filter(each => /^(?:ins|del)$/.test(localName(each))) : [];
  properties.children = [
    ...(own ? elements(own).map(cloneTree) : []),
    ...(changes.length > 0 ? [create(`${prefix}:rPr`, {}, changes)] : []),
    ...(section ? [section] : []),
    ...(record ? [record] : []),
  ];
  settle();
  if (properties.children.length === 0) remove(paragraph, properties);
}
