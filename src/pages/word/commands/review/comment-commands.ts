// Comments: beside what all editors have, deleting those of the people who are shown.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { shownComments } from '#pages/word/comments/comment-places.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

export const wordCommentCommands = commandTable(
  (view: WordWriting) => {
    const { model } = view.session.document;
    // Answers show with the comment that began their discussion, and go with it.
    const shown = shownComments(model, view.options.markup).filter(
      ({ embedded, parentId }) => !embedded && parentId === undefined,
    );
    return { view, shown, enabled: !view.commentEditor.readOnly && shown.length > 0 };
  },
  [
    {
      id: 'comment.deleteShown',
      label: tr('Delete All Comments Shown'),
      run: ({ view, shown }) => view.commentEditor.remove(shown.map(({ id }) => id)),
    },
  ],
);
