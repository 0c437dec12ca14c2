// The ribbon's tab for proofing, comments and tracked changes.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { commentGroup } from '#pages/shared/comments/comment-commands.ts';
import { tr } from '#types/tr.ts';
import { markupViews, showMarkupCommands } from './markup-commands.ts';

/**
 * Describes the tab as plain data: four groups, one of them built by `commentGroup`, whose
 * controls name their commands by id. Nothing is run here, so an id must match that of a command
 * defined elsewhere. The list behind the All Changes menu gets its prefix in one place:
 * `acceptAll` becomes `review.acceptAll`.
 */
const allChanges = ['acceptAll', 'rejectAll', 'acceptShown', 'rejectShown'].map(id => `review.${id}`);

/**
 * The order of the arrays is the order in which groups and controls are listed, with `rows`
 * standing as an entry of its own among the controls, so moving a control past it changes the
 * grouping.
 */
export const reviewTab: RibbonTab = {
  id: 'review',
  label: tr('Review'),
  groups: [
    {
      label: tr('Proofing'),
      rank: 1,
      controls: [
        { kind: 'toggle', command: 'pane.spelling', large: true },
        toggle('typing.correct', true),
        rows,
        button('view.wordCount', true),
        button('review.language', true),
        toggle('pane.synonyms', true),
      ],
    },
    commentGroup(['comment.deleteShown']),
    {
      label: tr('Tracking'),
      rank: 4,
      controls: [
        { kind: 'toggle', command: 'review.track', large: true },
        { kind: 'choice', command: 'review.view', choices: markupViews, width: 120 },
        toggle('pane.changes'),
        rows,
        menu(tr('Show Markup'), 'Eye', showMarkupCommands),
        button('review.userName', true),
      ],
    },
    {
      label: tr('Changes'),
      rank: 4,
      controls: [
        large('review.accept'),
        large('review.reject'),
        menu(tr('All Changes'), 'DocumentMultiple', allChanges, true),
        button('review.previous', true),
        rows,
        button('review.next', true),
      ],
    },
  ],
};
