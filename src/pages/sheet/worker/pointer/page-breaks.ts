// The lines around and between pages, which can be pulled to other places.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { moveBreak, rangeOfArea, resizePrintArea } from '#xlsx/edit/page-setup/page-breaks.ts';
import type { Range } from '#xlsx/model/address.ts';
import { paperGeometry } from '#xlsx/print/paper-geometry.ts';
import type { Drag, PointerAt, Tool } from './tool.ts';

/**
 * In the page break preview, finds the edge or break of a planned page near the pointer and lets
 * it be pulled. A line is named by the row or column before it, so the top edge of an area that
 * begins in row 1 is 0. Each move works out the new number and marks cells through session.target.
 * The end clears that mark, then moves the break or resizes the print area, depending on the side
 * found at the press.
 */
interface PulledLine {
  readonly axis: 'row' | 'column';
  readonly area: Range;
  /** The line before it. */
  readonly after: number;
  /** The side of the area that it is, or a break within. */
  readonly side: 'top' | 'left' | 'bottom' | 'right' | 'break';
}

export const pageBreaks: Tool = ({ session, at, window, hit }) => {
  if (session.sheet.view.mode !== 'pageBreakPreview' || hit.zone !== 'cells' || at.menu) return undefined;
  const line = lineNear(session, window, at);
  if (!line) return undefined;
  const cursor = line.axis === 'row' ? 'ns-resize' : 'ew-resize';
  return { hover: { cursor }, press: () => pulling(session, line, cursor) };
};

/**
 * The first match wins: areas in the order of the plan, rows before columns, so that at a corner
 * the horizontal line is taken.
 */
function lineNear(session: SheetSession, window: GridWindow, { x, y }: PointerAt): PulledLine | undefined {
  const near = 4 * window.place.scale;
  for (const planned of session.pages().plan.areas) {
    const area = rangeOfArea(planned);
    const box = window.boxOf(area);
    const isBeside = x > box.x - near && x < box.x + box.width + near;
    const isLevel = y > box.y - near && y < box.y + box.height + near;
    // The line after a row lies where the next one starts, hence after + 1. Columns are compared
    // in mirrored x, which also fits sheets from right to left.
    const isNear = (axis: 'row' | 'column', after: number) => {
      const place =
        axis === 'row'
          ? window.headings.height + window.rows.placeOf(after + 1) - y
          : window.headings.width + window.columns.placeOf(after + 1) - window.mirror(x);
      return Math.abs(place) < near;
    };
    if (isBeside) {
      if (isNear('row', area.top - 1)) return { axis: 'row', area, after: area.top - 1, side: 'top' };
      // Each entry ends with the last row of a page. Where that is also the last of the area, the
      // line is its bottom edge and not a break.
      const found = planned.rows.find(([, last]) => isNear('row', last));
      if (found)
        return { axis: 'row', area, after: found[1], side: found[1] === area.bottom ? 'bottom' : 'break' };
    }
    if (isLevel) {
      if (isNear('column', area.left - 1))
        return { axis: 'column', area, after: area.left - 1, side: 'left' };
      const found = planned.columns.find(([, last]) => isNear('column', last));
      if (found)
        return { axis: 'column', area, after: found[1], side: found[1] === area.right ? 'right' : 'break' };
    }
  }
  return undefined;
}

function pulling(
  session: SheetSession,
  { axis, area, after, side }: PulledLine,
  cursor: Drag['cursor'],
): Drag {
  let to = after;
  return {
    cursor,
    move: (at, window) => {
      const near = window.cellNear(at.x, at.y);
      const line = near[axis];
      const lines = axis === 'row' ? window.rows : window.columns;
      // If row 5 starts at 80 and is 20 high, a pointer at 85 gives 4, the line above it, and one
      // at 95 gives 5.
      const place =
        axis === 'row' ? at.y - window.headings.height : window.mirror(at.x) - window.headings.width;
      // The nearer edge of the line under the pointer.
      to = place - lines.placeOf(line) < lines.lines.size(line) / 2 ? line - 1 : line;
      // For an area of rows 3 to 10, a line after 6 marks row 7 alone, and one after 12 marks rows
      // 10 to 13.
      session.target =
        axis === 'row'
          ? { ...area, top: Math.min(to + 1, area.bottom), bottom: Math.max(to + 1, area.top) }
          : { ...area, left: Math.min(to + 1, area.right), right: Math.max(to + 1, area.left) };
      session.options.changed();
      return {};
    },
    end: () => {
      session.target = undefined;
      session.options.changed();
      const { editor, sheet } = session;
      if (side === 'break') {
        const { book, options } = session;
        const paper = paperGeometry(book, sheet, session.geometry(sheet), options.measure);
        moveBreak(editor, sheet, { axis, area, from: after, to }, paper);
        return;
      }
      // The first row or column of an area follows its line, the last one precedes it: a top edge
      // put after row 4 makes the area begin at 5.
      const isFirst = side === 'top' || side === 'left';
      resizePrintArea(editor, sheet, area, { ...area, [side]: isFirst ? to + 1 : to });
    },
  };
}
