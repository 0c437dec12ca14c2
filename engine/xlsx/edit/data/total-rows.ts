// Rows that sum up those above them.
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';

/** Whether a cell calculates with several cells above it, as the one above it doesn't. */
export function isTotalRow(cells: CellGrid, line: Range): boolean {
  let found = false;
  cells.forEachIn(line, cell => {
    // A formula that is the one above moved down a row merely continues a filled column. Below
    // =SUM(C$2:C3), the cell with =SUM(C$2:C4) is a running sum and no total.
    const above = cells.at(cell.row - 1, cell.column)?.formula;
    const goesOn = above !== undefined && formulaTranslator(above)(1, 0) === cell.formula;
    found ||= !goesOn && addsUp(cell);
  });
  return found;
}

function addsUp({ formula, row, column }: Cell): boolean {
  if (formula === undefined) return false;
  let found = false;
  try {
    mapReferences(formula, reference => {
      const { sheet, start, end } = reference;
      // The range must be on the same sheet, start in the cell's own column, span at least two
      // rows and end above the cell. In C9, C2:C8 counts, but C2:C2 and C:C don't.
      found ||=
        sheet === undefined &&
        start.column === column &&
        end?.row !== undefined &&
        start.row !== undefined &&
        start.row < end.row &&
        end.row < row;
      return reference;
    });
  } catch (error) {
    // A formula that can't be parsed counts as no total; other errors go on to the caller.
    if (!(error instanceof FormulaSyntaxError)) throw error;
  }
  return found;
}
