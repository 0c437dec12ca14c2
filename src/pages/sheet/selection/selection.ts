// What is selected on a sheet: areas of cells, one of whose cells is active. Selections are values.
import type { MergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import {
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeHolds,
  rangeText,
} from '#xlsx/model/address.ts';

export interface GridSelection {
  /** At least one; the last one grows when the selection is extended. */
  readonly ranges: readonly Range[];
  readonly active: Position;
  /** The corner of the last range that stays when it is extended, and the one that moves. */
  readonly anchor: Position;
  readonly focus: Position;
}

export const rangeOf = (one: Position, other: Position): Range => ({
  top: Math.min(one.row, other.row),
  left: Math.min(one.column, other.column),
  bottom: Math.max(one.row, other.row),
  right: Math.max(one.column, other.column),
});

export const hasWholeRows = ({ left, right }: Range): boolean => left === 1 && right === lastColumn;
export const hasWholeColumns = ({ top, bottom }: Range): boolean => top === 1 && bottom === lastRow;

/** Whether just one cell is selected, be it a merged one. */
export function isOneCell({ ranges, active }: GridSelection, merges: MergeIndex): boolean {
  const cell = merges.at(active.row, active.column) ?? rangeOf(active, active);
  return ranges.length === 1 && rangeText(cell) === rangeText(ranges[0]);
}

/** Grows until no merged range is only partly inside. Whole rows and columns stay as they are. */
export function withMerges(range: Range, merges: MergeIndex): Range {
  if (hasWholeRows(range) || hasWholeColumns(range)) return range;
  let grown = range;
  for (let changed = true; changed; ) {
    changed = false;
    for (const merge of merges.inRows(grown.top, grown.bottom)) {
      if (merge.left > grown.right || merge.right < grown.left) continue;
      const next = {
        top: Math.min(grown.top, merge.top),
        left: Math.min(grown.left, merge.left),
        bottom: Math.max(grown.bottom, merge.bottom),
        right: Math.max(grown.right, merge.right),
      };
      changed ||=
        next.top !== grown.top ||
        next.left !== grown.left ||
        next.bottom !== grown.bottom ||
        next.right !== grown.right;
      grown = next;
    }
  }
  return grown;
}

/** One cell, or the merged range that it belongs to. */
export function selectedCell(place: Position, merges: MergeIndex): GridSelection {
  const merge = merges.at(place.row, place.column);
  const active = merge ? { row: merge.top, column: merge.left } : place;
  return { ranges: [merge ?? rangeOf(place, place)], active, anchor: active, focus: place };
}

/** The same once merged cells are known: somebody who selected one in the middle of them has all of them. */
export function amongMerges(selection: GridSelection, merges: MergeIndex): GridSelection {
  const { row, column } = selection.active;
  return merges.at(row, column) ? selectedCell(selection.active, merges) : selection;
}

/** An area; the active cell is its first one unless told. */
export function selectedRange(range: Range, active?: Position): GridSelection {
  const first = { row: range.top, column: range.left };
  return {
    ranges: [range],
    active: active ?? first,
    anchor: active ?? first,
    focus: { row: range.bottom, column: range.right },
  };
}

/** An area in which the active cell stays where it is, if it lies there. */
export const selectedAround = (range: Range, { row, column }: Position): GridSelection =>
  selectedRange(range, rangeHolds(range, row, column) ? { row, column } : undefined);

/** The last area reaches from its anchor to `focus` now. Whole columns stay whole on the way across, and rows on the way down. */
export function extendedTo(selection: GridSelection, focus: Position, merges: MergeIndex): GridSelection {
  const { ranges, anchor } = selection;
  const last = ranges.at(-1)!;
  const range = {
    ...rangeOf(anchor, focus),
    ...(hasWholeColumns(last) && focus.row === selection.focus.row && { top: 1, bottom: lastRow }),
    ...(hasWholeRows(last) && focus.column === selection.focus.column && { left: 1, right: lastColumn }),
  };
  return { ...selection, focus, ranges: [...ranges.slice(0, -1), withMerges(range, merges)] };
}

/** With one more area, which is the one in front from now on. */
export function withRange(selection: GridSelection, added: GridSelection): GridSelection {
  return { ...added, ranges: [...selection.ranges, ...added.ranges] };
}
