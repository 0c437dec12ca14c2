// Comments: what all editors have, and deleting those of the people who are shown.

import { command } from '#pages/shared/commands/command.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { shownComments } from '#pages/word/comments/comment-places.ts';
import { tr } from '#types/tr.ts';

export const wordCommentCommands: CommandArea = view => {
  const { markup } = view.options;
  const shown = () => shownComments(view.session.document.model, markup).filter(({ embedded }) => !embedded);
  return [
    ...commentCommands(view.comments),
    command(
      'comment.deleteShown',
      tr('Delete All Comments Shown'),
      () => view.commentEditor.remove(shown().map(({ id }) => id)),
      { enabled: !view.readOnly && shown().length > 0 },
    ),
  ];
};
