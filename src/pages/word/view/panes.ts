// The panes of Word documents: one record each.
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import type { WordView } from './word-view.ts';

export const wordPanes = (_view: WordView): readonly SidePane[] => [];
