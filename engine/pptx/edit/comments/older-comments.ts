// Comments of older programs can only be read. With the first change to any of a slide they become discussions as present
// programs store them: nothing is lost, and all of them can be answered and deleted.

import { commentsLink } from '#pptx/building/comment-authors.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { CommentReader } from '#pptx/reading/slides/comments.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { tr } from '#types/tr.ts';
import { slideMarks } from './comment-parts.ts';
import { addComment, answerComment } from './write-comments.ts';

/** Gives for an id that a person's window may still know from before the one that the comment has now. */
export type PresentId = (id: string) => string;

export function takeUpOlderComments(scope: EditScope, slide: string): PresentId {
  const { sldId } = slideMarks(scope, slide);
  const idOf: PresentId = id => (/^\d+:\d+$/.test(id) ? idFor(Number(sldId), id) : id);
  const lists = linksOf(scope.parts, slide).filter(
    ({ kind, type, external, target }) =>
      kind === 'comments' && type !== commentsLink && !external && scope.parts.has(target),
  );
  if (lists.length === 0) return idOf;
  const all = new CommentReader(new DeckPackage(scope.parts), 1).comments(slide) ?? [];
  changeDeckParts(scope.parts, staged => {
    for (const { target } of lists) staged.remove(target.slice(1));
  });
  const unknown = { name: tr('Unknown') };
  for (const { id, text, author = unknown, created, left = 0, top = 0, replies, legacy } of all) {
    if (!legacy) continue;
    const when = created && { created };
    addComment(scope, slide, { id: idOf(id), text, author, ...when, pos: { x: left, y: top } });
    for (const { id: own, text, author = unknown, created } of replies)
      answerComment(scope, slide, idOf(id), { id: idOf(own), text, author, ...(created && { created }) });
  }
  return idOf;
}

/** The same however often the edits are applied, and no other in the presentation. */
function idFor(slide: number, key: string): string {
  const [author = 0, number = 0] = key.split(':').map(Number);
  const hex = (value: number, digits: number) => value.toString(16).toUpperCase().padStart(digits, '0');
  const by = hex(author, 8);
  return `{${hex(slide, 8)}-${by.slice(0, 4)}-${by.slice(4)}-8000-${hex(number, 12)}}`;
}
