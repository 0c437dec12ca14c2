// The panes of workbooks: one record each.

import { commentsPane } from '#pages/shared/comments/comments-pane.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { objectPanes } from '#pages/shared/objects/panes/object-panes.tsx';
import type { SheetView } from './sheet-view.ts';

export const sheetPanes = (view: SheetView): readonly SidePane[] => [
  ...objectPanes(view, () => view.charts),
  commentsPane(view, () => view.comments),
];
