// The editor with its clipboard, the search and the open equation: for rooms that work with them.
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { SheetEquations } from './equations/sheet-equations.ts';
import type { SheetEditor } from './sheet-editor.ts';
import type { SheetClipboard } from './view/clipboard/sheet-clipboard.ts';
import type { SheetFind } from './view/sheet-find.ts';

export interface SheetRooms extends SheetEditor {
  readonly charts: ChartEditor;
  readonly clipboard: SheetClipboard;
  readonly equations: SheetEquations;
  readonly find: SheetFind;
}
