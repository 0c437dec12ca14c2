// Keys that move and extend the selection, as people know them.
import { objectsOf, selectedObjects, selectObjects } from '#pages/sheet/objects/object-actions.ts';
import { nextSelectable } from '#pages/sheet/protection/may-select.ts';
import { nextOpenCell } from '#pages/sheet/protection/next-open-cell.ts';
import {
  type Direction,
  dataEdge,
  directions,
  nextCell,
  nextInSelection,
} from '#pages/sheet/selection/moves.ts';
import {
  extendedTo,
  type GridSelection,
  hasWholeColumns,
  hasWholeRows,
  isOneCell,
  selectedCell,
  selectedRange,
} from '#pages/sheet/selection/selection.ts';
import { atNextCorner, movedSelection, type SelectionMode } from '#pages/sheet/selection/selection-mode.ts';
import { pasteAndEnd } from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { goOnInNewRow } from '#pages/sheet/worker/actions/typing/table-growth.ts';
import type { Done } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { cellOfNoteObject } from '#xlsx/drawings/note-objects.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import {
  isSingleCell,
  isWithin,
  lastColumn,
  lastRow,
  type Position,
  type Range,
} from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import { bodyOf, type Sheet, tableAt } from '#xlsx/model/sheet.ts';

export interface KeyPress {
  readonly key: string;
  readonly shift: boolean;
  readonly control: boolean;
  readonly alt: boolean;
}

/** Whether `moveByKey` knows the key. */
export const movingKeys: ReadonlySet<string> = new Set([
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Home',
  'End',
  'PageUp',
  'PageDown',
  'Enter',
  'Tab',
]);

export function moveByKey(session: SheetSession, press: KeyPress): Done {
  const { selection, ground, mode, ending } = session;
  const { key, shift, control } = press;
  if (key === 'Enter' && !shift && !ending && session.copied?.isMarked) return pasteAndEnd(session);
  session.ending = key === 'End' && !control && !ending;
  if (session.ending || (key === 'End' && !control)) {
    session.options.changed();
    return undefined;
  }
  if (!ending && (key === 'Enter' || key === 'Tab')) {
    step(session, key === 'Tab', shift);
    return undefined;
  }
  const grows = shift || mode?.kind === 'extend';
  const from = grows ? growingFrom(selection, directionOf(session, key)) : selection.active;
  const found = target(session, press, from, ending);
  if (!found) return undefined;
  const place = grows ? stayingWhole(selection, from, found) : found;
  if (grows) {
    const next = extendedTo(selection, place, ground.merges);
    const range = next.ranges.at(-1)!;
    session.select(next, true);
    // Whole lines have no end to scroll to.
    session.reveal({
      row: hasWholeColumns(range) ? next.active.row : place.row,
      column: hasWholeRows(range) ? next.active.column : place.column,
    });
  } else {
    const next = movedSelection(selection, place, mode, ground.merges);
    session.select(next.selection);
    session.mode = next.mode;
  }
  if (control && key === 'Home') session.reveal(place);
  return undefined;
}

/** Whole rows have no data at their far end: how far down these go is seen in the column of the active cell. */
function growingFrom({ ranges, active, focus }: GridSelection, direction?: Direction): Position {
  const last = ranges.at(-1)!;
  if (direction?.rows && hasWholeRows(last)) return { ...focus, column: active.column };
  return direction?.columns && hasWholeColumns(last) ? { ...focus, row: active.row } : focus;
}

const stayingWhole = ({ focus }: GridSelection, from: Position, { row, column }: Position): Position => ({
  row: row === from.row ? focus.row : row,
  column: column === from.column ? focus.column : column,
});

/** Where an arrow leads: the next column may stand on the left. */
function directionOf({ sheet }: SheetSession, key: string): Direction | undefined {
  const direction: Direction | undefined = directions[key as keyof typeof directions];
  if (!direction || direction.columns === 0 || !sheet.view.rightToLeft) return direction;
  return direction === directions.ArrowLeft ? directions.ArrowRight : directions.ArrowLeft;
}

/** The cell that a key names for a formula, locked ones too. */
export function placeByKey(session: SheetSession, press: KeyPress, from: Position): Position | undefined {
  const direction = press.control ? undefined : directionOf(session, press.key);
  return direction ? nextCell(session.ground, from, direction) : target(session, press, from, false);
}

/** `ending` is true after the End key: arrows go to the edge of the data, Home to its last cell, Enter along the row. */
function target(
  session: SheetSession,
  { key, control, alt }: KeyPress,
  from: Position,
  ending: boolean,
): Position | undefined {
  const { ground, sheet } = session;
  const direction = directionOf(session, key);
  if (direction) {
    return control || ending
      ? dataEdge(ground, from, direction)
      : nextSelectable(ground, session.book.formats, from, direction);
  }
  if (ending && key === 'Home') return lastUsed(session);
  if (ending && key === 'Enter') return { ...from, column: lastInRow(session, from.row) };
  const { rows, columns } = ground.geometry;
  const { frozen } = sheet.view;
  const first = {
    row: rows.nextVisible(frozen ? frozen.top + frozen.rows : 1),
    column: columns.nextVisible(frozen ? frozen.left + frozen.columns : 1),
  };
  switch (key) {
    case 'Home':
      return control ? first : { ...from, column: first.column };
    case 'End':
      return lastUsed(session);
    case 'PageUp':
    case 'PageDown':
      return page(session, from, key === 'PageUp' ? -1 : 1, alt);
    default:
      return undefined;
  }
}

function lastUsed({ sheet }: SheetSession): Position {
  const { rows, columns } = sheet.cells.usedBounds();
  return { row: Math.max(rows, 1), column: Math.max(columns, 1) };
}

function lastInRow({ sheet: { cells } }: SheetSession, row: number): number {
  let column = cells.usedBounds().columns;
  while (column > 1 && cells.valueAt(row, column) === null) column--;
  return Math.max(column, 1);
}

/** A window further: the cell stays where it is on the screen. */
function page(session: SheetSession, from: Position, step: 1 | -1, sideways: boolean): Position {
  const before = session.window();
  const axisOf = (window: typeof before) => (sideways ? window.columns : window.rows);
  const axis = axisOf(before);
  const line = sideways ? from.column : from.row;
  const size = axis.lines.size(line);
  const length = sideways
    ? before.place.width - before.headings.width
    : before.place.height - before.headings.height;
  const room = Math.max(length - axis.frozenSize - size, size);
  const { x, y } = before.scroll;
  session.scrollTo(sideways ? x + step * room : x, sideways ? y : y + step * room);
  const after = axisOf(session.window());
  // At the sheet's end the window stops, and the cell goes on.
  const rest = step * room - (after.scroll - axis.scroll);
  const place = Math.min(Math.max(axis.placeOf(line) + size / 2 + rest, axis.frozenSize), length);
  const next = after.lineAt(place);
  return sideways ? { ...from, column: next } : { ...from, row: next };
}

/** Where typing leads next: through the selection, or to the neighbor; Enter after Tabs goes back to their start. */
export function step(session: SheetSession, across: boolean, back: boolean): void {
  const { selection, ground } = session;
  const { active } = selection;
  if (!isOneCell(selection, ground.merges)) {
    const next = nextInSelection(selection, ground, across, back);
    session.select({ ...selection, active: next, anchor: next }, true);
    session.reveal(next);
    return;
  }
  if (across && !back && goOnInNewRow(session)) return;
  const sign = back ? -1 : 1;
  const opened = session.editor.openedRanges(session.sheet);
  const open = across ? nextOpenCell(ground, active, sign, opened) : undefined;
  const start = session.tabStart;
  const tabStart = start?.row === active.row ? start : active;
  if (open) {
    session.select(selectedCell(open, ground.merges));
    session.tabStart = tabStart;
    return;
  }
  const onward = across ? ({ rows: 0, columns: sign } as const) : ({ rows: sign, columns: 0 } as const);
  const next = nextSelectable(ground, session.book.formats, active, onward);
  const returns = !across && !back && start !== undefined && start.row === active.row;
  session.select(selectedCell(returns ? { ...next, column: start.column } : next, ground.merges));
  if (across) session.tabStart = tabStart;
}

/** Whole columns or rows of the selection, as Ctrl+Space and Shift+Space choose them. */
export function selectLines(session: SheetSession, axis: 'row' | 'column'): void {
  const { selection, sheet } = session;
  const ranges = selection.ranges.map(range => {
    if (axis === 'row') return { ...range, left: 1, right: lastColumn };
    const next = nextOfTable(sheet, range, ({ top, bottom }) => ({ ...range, top, bottom }));
    return next ?? { ...range, top: 1, bottom: lastRow };
  });
  session.select({ ...selection, ranges }, true);
}

/**
 * In a table its data are selected first, then its headers and totals as well: the next of these, as `grown` makes it of
 * that part of the table. Nothing outside of tables, and where all of it is selected.
 */
function nextOfTable(sheet: Sheet, range: Range, grown: (part: Range) => Range): Range | undefined {
  const table = tableAt(sheet, range.top, range.left);
  if (!table) return undefined;
  return [bodyOf(table), table.range]
    .map(grown)
    .find(each => isWithin(range, each) && !isWithin(each, range));
}

/** Turns a way of selecting on, or off where it is on. */
export function toggleMode(session: SheetSession, kind: SelectionMode['kind']): void {
  session.mode = session.mode?.kind === kind ? undefined : { kind };
  session.options.changed();
}

export function selectRegion(session: SheetSession): void {
  const { selection, ground } = session;
  session.select(selectedRange(dataRegion(ground.sheet, selection.active), selection.active), true);
}

/** Only the active cell stays selected. */
export function selectActive(session: SheetSession): void {
  session.select(selectedCell(session.selection.active, session.ground.merges), true);
}

/** Scrolls back to the active cell. */
export const showActive = (session: SheetSession): void => session.reveal(session.selection.active);

export function goToCorner(session: SheetSession): void {
  const next = atNextCorner(session.selection);
  session.select(next, true);
  session.reveal(next.active);
}

const isObject = ({ id }: SheetObject) => !cellOfNoteObject(id);

/** With an object selected, all that are seen; else cells. */
export function selectAll(session: SheetSession): void {
  if (!selectedObjects(session).some(isObject)) {
    selectAllCells(session);
    return;
  }
  const seen = objectsOf(session).filter(each => isObject(each) && !each.format.hidden);
  const ids = seen.map(({ id }) => id);
  selectObjects(session, ids);
}

/** First the data around the active cell, then the whole sheet. */
function selectAllCells(session: SheetSession): void {
  const { selection, ground } = session;
  const [range] = selection.ranges;
  const region = nextOfTable(ground.sheet, range, part => part) ?? dataRegion(ground.sheet, selection.active);
  const isRegion =
    isSingleCell(region) ||
    (range.top === region.top &&
      range.left === region.left &&
      range.bottom === region.bottom &&
      range.right === region.right);
  const all = { top: 1, left: 1, bottom: lastRow, right: lastColumn };
  session.select(selectedRange(isRegion ? all : region, selection.active), true);
}
