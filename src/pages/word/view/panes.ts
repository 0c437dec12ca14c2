// The panes of Word documents: one record each.

import { commentsPane } from '#pages/shared/comments/comments-pane.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { objectPanes } from '#pages/shared/objects/panes/object-panes.tsx';
import type { WordView } from './word-view.ts';

export const wordPanes = (view: WordView): readonly SidePane[] => [
  ...objectPanes(view, () => view.objects.editor),
  commentsPane(view, () => view.comments),
];
