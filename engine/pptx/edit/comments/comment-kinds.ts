// The operations on comments.
import { record } from '#core/checks/list-checks.ts';
import {
  optional,
  optionalString,
  requireBoolean,
  requireNumber,
  requireString,
} from '#core/checks/value-checks.ts';
import type { CommentAuthor } from '#pptx/building/comment-authors.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { toEmu } from '#pptx/edit/batch/operation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { tr } from '#types/tr.ts';
import { takeUpOlderComments } from './older-comments.ts';
import {
  addComment,
  answerComment,
  deleteComment,
  editComment,
  moveComment,
  resolveComment,
} from './write-comments.ts';

/**
 * Demanded when a comment or an answer is written, optional when one is resolved. Only the name
 * has to be given.
 */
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

/**
 * The checks that belong to `Written`, spread into the fields of both 'comment.add' and
 * 'comment.answer'. A field added to one has to be added to the other.
 */
const written = { text: requireString, author, id: optionalString, created: optionalString };

/** In the operation's unit. */
interface Place {
  readonly left: number;
  readonly top: number;
}

const place = record({ left: requireNumber, top: requireNumber });
/**
 * The operation's head is passed along because it holds the unit; `left` and `top` become the `x`
 * and `y` that the writing functions take.
 */
const inEmu = ({ unit }: OperationHead, { left, top }: Place) => ({
  x: toEmu(left, unit),
  y: toEmu(top, unit),
});

/** The slide of a comment, on which all are of the present kind now. */
function commented(scope: EditScope, { slideIndex }: OperationHead) {
  const slide = scope.slide(slideIndex);
  // `idOf` turns an id that an operation names into the one that the comment has on the slide now.
  // Ids have to go through it before they reach the writing functions, since taking up older
  // comments can change what they are called.
  return { slide, idOf: takeUpOlderComments(scope, slide) };
}

/**
 * The runs share one order: `commented` first brings the slide's comments to the present kind,
 * then the ids are translated, then one function of `write-comments.ts` does the change. Calling
 * that function earlier would let it work on a slide whose comments are still of the older kind.
 */
export const commentKinds = {
  'comment.add': kind<
    Written & { readonly place?: Place /** It is about this shape. */; readonly shapeId?: string }
  >({
    fields: { ...written, place: optional(place), shapeId: optionalString },
    step: () => tr('New Comment'),
    run(scope, operation) {
      // Stays undefined without a place, and then the key `pos` is left out altogether below.
      const pos = operation.place && inEmu(operation, operation.place);
      // A new comment names no other, so `idOf` isn't needed, but the call still is: the older
      // comments must be taken up before one of the present kind joins them.
      const { slide } = commented(scope, operation);
      // The operation still carries `place` in its own unit; `pos` is the same point in EMU.
      addComment(scope, slide, { ...operation, ...(pos && { pos }) });
    },
    help: 'Writes a comment about the slide, or about a shape.',
    example: { text: 'Is this still true?', author: { name: 'Agent' }, shapeId: '2' },
  }),
  'comment.answer': kind<Written & { readonly commentId: string; readonly lang?: string }>({
    fields: { ...written, commentId: requireString, lang: optionalString },
    step: () => tr('Reply'),
    run(scope, operation) {
      const { slide, idOf } = commented(scope, operation);
      // The operation is passed whole, as it holds the text, the author and, where given, the id,
      // the time and the language.
      answerComment(scope, slide, idOf(operation.commentId), operation);
    },
    help: 'Answers a comment of the slide.',
    example: { commentId: '{5B1E…}', text: 'Done.', author: { name: 'Agent' } },
  }),
  'comment.edit': kind<{
    /**
     * Needed for an answer as well: `replyId` is given beside it, not in its place.
     */
    readonly commentId: string;
    /** The answer that is meant. */
    readonly replyId?: string;
    readonly text: string;
  }>({
    fields: { commentId: requireString, replyId: optionalString, text: requireString },
    step: () => tr('Edit Comment'),
    run(scope, operation) {
      const { slide, idOf } = commented(scope, operation);
      const { commentId, text, replyId } = operation;
      // Without a `replyId` nothing is translated and the last argument stays undefined, which
      // means the comment's own text.
      editComment(scope, slide, idOf(commentId), text, replyId && idOf(replyId));
    },
    help: 'Gives a comment another text, or its answer “replyId”.',
  }),
  'comment.resolve': kind<{
    readonly commentId: string;
    /**
     * One operation serves both directions: true resolves the comment and false opens it again,
     * and the label of the step follows.
     */
    readonly resolved: boolean;
    readonly author?: CommentAuthor;
  }>({
    fields: { commentId: requireString, resolved: requireBoolean, author: optional(author) },
    step: ({ resolved }) => (resolved ? tr('Resolve') : tr('Reopen')),
    run(scope, operation) {
      const { slide, idOf } = commented(scope, operation);
      resolveComment(scope, slide, idOf(operation.commentId), operation.resolved, operation.author);
    },
    help: 'Marks a comment as resolved, or opens it again.',
  }),
  'comment.move': kind<{ readonly commentId: string; readonly place: Place }>({
    fields: { commentId: requireString, place },
    step: () => tr('Move Comment'),
    run(scope, operation) {
      const { slide, idOf } = commented(scope, operation);
      // The place is required here, unlike in 'comment.add', so it can be converted without a
      // check.
      moveComment(scope, slide, idOf(operation.commentId), inEmu(operation, operation.place));
    },
    // Somebody drags it.
    help: false,
  }),
  /** Without a comment, all of the slide's are meant. */
  'comment.delete': kind<{ readonly commentId?: string; readonly replyId?: string }>({
    fields: { commentId: optionalString, replyId: optionalString },
    step: () => tr('Delete Comment'),
    run(scope, operation) {
      const { slide, idOf } = commented(scope, operation);
      const { commentId, replyId } = operation;
      // Which ids are given decides how much goes: a `commentId` alone means that comment, with a
      // `replyId` just the answer, and neither of them all comments of the slide. A missing id is
      // therefore passed on as undefined and mustn't reach `idOf`.
      deleteComment(scope, slide, commentId && idOf(commentId), replyId && idOf(replyId));
    },
    help: 'Deletes a comment, or one of its answers; without ids, all comments of the slide.',
  }),
};
