// The frame around the selection: dragged, it takes the cells along; a double click leads to the data's edge.
import { insertingWithObjects, pastingWithObjects } from '#pages/sheet/objects/objects-on-cells.ts';
import { dataEdge, directions } from '#pages/sheet/selection/moves.ts';
import { selectedCell, selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import { workOnGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { lastColumn, lastRow, movedBy, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Drag, onceMoved, type PointerSite, type Tool } from './tool.ts';

/**
 * Takes hold of the border of the selection when that is a single range. A double click selects
 * the cell that dataEdge finds from the active one, toward the side pressed. Any other press
 * starts a drag that only marks the destination in session.target. On release, place runs the work
 * at once or, if content would be lost, leaves it in session.question to be confirmed.
 */
export const selectionFrame: Tool = site => {
  const { session, at, window, hit } = site;
  const { ranges, active } = session.selection;
  if (ranges.length > 1 || at.menu || hit.zone !== 'cells') return undefined;
  const box = window.boxOf(ranges[0]);
  const near = 2.5 * window.place.scale;
  const [left, top] = [at.x - box.x, at.y - box.y];
  // The distances below are to endless lines, so a point far to the right could still be near the
  // top edge. This keeps it close to the box.
  const isOver = left > -near && top > -near && left < box.width + near && top < box.height + near;
  const sides = [
    { away: Math.abs(top), out: directions.ArrowUp },
    { away: Math.abs(box.height - top), out: directions.ArrowDown },
    { away: Math.abs(left), out: window.mirrored ? directions.ArrowRight : directions.ArrowLeft },
    { away: Math.abs(box.width - left), out: window.mirrored ? directions.ArrowLeft : directions.ArrowRight },
  ];
  // Of sides equally near, the earlier in the list stays, so a corner counts as top or bottom.
  const side = sides.reduce((nearest, each) => (each.away < nearest.away ? each : nearest));
  if (!isOver || side.away >= near) return undefined;
  return {
    hover: { cursor: 'move' },
    press: () => {
      if (at.clicks !== 2) return onceMoved(at, moving(site));
      const { ground } = session;
      session.select(selectedCell(dataEdge(ground, active, side.out), ground.merges));
      return { cursor: 'move' };
    },
  };
};

interface Way {
  readonly copies: boolean;
  /** Between the cells that are there, which make room. */
  readonly inserts: boolean;
}

/** With Ctrl the cells are copied; with Shift they go between others. */
function moving({ session, window, at: start }: PointerSite): Drag {
  // Kept from the press on, as the distance moved and the check for a real move both refer to it.
  const source = session.selection.ranges[0];
  const { row, column } = window.cellNear(start.x, start.y);
  // The frame also covers the edges of the cells around it.
  const taken = {
    row: Math.min(Math.max(row, source.top), source.bottom),
    column: Math.min(Math.max(column, source.left), source.right),
  };
  let way: Way = { copies: false, inserts: false };
  return {
    cursor: 'move',
    move: (at, now) => {
      const over = now.cellNear(at.x, at.y);
      // Read anew with each move, so the keys held at the last move before the release decide.
      way = { copies: at.control, inserts: at.shift };
      // With rows 3 to 5 taken at 5, a pointer over row 8 moves the range by 3, to rows 6 to 8.
      session.target = movedRange(source, over.row - taken.row, over.column - taken.column);
      session.options.changed();
      return { cursor: at.control ? 'copy' : 'move' };
    },
    end: () => {
      const { target } = session;
      session.target = undefined;
      session.options.changed();
      // Dropped where it came from, the range stays as it is, and no question is asked, even with
      // Ctrl.
      const isMoved = target && (target.top !== source.top || target.left !== source.left);
      return isMoved && place(session, source, target, way);
    },
  };
}

function place(session: SheetSession, source: Range, target: Range, way: Way): unknown {
  const go = () => placeNow(session, source, target, way);
  // Inserted cells push others aside and replace none, so they need no question.
  if (way.inserts || !replacesContent(session, source, target, way)) return go();
  // The work waits here as a function, and the release itself settles without having changed a
  // cell.
  session.question = { kind: 'replace', go };
  session.options.changed();
  return undefined;
}

/** Whether cells would lose what they hold; those that move away themselves don't count. */
function replacesContent(
  { editor, group: { front, others } }: SheetSession,
  source: Range,
  target: Range,
  { copies }: Way,
): boolean {
  let replaces = false;
  // All sheets of the group are searched, because the work is done on each of them.
  for (const id of [front, ...others]) {
    editor.sheet(id).cells.forEachValue(target, (row, column, value) => {
      // Moving rows 1 to 3 down by one, only content in row 4 counts, as 2 and 3 leave their
      // places. A copy leaves them there, so they count too.
      replaces ||= value !== null && (copies || !rangeHolds(source, row, column));
    });
  }
  return replaces;
}

function placeNow(session: SheetSession, source: Range, target: Range, { copies, inserts }: Way): Done {
  const { book } = session;
  const corner = { top: target.top, left: target.left, bottom: target.top, right: target.left };
  const at = { row: target.top, column: target.left };
  // Only a move straight sideways makes room to the right; up, down or aslant, the cells there go
  // down.
  const room = target.left !== source.left && target.top === source.top ? 'right' : 'down';
  return longChange(
    session,
    { doing: tr('Pasting…'), step: copies ? tr('Copy Cells') : tr('Move Cells') },
    () =>
      workOnGroup(session, id => {
        const copied = { book, sheet: id, range: source, cut: !copies };
        return inserts
          ? insertingWithObjects(session, id, at, copied, room)
          : pastingWithObjects(session, id, corner, copied);
      }),
    written => session.select(selectedRange(written), true),
  );
}

/** The range elsewhere, as far as the sheet goes. */
function movedRange(range: Range, rows: number, columns: number): Range {
  const { top, left, bottom, right } = range;
  // Limits the way, not the corners, so the range keeps its size: rows 3 to 5 moved by -7 go up by
  // only 2, to rows 1 to 3.
  const down = Math.min(Math.max(rows, 1 - top), lastRow - bottom);
  const across = Math.min(Math.max(columns, 1 - left), lastColumn - right);
  return movedBy(range, down, across);
}
