// The bars between panes that scroll by themselves: they are dragged, and a double click takes them away.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import {
  headingOf,
  snappedSplitTwips,
  splitOrNone,
  twipSize,
} from '#pages/sheet/worker/window/split-bars.ts';
import { type Drag, onceMoved, type PointerAnswer, type Tool } from './tool.ts';

/**
 * Finds the bar near the pointer by comparing it with the frozen sizes of columns and rows. A drag
 * writes the bar's new place to the sheet's view with each move, so nothing is left to do at the
 * end. A double click places it at 0 instead.
 */
const near = 3;

export const splitBars: Tool = ({ session, at, window, hit }) => {
  if (!session.sheet.view.split || at.menu || hit.zone === 'groups') return undefined;
  const { headings, columns, rows, place } = window;
  // An axis without a bar has size 0, and must not match at the edge of the headings.
  const isNear = (bar: number, position: number) => bar > 0 && Math.abs(position - bar) <= near * place.scale;
  // Columns come first: where both bars cross, only the vertical one is taken.
  const isColumn = isNear(columns.frozenSize, window.mirror(at.x) - headings.width);
  if (!isColumn && !isNear(rows.frozenSize, at.y - headings.height)) return undefined;
  const cursor = isColumn ? 'col-resize' : 'row-resize';
  return {
    hover: { cursor },
    press: (): Drag | PointerAnswer => {
      if (at.clicks !== 2) return onceMoved(at, moving(session, isColumn));
      placeBar(session, isColumn, 0);
      return { cursor };
    },
  };
};

function moving(session: SheetSession, isColumn: boolean): Drag {
  return {
    cursor: isColumn ? 'col-resize' : 'row-resize',
    move: (at, window) => {
      const heading = headingOf(window.headings, isColumn);
      const place = (isColumn ? window.mirror(at.x) : at.y) - heading;
      const unit = twipSize(window.place, session.sheet.view);
      const axis = isColumn ? window.columns : window.rows;
      placeBar(session, isColumn, snappedSplitTwips(axis, place, heading, unit));
      return {};
    },
  };
}

function placeBar({ editor, sheet, options }: SheetSession, isColumn: boolean, twips: number): void {
  // The other axis keeps its value: with x 2000 and y 900, taking away the horizontal bar passes
  // on x 2000 and y 0.
  const { x, y } = sheet.view.split ?? { x: 0, y: 0 };
  editor.changeView(sheet, { split: splitOrNone(isColumn ? { x: twips, y } : { x, y: twips }) });
  options.changed();
}
