// Where comments begin and end in a paragraph, and where their marks stand.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';

export interface CommentAnchor {
  /** The comment's. */
  readonly id: string;
  readonly kind: 'commentRangeStart' | 'commentRangeEnd' | 'reference';
  /** In the paragraph's text. */
  readonly offset: number;
}

/** In the order of the text; read once for a paragraph that can't change any more. */
export const commentMarkers = rememberedOnceFrozen((paragraph: LosslessNode): readonly CommentAnchor[] =>
  positioned(flattenInline(paragraph)).flatMap(({ node, start }) => anchorOf(node, start)),
);

/** What an element of a paragraph marks for a comment, and the comment's id; nothing where it marks none. */
export function commentMark(node: LosslessNode): Omit<CommentAnchor, 'offset'> | undefined {
  const isMark = hasLocalName(node, 'r');
  const kind = isMark ? 'reference' : localName(node);
  if (kind !== 'reference' && kind !== 'commentRangeStart' && kind !== 'commentRangeEnd') return undefined;
  const id = attribute(isMark ? first(node, 'commentReference') : node, 'id');
  return id === undefined ? undefined : { id, kind };
}

function anchorOf(node: LosslessNode, offset: number): readonly CommentAnchor[] {
  const mark = commentMark(node);
  return mark ? [{ ...mark, offset }] : [];
}
