// The corner of a table under the pointer: pulled, it makes the table longer or wider.
import { type Drag, onceMoved, type Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { type Position, type Range, rangeText } from '#xlsx/model/address.ts';

/** How far from the corner it can be taken hold of, in pixels at 100 %. */
const reach = 6;

export const tableCorner: Tool = ({ session, at, window, hit }) => {
  if (at.menu || at.picks || hit.zone !== 'cells' || session.editor.options.viewOnly) return undefined;
  const near = reach * window.place.scale;
  const table = session.sheet.tables.find(({ range: { bottom, right } }) => {
    const { x, y, width, height } = window.boxOf({ top: bottom, bottom, left: right, right });
    const [across, up] = [window.mirrored ? at.x - x : x + width - at.x, y + height - at.y];
    return across >= -1 && up >= -1 && across + up < near;
  });
  if (!table) return undefined;
  const cursor = window.mirrored ? 'nesw-resize' : 'nwse-resize';
  return { hover: { cursor }, press: () => onceMoved(at, pulling(session, table.range, cursor)) };
};

function pulling(session: SheetSession, range: Range, cursor: 'nwse-resize' | 'nesw-resize'): Drag {
  const show = (target: Range | undefined) => {
    session.target = target;
    session.options.changed();
  };
  return {
    cursor,
    move: (at, window) => {
      show(pulledTo(range, window.cellNear(at.x, at.y)));
      return {};
    },
    end: () => {
      const { target } = session;
      show(undefined);
      if (!target || rangeText(target) === rangeText(range)) return;
      const place = {
        sheet: session.sheet.name,
        at: rangeText({ ...range, bottom: range.top, right: range.left }),
      };
      runRecord(session.editor, { op: 'resize_table', ...place, range: rangeText(target) });
    },
  };
}

/** Headers and one row stay; it changes in the direction in which the pointer is farther away. */
function pulledTo({ top, left, bottom, right }: Range, { row, column }: Position): Range {
  const isDown = Math.abs(row - bottom) >= Math.abs(column - right);
  return isDown
    ? { top, left, right, bottom: Math.max(row, top + 1) }
    : { top, left, bottom, right: Math.max(column, left) };
}
