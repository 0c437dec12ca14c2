// Where keys lead from a cell: past hidden lines and merged cells, and to the edges of the data.
import type { MergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow, type Position, rangeHolds, samePosition } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { type GridSelection, hasWholeRows } from './selection.ts';

export interface Direction {
  readonly rows: -1 | 0 | 1;
  readonly columns: -1 | 0 | 1;
}

export const directions = {
  ArrowUp: { rows: -1, columns: 0 },
  ArrowDown: { rows: 1, columns: 0 },
  ArrowLeft: { rows: 0, columns: -1 },
  ArrowRight: { rows: 0, columns: 1 },
} as const satisfies Readonly<Record<string, Direction>>;

/** The sheet as keys see it. */
export interface Ground {
  readonly sheet: Sheet;
  readonly geometry: SheetGeometry;
  readonly merges: MergeIndex;
}

/** The next visible cell; the same one at the sheet's edge. */
export function nextCell(
  { geometry, merges }: Ground,
  from: Position,
  { rows, columns }: Direction,
): Position {
  const merge = merges.at(from.row, from.column);
  const edge = merge ?? { top: from.row, bottom: from.row, left: from.column, right: from.column };
  if (rows !== 0) {
    const row =
      rows > 0 ? geometry.rows.nextVisible(edge.bottom + 1) : geometry.rows.previousVisible(edge.top - 1);
    return row >= 1 && row <= lastRow ? { ...from, row } : from;
  }
  const column =
    columns > 0
      ? geometry.columns.nextVisible(edge.right + 1)
      : geometry.columns.previousVisible(edge.left - 1);
  return column >= 1 && column <= lastColumn ? { ...from, column } : from;
}

/**
 * The edge of the data in that direction: the last filled cell of this block, the first one of the next, or the end of
 * the sheet.
 */
export function dataEdge(ground: Ground, from: Position, direction: Direction): Position {
  const { cells } = ground.sheet;
  const isFilled = ({ row, column }: Position) => {
    const value = cells.valueAt(row, column);
    return value !== null || cells.at(row, column)?.formula !== undefined;
  };
  const used = cells.usedBounds();
  const isOutside = ({ row, column }: Position) => row > used.rows || column > used.columns;
  let place = nextCell(ground, from, direction);
  if (samePosition(place, from)) return from;
  const inBlock = isFilled(from) && isFilled(place);
  for (;;) {
    const next = nextCell(ground, place, direction);
    if (samePosition(next, place)) return place;
    if (inBlock ? !isFilled(next) : isFilled(place)) return place;
    const goesOn = direction.rows > 0 || direction.columns > 0;
    if (!inBlock && goesOn && isOutside(next)) return sheetEnd(ground, next, direction);
    place = next;
  }
}

function sheetEnd({ geometry }: Ground, from: Position, { rows }: Direction): Position {
  return rows > 0
    ? { ...from, row: geometry.rows.previousVisible(lastRow) }
    : { ...from, column: geometry.columns.previousVisible(lastColumn) };
}

/**
 * What is typed into a cell that a merged one covers would never be seen again. Whole columns and rows go through merged
 * cells: their next cell is the active one then.
 */
export function withOpenCell(selection: GridSelection, ground: Ground): GridSelection {
  const { active, ranges } = selection;
  const merge = ground.merges.at(active.row, active.column);
  if (!merge) return selection;
  const first = { row: merge.top, column: merge.left };
  if (samePosition(first, active)) return selection;
  if (ranges.some(range => rangeHolds(range, first.row, first.column)))
    return { ...selection, active: first };
  return { ...selection, active: nextInSelection(selection, ground, hasWholeRows(ranges.at(-1)!), false) };
}

/** Enter and Tab walk through a selection of several cells, area by area, and come back to its start. */
export function nextInSelection(
  { ranges, active }: GridSelection,
  { geometry, merges }: Ground,
  byRow: boolean,
  back: boolean,
): Position {
  const at = ranges.findIndex(
    ({ top, left, bottom, right }) =>
      active.row >= top && active.row <= bottom && active.column >= left && active.column <= right,
  );
  let index = Math.max(at, 0);
  let place = active;
  for (let guard = 0; guard < 100_000; guard++) {
    const range = ranges[index];
    const { rows, columns } = geometry;
    const step = back ? -1 : 1;
    const along = byRow ? place.column + step : place.row + step;
    const [first, last] = byRow ? [range.left, range.right] : [range.top, range.bottom];
    if (along >= first && along <= last)
      place = byRow ? { ...place, column: along } : { ...place, row: along };
    else {
      const across = byRow ? place.row + step : place.column + step;
      const [begin, end] = byRow ? [range.top, range.bottom] : [range.left, range.right];
      const start = back ? last : first;
      if (across >= begin && across <= end) {
        place = byRow ? { row: across, column: start } : { row: start, column: across };
      } else {
        index = (index + step + ranges.length) % ranges.length;
        const next = ranges[index];
        place = back ? { row: next.bottom, column: next.right } : { row: next.top, column: next.left };
      }
    }
    const merge = merges.at(place.row, place.column);
    const isShown = rows.size(place.row) > 0 && columns.size(place.column) > 0;
    if (isShown && (!merge || (merge.top === place.row && merge.left === place.column))) return place;
  }
  return active;
}
