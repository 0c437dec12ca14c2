// How far a text may run over the empty cells beside its own.
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { lastColumn } from '#xlsx/model/address.ts';

/** The last column, to the right (`step` 1) or left (-1), that the text takes to get `needed` more room. */
export function findOverflowBoundary(
  { cells, geometry: { columns } }: GridLook,
  row: number,
  column: number,
  needed: number,
  step: 1 | -1,
): number {
  let boundary = column;
  let gained = 0;
  for (let next = column + step; next >= 1 && next <= lastColumn && gained < needed; next += step) {
    const size = columns.size(next);
    if (size > 0 || gained === 0) {
      if (!cells.isFree(row, next)) break;
    }
    gained += size;
    boundary = next;
  }
  return boundary;
}

/** The last of the cells over which a text is centered that belongs to its own cell. */
export function centeredSpanEnd({ cells }: GridLook, row: number, column: number): number {
  let last = column;
  while (
    last < lastColumn &&
    cells.isFree(row, last + 1) &&
    cells.style(row, last + 1).horizontal === 'centerContinuous'
  ) {
    last++;
  }
  return last;
}
