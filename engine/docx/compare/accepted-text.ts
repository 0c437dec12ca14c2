// The text of a paragraph as it reads once all changes are accepted.
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';

/** What accepting leaves. */
export const remaining = (paragraph: LosslessNode) =>
  positioned(flattenInline(paragraph)).filter(
    ({ text, wrappers }) => text !== '' && !wrappers.some(isDeletion),
  );

/** How many letters of it stand before a place. */
export const lettersTo = (paragraph: LosslessNode, offset = Number.POSITIVE_INFINITY): number =>
  remaining(paragraph).reduce((sum, { start, end }) => sum + Math.max(0, Math.min(end, offset) - start), 0);

export const isDeletion = (node: LosslessNode): boolean => anyLocalName(node, ['del', 'moveFrom']);
