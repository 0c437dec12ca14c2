// Joins the comments of two versions of a slide: nothing that somebody wrote in either is lost unless that is asked for.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { shapePairs } from '#pptx/compare/same-shapes.ts';
import { shapesOf } from '#pptx/compare/same-things.ts';
import type { SlideComment, SlideCommentReply } from '#pptx/deck-model/comments.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { takeUpOlderComments } from '#pptx/edit/comments/older-comments.ts';
import {
  addComment,
  answerComment,
  deleteComment,
  editComment,
  resolveComment,
} from '#pptx/edit/comments/write-comments.ts';
import { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { CommentReader } from '#pptx/reading/slides/comments.ts';
import { tr } from '#types/tr.ts';

/** The same slide in the other version. */
export interface RevisedSlide {
  readonly builder: PptxBuilder;
  readonly slide: string;
}

/** Places are in EMU. */
const commentsOn = ({ parts }: Pick<PptxBuilder, 'parts'>, slide: string): readonly SlideComment[] =>
  new CommentReader(new DeckPackage(parts), 1).comments(slide) ?? [];

/** By their ids; programs that write all comments anew leave who said what, and when. */
function counterpart<Entry extends SlideCommentReply>(
  entry: SlideCommentReply,
  others: readonly Entry[],
): Entry | undefined {
  const isAlike = ({ author, created }: SlideCommentReply) =>
    created !== undefined && created === entry.created && author?.name === entry.author?.name;
  return others.find(({ id }) => id === entry.id) ?? others.find(isAlike);
}

const writtenAs = ({ text, author, created }: SlideCommentReply) => ({
  text,
  author: author ?? { name: tr('Unknown') },
  ...(created && { created }),
});

/** What the other version has more comes along, and what it says otherwise is taken from there. */
export function joinComments(scope: EditScope, slide: string, { builder, slide: other }: RevisedSlide): void {
  const idOf = takeUpOlderComments(scope, slide);
  const own = commentsOn(scope.builder, slide);
  const shapes = shapePairs(shapesOf(scope.text(slide)), shapesOf(builder.getPartXml(other)!));
  const shapeHere = (id: number | undefined) =>
    [...shapes].find(([, theirs]) => theirs.id === String(id))?.[0].id;
  for (const comment of commentsOn(builder, other)) {
    const { text, resolved, left, top, replies } = comment;
    const known = counterpart({ ...comment, id: idOf(comment.id) }, own);
    const id = known?.id ?? idOf(comment.id);
    if (!known) {
      // One whose shape is gone is about the slide.
      const shapeId = shapeHere(comment.shapeId);
      const pos = left !== undefined && top !== undefined && { pos: { x: left, y: top } };
      addComment(scope, slide, { id, ...writtenAs(comment), ...pos, ...(shapeId && { shapeId }) });
    } else if (known.text !== text) editComment(scope, slide, id, text);
    for (const reply of replies) {
      const answered = counterpart({ ...reply, id: idOf(reply.id) }, known?.replies ?? []);
      if (!answered) answerComment(scope, slide, id, { id: idOf(reply.id), ...writtenAs(reply) });
      else if (answered.text !== reply.text) editComment(scope, slide, id, reply.text, answered.id);
    }
    if ((known?.resolved ?? false) !== resolved) resolveComment(scope, slide, id, resolved);
  }
}

/** Deletes what the other version doesn't have any more. */
export function dropLostComments(
  scope: EditScope,
  slide: string,
  { builder, slide: other }: RevisedSlide,
): void {
  const idOf = takeUpOlderComments(scope, slide);
  const theirs = commentsOn(builder, other).map(comment => ({
    ...comment,
    id: idOf(comment.id),
    replies: comment.replies.map(reply => ({ ...reply, id: idOf(reply.id) })),
  }));
  for (const comment of commentsOn(scope.builder, slide)) {
    const known = counterpart(comment, theirs);
    if (!known) deleteComment(scope, slide, comment.id);
    else
      for (const reply of comment.replies)
        if (!counterpart(reply, known.replies)) deleteComment(scope, slide, comment.id, reply.id);
  }
}
