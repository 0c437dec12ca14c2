// What a step did to the cells of a workbook, so that whoever shows or names them can follow.
import type { Position, Range } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface ChangedCells {
  /** The sheet's id. */
  readonly sheet: number;
  /** Around all cells that hold or look like something else now, results of formulas included. */
  readonly range: Range;
}

/** Sheet by sheet, at the cost of what changed; new sheets count whole. */
export function changedCells(before: Workbook, after: Workbook): readonly ChangedCells[] {
  return after.sheets.flatMap(({ id, cells }) => {
    const earlier = before.sheets.find(each => each.id === id);
    if (earlier?.cells === cells) return [];
    let range: Range | undefined;
    const take = ({ row, column }: Position) => {
      const { top, left, bottom, right } = range ?? { top: row, left: column, bottom: row, right: column };
      range = {
        top: Math.min(top, row),
        left: Math.min(left, column),
        bottom: Math.max(bottom, row),
        right: Math.max(right, column),
      };
    };
    if (earlier) cells.forEachChange(earlier.cells, (now, old) => take((now ?? old)!));
    else cells.forEach(take);
    return range ? [{ sheet: id, range }] : [];
  });
}
