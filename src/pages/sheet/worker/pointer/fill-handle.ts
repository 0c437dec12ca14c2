// The square at the selection's corner: it fills cells on as far as it is dragged.

import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { Ground } from '#pages/sheet/selection/moves.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { FilledWay } from '#pages/sheet/worker/actions/clipboard/afterwards.ts';
import { takeIntoTable } from '#pages/sheet/worker/actions/typing/table-growth.ts';
import { handleSize } from '#pages/sheet/worker/painting/paint-marks.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import { runForGroup, workOnGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import type { FillWay } from '#xlsx/edit/data/series/fill-series.ts';
import { fillingSeries } from '#xlsx/edit/data/series/series.ts';
import { lastRow, type Position, type Range } from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import { type HeldCorner, heldCorner } from './held-corner.ts';
import { type Drag, onceMoved, type Tool } from './tool.ts';

export const fillHandle: Tool = ({ session, at, window, hit }) => {
  const { ranges } = session.selection;
  if (ranges.length > 1 || at.menu || hit.zone !== 'cells') return undefined;
  const box = window.boxOf(ranges[0]);
  const near = handleSize * window.place.scale;
  const corner = window.mirrored ? box.x : box.x + box.width;
  const isNear = Math.abs(at.x - corner) < near && Math.abs(at.y - box.y - box.height) < near;
  if (!isNear) return undefined;
  return {
    hover: { cursor: 'crosshair' },
    press: () =>
      at.clicks === 2
        ? fillingDown(session)
        : onceMoved(at, filling(session, heldCorner(at, box, window.mirrored))),
  };
};

/** With Ctrl, cells are copied where a series would go on, and the other way round. Back over them, it empties them. */
function filling(session: SheetSession, held: HeldCorner): Drag {
  const source = session.selection.ranges[0];
  let way: FillWay = 'likely';
  let emptied: Range | undefined;
  return {
    cursor: 'crosshair',
    move: (at, window) => {
      way = at.control ? 'unlikely' : 'likely';
      const over = held(at, window);
      const target = filledRange(source, over);
      emptied = target ? undefined : rangeBehind(source, over);
      session.target = target ?? emptied;
      session.options.changed();
      return {};
    },
    end: () => {
      const { target } = session;
      session.target = undefined;
      session.options.changed();
      if (emptied) return clearCells(session, emptied);
      return target && fill(session, source, target, { way });
    },
  };
}

function fill(session: SheetSession, source: Range, target: Range, { way, part, by }: FilledWay): Done {
  const { editor, sheet, selection } = session;
  const down = target.bottom > source.bottom;
  const goesOn = down || target.right > source.right;
  const first = sheet.cells.at(source.top, source.left);
  const isDate = goesOn && typeof first?.value === 'number' && isDateFormat(first.style.numberFormat);
  return longChange(
    session,
    { doing: tr('Filling…'), step: tr('AutoFill') },
    function* () {
      yield* workOnGroup(session, function* (id) {
        const old = editor.sheet(id).cells.fork();
        if (by) yield* fillingSeries(editor, id, target, { kind: by, down, step: 1 });
        else yield* fillingCells(editor, id, source, target, way, part);
        if (goesOn && part !== 'formats') extendTotals(editor, id, old, target);
      });
    },
    () => {
      session.select(selectedRange(target, selection.active), true);
      takeIntoTable(session, sheet.id, target);
      if (session.afterwards) return;
      const again = (other: FilledWay) => fill(session, source, target, other);
      session.afterwards = { kind: isDate ? 'dates' : 'fill', sheet: sheet.id, range: target, again };
    },
  );
}

function clearCells(session: SheetSession, range: Range): void {
  runForGroup(session, tr('Clear'), () =>
    session.change(tr('Clear'), () => clearContents(session.editor, session.sheet, range)),
  );
}

/** A double click fills down as far as the list beside the cells goes. */
function fillingDown(session: SheetSession): Drag {
  const [source] = session.selection.ranges;
  const bottom = listEnd(session.ground, source);
  return {
    cursor: 'crosshair',
    move: () => ({}),
    end: () => (bottom > source.bottom ? fill(session, source, { ...source, bottom }, {}) : undefined),
  };
}

/**
 * The last row of the filled cells below the range, else of the list that it stands in: some of its cells may be empty.
 * Whatever else stands farther below in one of the columns, as a total does, stays.
 */
function listEnd(ground: Ground, { top, left, bottom, right }: Range): number {
  const { cells } = ground.sheet;
  const isFilled = (row: number, column = left) => cells.valueAt(row, column) !== null;
  let end = bottom + 1;
  if (isFilled(end)) while (end < lastRow && isFilled(end + 1)) end++;
  else end = dataRegion(ground.sheet, { row: top, column: left }).bottom;
  for (let column = left; column <= right; column++) {
    if (isFilled(bottom + 1, column)) continue;
    for (let row = bottom + 2; row <= end; row++) if (isFilled(row, column)) end = row - 1;
  }
  return end;
}

/** The source, longer to the side on which the pointer is farthest away. */
function filledRange(source: Range, { row, column }: Position): Range | undefined {
  const down = Math.max(row - source.bottom, source.top - row);
  const across = Math.max(column - source.right, source.left - column);
  if (down <= 0 && across <= 0) return undefined;
  return down >= across
    ? { ...source, top: Math.min(source.top, row), bottom: Math.max(source.bottom, row) }
    : { ...source, left: Math.min(source.left, column), right: Math.max(source.right, column) };
}

/** The cells of the source behind the pointer; nothing while it is on the last one. */
function rangeBehind(source: Range, { row, column }: Position): Range | undefined {
  const [down, across] = [source.bottom - row, source.right - column];
  if (down <= 0 && across <= 0) return undefined;
  return down >= across ? { ...source, top: row + 1 } : { ...source, left: column + 1 };
}
