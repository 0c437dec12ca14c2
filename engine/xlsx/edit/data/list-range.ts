// Which list is meant by selected cells.
import { isSingleCell, type Position, type Range } from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { isTotalRow } from './total-rows.ts';

type Cells = Pick<Sheet, 'cells' | 'merges'>;

/** The filled cells around a place, without titles above them that stretch over all columns, and without totals below. */
export function listAround(sheet: Cells, place: Position): Range {
  const region = dataRegion(sheet, place);
  const { left, right } = region;
  let { top } = region;
  for (;;) {
    const title = sheet.merges.find(
      merge => merge.top === top && merge.left <= left && merge.right >= right && merge.bottom < place.row,
    );
    if (!title || left === right) return withoutTotals(sheet, { ...region, top }, place.row);
    top = title.bottom + 1;
  }
}

/** Below a total there may be a few more rows, such as for a tax. */
const mostTotals = 6;

/**
 * The range without the totals at its end, as far as these stand below the row `from`: sorted among the lines that they sum
 * up, they would lose them. Subtotals are left to who made them.
 */
export function withoutTotals({ cells }: Pick<Sheet, 'cells'>, range: Range, from: number): Range {
  let { bottom } = range;
  for (let row = bottom; row > Math.max(from, range.bottom - mostTotals); row--) {
    const line = { ...range, top: row, bottom: row };
    let isLine = false;
    cells.forEachIn(line, ({ formula, value }) => {
      isLine ||= formula === undefined ? typeof value === 'number' : /\bSUBTOTAL\(/i.test(formula);
    });
    if (isLine) break;
    if (isTotalRow(cells, line)) bottom = row - 1;
  }
  return { ...range, bottom };
}

/**
 * The list that is meant by selected cells: a single one, or headers that were selected alone, stand for the list around or
 * below them, and nothing below the last filled row belongs to it.
 */
export function listWithin(sheet: Cells, selected: Range, active: Position): Range {
  const range = isSingleCell(selected)
    ? listAround(sheet, active)
    : selected.top === selected.bottom
      ? { ...selected, bottom: listAround(sheet, active).bottom }
      : selected;
  const { rows } = sheet.cells.usedBounds();
  return { ...range, bottom: Math.max(Math.min(range.bottom, rows), range.top) };
}
