// The edits of comments.
import { listOf } from '#core/checks/list-checks.ts';
import { type Check, must, optional, requireBoolean } from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { changeComment } from './change-comment.ts';
import { atBothEnds } from './moved-comments.ts';
import { addComment, answerComment, deleteComments, resolveComment } from './write-comments.ts';

/**
 * Trimming only decides whether anything is there: a text of mere blanks or line breaks fails,
 * while one that passes keeps its outer blanks.
 */
const someText = must(
  value => typeof value === 'string' && value.trim() !== '',
  'must be a text that isn’t empty',
);

/** Lists of comments tell their ids without quotation marks. */
const commentId: Check<string> = must(
  value => typeof value === 'string' || Number.isInteger(value),
  'must be the id of a comment',
);

/**
 * Each key is the name of an edit: `fields` checks its values, `step` names it for people, and
 * `command` builds what runs on the document. Only `add_comment` lacks `anywhere`, since it needs
 * a place to be about; the others find their comment by id.
 */
export const commentKinds = {
  add_comment: kind<{ readonly text: string }>({
    fields: { text: someText },
    // Called per edit, not when the module loads, so `tr` is asked anew each time.
    step: () => tr('New Comment'),
    command: ({ text }) => addComment(text),
    help: 'Writes a comment about the paragraphs or the piece of text.',
  }),
  answer_comment: kind<{ /** The id of a comment. */ readonly comment: string; readonly text: string }>({
    fields: { comment: commentId, text: someText },
    step: () => tr('Reply'),
    // The check lets whole numbers through though the type says string, so 3 becomes `'3'` here;
    // ids read from attributes are strings and would not equal a number.
    command: ({ comment, text }) => atBothEnds(String(comment), id => answerComment(id, text)),
    help: 'Answers the comment with that id.',
    anywhere: always,
  }),
  change_comment: kind<{ readonly comment: string; readonly text: string }>({
    fields: { comment: commentId, text: someText },
    step: () => tr('Edit Comment'),
    command: ({ comment, text }) => atBothEnds(String(comment), id => changeComment(id, text)),
    help: 'Gives a comment or an answer another text.',
    anywhere: always,
  }),
  resolve_comment: kind<{ readonly comment: string; readonly done: boolean }>({
    fields: { comment: commentId, done: requireBoolean },
    // Follows the wanted state, not the present one: `done: false` is called reopening even if the
    // discussion is open.
    step: ({ done }) => (done ? tr('Resolve') : tr('Reopen')),
    command: ({ comment, done }) => atBothEnds(String(comment), id => resolveComment(id, done)),
    help: 'Marks a discussion as done, or opens it again.',
    anywhere: always,
  }),
  delete_comments: kind<{ readonly comments?: readonly string[] }>({
    fields: { comments: optional(listOf(commentId)) },
    step: ({ comments }) => (comments?.length === 1 ? tr('Delete Comment') : tr('Delete Comments')),
    // Without `comments` the optional call hands on `undefined`, which stands for all; an empty
    // list stays an empty list.
    command: ({ comments }) => deleteComments(comments?.map(String)),
    help: 'Deletes comments with the answers to them, by their ids; without ids, all.',
    anywhere: always,
  }),
};
