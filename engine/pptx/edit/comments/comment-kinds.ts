// The operations on comments.
import { record } from '#core/checks/list-checks.ts';
import {
  optional,
  optionalString,
  requireBoolean,
  requireNumber,
  requireString,
} from '#core/checks/value-checks.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import type { CommentAuthor } from './comment-parts.ts';
import {
  addComment,
  answerComment,
  deleteComment,
  editComment,
  moveComment,
  resolveComment,
} from './write-comments.ts';

const author = record({
  name: requireString,
  initials: optionalString,
  userId: optionalString,
  providerId: optionalString,
});

/** What is written once, however often the operation runs. */
interface Written {
  readonly text: string;
  readonly author: CommentAuthor;
  /** A GUID in braces, by which later operations name it. */
  readonly id?: string;
  /** UTC, such as 2008-08-04T21:27:14.875. */
  readonly created?: string;
}

const written = { text: requireString, author, id: optionalString, created: optionalString };

/** In the operation's unit. */
interface Place {
  readonly left: number;
  readonly top: number;
}

const place = record({ left: requireNumber, top: requireNumber });
const inEmu = ({ unit }: OperationHead, { left, top }: Place) => ({
  x: toEmu(left, unit),
  y: toEmu(top, unit),
});

export const commentKinds = {
  'comment.add': kind<
    Written & { readonly place?: Place /** It is about this shape. */; readonly shapeId?: string }
  >({
    fields: { ...written, place: optional(place), shapeId: optionalString },
    run(scope, operation) {
      const pos = operation.place && inEmu(operation, operation.place);
      addComment(scope, scope.slide(operation.slideIndex), { ...operation, ...(pos && { pos }) });
    },
  }),
  'comment.answer': kind<Written & { readonly commentId: string; readonly lang?: string }>({
    fields: { ...written, commentId: requireString, lang: optionalString },
    run: (scope, operation) =>
      answerComment(scope, scope.slide(operation.slideIndex), operation.commentId, operation),
  }),
  'comment.edit': kind<{
    readonly commentId: string;
    /** The answer that is meant. */
    readonly replyId?: string;
    readonly text: string;
  }>({
    fields: { commentId: requireString, replyId: optionalString, text: requireString },
    run: (scope, { slideIndex, commentId, text, replyId }) =>
      editComment(scope, scope.slide(slideIndex), commentId, text, replyId),
  }),
  'comment.resolve': kind<{
    readonly commentId: string;
    readonly resolved: boolean;
    readonly author?: CommentAuthor;
  }>({
    fields: { commentId: requireString, resolved: requireBoolean, author: optional(author) },
    run: (scope, { slideIndex, commentId, resolved, author }) =>
      resolveComment(scope, scope.slide(slideIndex), commentId, resolved, author),
  }),
  'comment.move': kind<{ readonly commentId: string; readonly place: Place }>({
    fields: { commentId: requireString, place },
    run: (scope, operation) =>
      moveComment(
        scope,
        scope.slide(operation.slideIndex),
        operation.commentId,
        inEmu(operation, operation.place),
      ),
  }),
  /** Without a comment, all of the slide's are meant. */
  'comment.delete': kind<{ readonly commentId?: string; readonly replyId?: string }>({
    fields: { commentId: optionalString, replyId: optionalString },
    run: (scope, { slideIndex, commentId, replyId }) =>
      deleteComment(scope, scope.slide(slideIndex), commentId, replyId),
  }),
};
