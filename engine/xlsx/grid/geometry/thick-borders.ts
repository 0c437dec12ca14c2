// Rows are higher where thick lines run below or above them.
import { borderLevel } from '#xlsx/grid/borders/border-strokes.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export interface ThickBorders {
  readonly below: boolean;
  readonly above: boolean;
}

/** By the cells on both sides of each line. */
export function thickBorders({ cells }: Pick<Sheet, 'cells'>, row: number): ThickBorders {
  let [above, below] = [0, 0];
  cells.forEachInRows(Math.max(row - 1, 1), row + 2, ({ row: at, style }) => {
    const { top, bottom } = style.borders;
    if (at === row) {
      above = Math.max(above, borderLevel(top));
      below = Math.max(below, borderLevel(bottom));
    } else if (at < row) above = Math.max(above, borderLevel(bottom));
    else below = Math.max(below, borderLevel(top));
  });
  return { below: below >= 1, above: row > 1 && above === 2 };
}
