// The panes of workbooks: one record each.
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import type { SheetView } from './sheet-view.ts';

export const sheetPanes = (_view: SheetView): readonly SidePane[] => [];
