// Cells under the pointer: selected, opened, named for a formula, or asked for what belongs to them.

import { pivotTip } from '#pages/sheet/pivots/pivot-values-tool.ts';
import {
  rangeOf,
  selectedCell,
  selectedRange,
  withMerges,
  withRange,
} from '#pages/sheet/selection/selection.ts';
import { hasFilterButton } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow, Hit } from '#pages/sheet/worker/window/grid-window.ts';
import { hasLink, linkAddress } from '#xlsx/calculation/cell-links.ts';
import { hasBox } from '#xlsx/drawings/note-boxes.ts';
import { isWithin, lastColumn, lastRow, type Position, type Range } from '#xlsx/model/address.ts';
import { linkAt } from '#xlsx/read/links.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import type { Drag, PointerAnswer, PointerAt, PointerSite, Tool } from './tool.ts';

/** Where cells and headings lie; the paper around them is no part of the sheet. */
type CellHit = Exclude<Hit, { readonly zone: 'paper' | 'groups' }>;

const isOnSheet = (hit: Hit): hit is CellHit => hit.zone !== 'paper' && hit.zone !== 'groups';

/** While a formula is typed, cells are named for it: with Shift, all from the last one on. */
export const pickedCells: Tool = ({ session, at, hit }) => {
  if (!at.picks || !isOnSheet(hit)) return undefined;
  const { target } = session;
  const first = at.shift && target ? { ...target, bottom: target.top, right: target.left } : rangeOfHit(hit);
  const picking: Drag = {
    cursor: 'cell',
    move: (now, window) => {
      const over = reachOf(hit, now, window) ?? first;
      const picked = {
        top: Math.min(first.top, over.top),
        left: Math.min(first.left, over.left),
        bottom: Math.max(first.bottom, over.bottom),
        right: Math.max(first.right, over.right),
      };
      session.target = withMerges(picked, session.look().cells.merges);
      session.options.changed();
      return { picked: session.target };
    },
  };
  return { hover: { cursor: 'cell' }, press: () => picking };
};

/** Buttons within cells. */
export const cellButtons: Tool = ({ session, at, window, hit }) => {
  if (hit.zone !== 'cells' || at.menu) return undefined;
  const { row, column } = hit;
  const box = window.boxOf({ top: row, bottom: row, left: column, right: column });
  const right = window.mirrored ? at.x - box.x : box.x + box.width - at.x;
  const bottom = box.y + box.height - at.y;
  const size = 17 * window.look.scale;
  if (right >= size || bottom >= size || !hasFilterButton(session, row, column)) return undefined;
  return {
    hover: { cursor: 'default' },
    press: () => ({ cursor: 'default', filters: { row, column } }),
  };
};

/** A double click opens a cell. */
export const openedCells: Tool = ({ at, hit }) =>
  hit.zone === 'cells' && at.clicks === 2 && !at.menu
    ? { hover: { cursor: 'cell' }, press: () => ({ cursor: 'cell', opens: true }) }
    : undefined;

/** Ctrl and a click follow a link. */
export const followedLinks: Tool = ({ session, at, hit }) => {
  if (hit.zone !== 'cells' || !at.control || at.shift || at.menu) return undefined;
  const next = selectedCell({ row: hit.row, column: hit.column }, session.look().cells.merges);
  if (!hasLink(session.book, session.sheet, next.active.row, next.active.column)) return undefined;
  return {
    hover: { cursor: 'pointer', ...told(session, hit) },
    press: () => {
      session.select(next, true);
      return { cursor: 'default', follows: true };
    },
  };
};

export const selectedCells: Tool = site => {
  const { session, hit } = site;
  if (!isOnSheet(hit)) return undefined;
  const hover: PointerAnswer =
    hit.zone === 'cells' ? { cursor: 'cell', ...told(session, hit) } : { cursor: 'default' };
  return { hover, press: () => selecting(site, hit) };
};

/** Notes and links of the cell under the pointer, and what a value of a PivotTable stands for. */
function told(session: SheetSession, { row, column }: Position): Partial<PointerAnswer> {
  const { book, sheet, showsNotes } = session;
  const note = sheetNotes(book, sheet).get(noteKey(row, column));
  const link = linkAt(book, sheet, row, column);
  const address = linkAddress(book, sheet, row, column)?.replace(/^#/, '');
  const tip = link?.tip ?? address ?? pivotTip(session, { row, column });
  return { ...(note && !hasBox(book, sheet, note, showsNotes) && { note }), ...(tip && { tip }) };
}

function selecting({ session, at }: PointerSite, hit: CellHit): Drag {
  const grows = at.shift || session.mode?.kind === 'extend';
  const adds = at.control || session.mode?.kind === 'add';
  const { merges } = session.look().cells;
  const chosen = rangeOfHit(hit);
  const isInside = session.selection.ranges.some(range => isWithin(chosen, range));
  // A menu is for all selected cells, and for no object that was selected over them.
  if (at.menu && isInside) {
    session.select(session.selection, true);
    return { cursor: 'cell', move: () => ({}) };
  }
  const reach = (to: Range) => {
    const { anchor, ranges } = session.selection;
    const from = {
      row: hit.zone === 'columns' || hit.zone === 'corner' ? 1 : anchor.row,
      column: hit.zone === 'rows' || hit.zone === 'corner' ? 1 : anchor.column,
    };
    const focus = { row: to.bottom, column: to.right };
    const range = withMerges(rangeOf(from, focus), merges);
    session.select({ ...session.selection, ranges: [...ranges.slice(0, -1), range], focus }, true);
  };
  if (grows) reach(chosen);
  else {
    const active = firstVisible(session, chosen);
    const next = hit.zone === 'cells' ? selectedCell(active, merges) : selectedRange(chosen, active);
    session.select(adds ? withRange(session.selection, next) : next, true);
  }
  return {
    cursor: hit.zone === 'cells' ? 'cell' : 'default',
    move: (now, window) => {
      const over = reachOf(hit, now, window);
      if (over) reach(over);
      return {};
    },
  };
}

function rangeOfHit(hit: CellHit): Range {
  switch (hit.zone) {
    case 'corner':
      return { top: 1, left: 1, bottom: lastRow, right: lastColumn };
    case 'columns':
      return { top: 1, bottom: lastRow, left: hit.line, right: hit.line };
    case 'rows':
      return { left: 1, right: lastColumn, top: hit.line, bottom: hit.line };
    default:
      return { top: hit.row, bottom: hit.row, left: hit.column, right: hit.column };
  }
}

/** What the pointer reaches that was pressed on cells, on a heading or in the corner; it may be beside them now. */
function reachOf(start: CellHit, { x, y }: PointerAt, window: GridWindow): Range | undefined {
  const { row, column } = window.cellNear(x, y);
  if (start.zone === 'corner') return undefined;
  if (start.zone === 'columns') return rangeOfHit({ zone: 'columns', line: column });
  if (start.zone === 'rows') return rangeOfHit({ zone: 'rows', line: row });
  return rangeOfHit({ zone: 'cells', row, column });
}

/** A click on a heading makes the first cell in view the active one. */
function firstVisible(session: SheetSession, { top, left, bottom, right }: Range): Position {
  const { rows, columns } = session.window();
  const isWholeRow = left === 1 && right === lastColumn;
  const isWholeColumn = top === 1 && bottom === lastRow;
  return {
    row: isWholeColumn ? rows.spans()[0].first : top,
    column: isWholeRow ? columns.spans()[0].first : left,
  };
}
