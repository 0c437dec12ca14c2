// The editor with its clipboard and the open equation: for rooms that work with them.
import type { SheetEquations } from './equations/sheet-equations.ts';
import type { SheetEditor } from './sheet-editor.ts';
import type { SheetClipboard } from './view/clipboard/sheet-clipboard.ts';

export interface SheetRooms extends SheetEditor {
  readonly clipboard: SheetClipboard;
  readonly equations: SheetEquations;
}
