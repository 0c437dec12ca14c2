// A workbook to try something in.
import { changedSheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { CalculationTarget } from './calculation-pass.ts';

/** Takes results and other cells as the workbook itself would, which stays as it is. */
export function scratchOf(book: Workbook): CalculationTarget {
  let scratch = book;
  const own = new Set<number>();
  return {
    get book() {
      return scratch;
    },
    writableCells(id) {
      const sheet = scratch.sheets.find(each => each.id === id)!;
      if (own.has(id)) return sheet.cells;
      own.add(id);
      const cells = sheet.cells.fork();
      const sheets = scratch.sheets.map(each => (each === sheet ? changedSheet(sheet, { cells }) : each));
      scratch = { ...scratch, sheets };
      return cells;
    },
  };
}
