// How far a table was looked at to find out where a page ends in it: edits behind that leave the page as it is.
import { changedSince } from '#core/lists/changed-items.ts';
import { sameBesides, sameContent } from '#docx/equality/content-equality.ts';
import type { StackPiece } from '#docx/layout/stories/story-pieces.ts';
import type { CellBox, RowBox, TablePlace } from './table-box.ts';

export interface TableReach {
  /** The last row that had a say. */
  readonly row: number;
  /** Of a row that was begun further up and goes on further down, the last piece of each cell's text. */
  readonly pieces?: readonly number[];
}

export function further(one: TableReach, other: TableReach): TableReach {
  if (one.row !== other.row) return one.row > other.row ? one : other;
  if (!one.pieces || !other.pieces) return { row: one.row };
  return { row: one.row, pieces: one.pieces.map((piece, at) => Math.max(piece, other.pieces![at]!)) };
}

/** The pieces of each cell's text that an edit changed in a row; nothing where it changed more than text. */
export type ChangedPieces = readonly PieceRange[];

interface PieceRange {
  readonly from: number;
  /** Behind this piece the text stands where it stood; nowhere when it has moved. */
  readonly to: number;
}

export function changedPieces(old: RowBox, now: RowBox): ChangedPieces | undefined {
  if (old.cells.length !== now.cells.length) return undefined;
  if (
    !sameBesides(old.row, now.row, ['cells']) ||
    !now.cells.every((cell, at) => isAlike(old.cells[at]!, cell))
  )
    return undefined;
  return now.cells.map((cell, at) => rangeOf(old.cells[at]!.stack!.pieces, cell.stack!.pieces));
}

const isAlike = (old: CellBox, now: CellBox): boolean =>
  old.stack !== undefined &&
  now.stack !== undefined &&
  now.rows === 1 &&
  !now.turn &&
  sameBesides(old, now, ['cell', 'stack', 'least']) &&
  sameBesides(old.cell, now.cell, ['paragraphs', 'blocks']);

function rangeOf(old: readonly StackPiece[], now: readonly StackPiece[]): PieceRange {
  let { from, to } = changedSince(old, now);
  const most = Math.min(old.length, now.length);
  while (from < most && sameContent(old[from], now[from])) from++;
  if (old.length !== now.length) return { from, to: Number.POSITIVE_INFINITY };
  if (from === most) return { from: Number.POSITIVE_INFINITY, to: 0 };
  while (to > from && sameContent(old[to - 1], now[to - 1])) to--;
  return { from, to };
}

/** Whether a page that was cut in such a row ends in front of the edit. */
export const endsBefore = (changed: ChangedPieces, { pieces }: TableReach): boolean =>
  pieces !== undefined && changed.every(({ from }, at) => pieces[at]! < from);

/** Whether a page that goes on with such a row begins behind the edit. */
export const beginsBehind = (changed: ChangedPieces, { taken, merged }: TablePlace): boolean =>
  taken !== undefined && !merged && changed.every(({ to }, at) => taken[at]! >= to);

/** Whether a page that ends at a place of such a row holds the beginning of the edit. */
export const holdsEdit = (changed: ChangedPieces, { taken }: TablePlace): boolean =>
  taken !== undefined && changed.some(({ from }, at) => taken[at]! > from);
