// Cells that somebody keeps an eye on: they are found again after lines were inserted and deleted, also when that is undone.
import { type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import { type Position, samePosition } from '#xlsx/model/address.ts';
import type { LineShift, Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface WatchedCell extends Position {
  /** The sheet's id. */
  readonly sheet: number;
  /** The sheet's shifts at the time for which the position is true. */
  readonly since: readonly LineShift[];
}

/** Where the cell is now; nothing when it is gone. */
function watchedPosition({ row, column, since }: WatchedCell, sheet: Sheet): Position | undefined {
  const now = sheet.shifts ?? [];
  let shared = 0;
  while (shared < since.length && since[shared] === now[shared]) shared++;
  const back = since
    .slice(shared)
    .toReversed()
    .map(shift => ({ ...shift, count: -shift.count }));
  let range = { top: row, bottom: row, left: column, right: column };
  for (const shift of [...back, ...now.slice(shared)] as readonly Shift[]) {
    const moved = shiftRange(range, shift);
    if (!moved) return undefined;
    range = moved;
  }
  return { row: range.top, column: range.left };
}

/** Each cell is watched once. */
export function withWatched(
  book: Workbook,
  watched: readonly WatchedCell[],
  sheet: Sheet,
  cells: readonly Position[],
): readonly WatchedCell[] {
  const known = liveWatches(book, watched).filter(each => each.sheet.id === sheet.id);
  const added = cells.filter(cell => !known.some(({ place }) => samePosition(place, cell)));
  return [...watched, ...added.map(cell => ({ ...cell, sheet: sheet.id, since: sheet.shifts ?? [] }))];
}

/** Those whose sheet and cell are still there. */
export function liveWatches({ sheets }: Workbook, watched: readonly WatchedCell[]) {
  return watched.flatMap((watch, index) => {
    const sheet = sheets.find(({ id }) => id === watch.sheet);
    const place = sheet && watchedPosition(watch, sheet);
    return place ? [{ index, sheet, place }] : [];
  });
}
