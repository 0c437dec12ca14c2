// Rows are higher where thick lines run below or above them.
import { borderLevel } from '#xlsx/grid/borders/border-strokes.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export interface ThickBorders {
  readonly below: boolean;
  readonly above: boolean;
}

/** By the cells on both sides of each line. Those in tables with a style don't count. */
export function thickBorders({ cells, tables }: Pick<Sheet, 'cells' | 'tables'>, row: number): ThickBorders {
  const styled = tables.filter(({ look }) => look);
  let [above, below] = [0, 0];
  cells.forEachInRows(Math.max(row - 1, 1), row + 2, ({ row: at, column, style }) => {
    if (styled.some(({ range }) => rangeHolds(range, at, column))) return;
    const { top, bottom } = style.borders;
    if (at === row) {
      above = Math.max(above, borderLevel(top));
      below = Math.max(below, borderLevel(bottom));
    } else if (at < row) above = Math.max(above, borderLevel(bottom));
    else below = Math.max(below, borderLevel(top));
  });
  return { below: below >= 1, above: row > 1 && above === 2 };
}
