// The format painter: the look of the selected cells goes to those that are selected next.
import { runForGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';

const doubleClickMs = 500;

/** Takes the brush, or puts it back. Taken twice in a moment, it stays until somebody puts it back. */
export function takeFormats(session: SheetSession): void {
  const { book, sheet, selection, options, painter } = session;
  const now = performance.now();
  if (painter && !painter.stays && now - painter.taken < doubleClickMs) {
    session.painter = { ...painter, stays: true };
  } else if (painter) session.painter = undefined;
  else {
    const cells = copiedCells(book, sheet, selection.ranges.slice(0, 1));
    session.painter = { cells, taken: now, stays: false };
  }
  options.changed();
}

/** Call it when a selection was made with the pointer. */
export function paintFormats(session: SheetSession): void {
  const { painter, editor } = session;
  if (!painter) return;
  if (!painter.stays) session.painter = undefined;
  const options = { part: 'formats', operation: 'none', skipBlanks: false, transpose: false } as const;
  runForGroup(session, tr('Format Painter'), () =>
    session.change(tr('Format Painter'), () => {
      const { sheet, selection } = session;
      for (const range of selection.ranges) pasteSpecial(editor, sheet, range, painter.cells, options);
    }),
  );
}
