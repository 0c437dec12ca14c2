// Comments that two versions of a document both have.
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';

/** Comments that somebody else wrote with the same words at the same time are the same. */
export function sharedComments(
  original: WordDocumentModel,
  revised: WordDocumentModel,
): ReadonlyMap<string, string> {
  const keyOf = ({ author, date, paragraphs }: WordComment) =>
    [author, date, ...paragraphs.map(({ runs }) => runs.map(run => run.text).join(''))].join('\n');
  const own = new Map(original.comments.map(each => [keyOf(each), each.id]));
  return new Map(
    revised.comments.flatMap(each => {
      const id = own.get(keyOf(each));
      return id === undefined ? [] : [[each.id, id]];
    }),
  );
}

/** Takes the marks of these comments out of a copied block. */
export function dropComments(node: LosslessNode, ids: ReadonlyMap<string, string>): void {
  if (ids.size === 0) return;
  for (const each of elements(node)) {
    const mark = commentMark(each);
    if (mark && ids.has(mark.id)) remove(node, each);
    else if (!mark) dropComments(each, ids);
  }
}
