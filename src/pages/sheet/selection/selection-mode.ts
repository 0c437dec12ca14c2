// Ways of selecting that a key turns on until it is pressed again: everything extends the selection (F8), or adds to it
// (Shift+F8).
import type { MergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { type Position, type Range, samePosition } from '#xlsx/model/address.ts';
import { type GridSelection, selectedCell, withRange } from './selection.ts';

export type SelectionMode =
  | { readonly kind: 'extend' }
  | {
      readonly kind: 'add';
      /** The cell that keys are moving: the next one takes its place. */
      readonly moving?: Range;
    };

/** Where a key leads that doesn't extend the selection, and how the mode goes on. */
export function movedSelection(
  selection: GridSelection,
  place: Position,
  mode: SelectionMode | undefined,
  merges: MergeIndex,
): { readonly selection: GridSelection; readonly mode: SelectionMode | undefined } {
  const next = selectedCell(place, merges);
  if (mode?.kind !== 'add') return { selection: next, mode };
  const { ranges } = selection;
  const kept = ranges.at(-1) === mode.moving ? ranges.slice(0, -1) : ranges;
  return {
    selection: withRange({ ...selection, ranges: kept }, next),
    mode: { kind: 'add', moving: next.ranges[0] },
  };
}

/** The active cell goes around the corners of its area, clockwise; what extends the area begins there. */
export function atNextCorner(selection: GridSelection): GridSelection {
  const { top, left, bottom, right } = selection.ranges.at(-1)!;
  const corners = [
    { row: top, column: left },
    { row: top, column: right },
    { row: bottom, column: right },
    { row: bottom, column: left },
  ];
  const now = corners.findLastIndex(corner => samePosition(corner, selection.active));
  const next = corners.findIndex((corner, at) => at > now && !samePosition(corner, selection.active));
  const at = Math.max(next, 0);
  const active = corners[at];
  return { ...selection, active, anchor: active, focus: corners[(at + 2) % 4] };
}
