// What was copied or cut last, until something else is done.
import type { CopiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { changesBetween } from '#xlsx/formula/rewrite/place-changes.ts';
import { shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface CopiedArea {
  readonly sheet: number;
  readonly ranges: readonly Range[];
  readonly book: Workbook;
  readonly cut: boolean;
  /** Shown as copied, so that Enter pastes them: until something else is done. */
  readonly isMarked: boolean;
  /** The areas as one. */
  readonly cells: CopiedCells;
  /** The same areas of the sheets that were edited together with that one. */
  readonly others: ReadonlyMap<number, CopiedCells>;
}

const withCells = (area: CopiedArea, change: (cells: CopiedCells) => CopiedCells): CopiedArea => ({
  ...area,
  cells: change(area.cells),
  others: new Map([...area.others].map(([sheet, cells]) => [sheet, change(cells)])),
});

/** The cells can still be pasted as they were, and are marked no longer. What was cut stays in its place. */
export const onlyCopied = (area: CopiedArea): CopiedArea => ({
  ...withCells(area, cells => ({ ...cells, cut: false })),
  cut: false,
  isMarked: false,
});

/** What was cut still moves when only other sheets changed: mostly a new one was made for it. */
export function copiedAfterChange(area: CopiedArea, book: Workbook): CopiedArea {
  const cellsOf = (from: Workbook, id: number) => from.sheets.find(sheet => sheet.id === id)?.cells;
  const isSame = [area.sheet, ...area.others.keys()].every(
    id => cellsOf(area.book, id) === cellsOf(book, id),
  );
  return area.cut && isSame ? { ...withCells(area, cells => ({ ...cells, book })), book } : onlyCopied(area);
}

/** What goes on being marked when the cells were put between others is marked where it stands now. */
export function markedWhereItIs(area: CopiedArea, before: Workbook, now: Workbook): CopiedArea {
  const name = now.sheets.find(({ id }) => id === area.sheet)?.name;
  const shifts = changesBetween(before.places, now.places).flatMap(change =>
    change.kind === 'shift' && change.sheet === name ? change.shift : [],
  );
  const follow = (range: Range) => shifts.reduce((place, shift) => shiftRange(place, shift) ?? place, range);
  return { ...area, ranges: area.ranges.map(follow) };
}
