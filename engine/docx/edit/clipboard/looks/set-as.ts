// How a paragraph is set, taken over from another one.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { trackParagraph } from '#docx/edit/format/tracked-format.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';

/**
 * The paragraph keeps its section, and what is tracked of it. One without text, or with tracked text alone, may be empty
 * again when changes are rejected: it remembers how it was set.
 */
export function setAs(edit: WordEdit, paragraph: LosslessNode, model: LosslessNode): void {
  const { prefix, document, range } = edit;
  const properties = opened(ensure(paragraph, `${prefix}:pPr`));
  const wasEmpty = flattenInline(document.paragraph(range.end.paragraph)!.node).every(
    ({ text, wrappers }) => text === '' || wrappers.some(each => anyLocalName(each, ['ins', 'moveTo'])),
  );
  const settle = trackParagraph(edit, properties, wasEmpty ? edit.track : undefined);
  const record = first(properties, 'pPrChange');
  const own = first(model, 'pPr');
  const section = first(properties, 'sectPr');
  const mark = first(properties, 'rPr');
  // Nothing tells how a paragraph's mark looked before.
  const kept = mark
    ? elements(mark).filter(each => edit.track || /^(?:ins|del|move\w+)$/.test(localName(each)))
    : [];
  properties.children = [
    ...(own
      ? elements(own)
          .filter(each => kept.length === 0 || !hasLocalName(each, 'rPr'))
          .map(cloneTree)
      : []),
    ...(kept.length > 0 ? [create(`${prefix}:rPr`, {}, kept)] : []),
    ...(section ? [section] : []),
    ...(record ? [record] : []),
  ];
  settle();
  if (properties.children.length === 0) remove(paragraph, properties);
}
