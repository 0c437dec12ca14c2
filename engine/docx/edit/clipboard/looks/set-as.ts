// How a paragraph is set, taken over from another one.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** The paragraph keeps its section, and the tracked change of its mark. */
export function setAs({ prefix }: WordEdit, paragraph: LosslessNode, model: LosslessNode): void {
  const properties = opened(ensure(paragraph, `${prefix}:pPr`));
  const own = first(model, 'pPr');
  const section = first(properties, 'sectPr');
  const mark = first(properties, 'rPr');
  const changes = mark ? elements(mark).filter(each => /^(?:ins|del)$/.test(localName(each))) : [];
  properties.children = [
    ...(own ? elements(own).map(cloneTree) : []),
    ...(changes.length > 0 ? [create(`${prefix}:rPr`, {}, changes)] : []),
    ...(section ? [section] : []),
  ];
  if (properties.children.length === 0) remove(paragraph, properties);
}
