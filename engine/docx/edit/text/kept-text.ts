// A paragraph's text without what was deleted while changes were tracked: what lists and references say of it.
import { walkShared } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { flattenInline, type InlineItem, paragraphText, positioned } from './inline-items.ts';

const deletions = ['del', 'moveFrom'];

export const isDeleted = ({ wrappers }: Pick<InlineItem, 'wrappers'>): boolean =>
  wrappers.some(each => anyLocalName(each, deletions));

/** Of a stretch that is given in offsets of the whole text. */
export function keptText(paragraph: LosslessNode, from = 0, to = Number.POSITIVE_INFINITY): string {
  if (deletions.every(name => walkShared(paragraph, name).length === 0))
    return paragraphText(paragraph).slice(from, to);
  return positioned(flattenInline(paragraph))
    .filter(item => !isDeleted(item))
    .map(({ text, start }) => text.slice(Math.max(0, from - start), Math.max(0, to - start)))
    .join('');
}
