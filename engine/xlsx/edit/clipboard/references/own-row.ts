// Formulas of copied cells in their new place. Copies of a table's cells that leave the table calculate from the copy of
// their row what they calculated from the row.
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { thisRowStoredFormula } from '#xlsx/formula/language/table-references.ts';
import { ownRowToCopies } from '#xlsx/formula/rewrite/table-to-cells.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type Sheet, type Table, tableAt } from '#xlsx/model/sheet.ts';
import { keepingOwnNames } from './own-names.ts';

/**
 * Each copied cell with the formula that means the same in the target, once it is moved there. A formula that reads its row
 * beside the copied columns goes on naming the table, and so does one in a table that will be a table there.
 */
export function readingCopies(
  { book }: WorkbookEditor,
  copied: CopiedCells,
  home: Sheet,
  target: Range,
  isTableAgain: (table: Table) => boolean,
): (cell: Cell) => Cell {
  const source = sourceSheet(copied);
  const { range, cut, carried } = copied;
  // What is cut is seen to once it is in its place, and names of another workbook mean nothing here.
  const ofSheet = cut || carried ? (formula: string) => formula : keepingOwnNames(book, source, home, cut);
  const staysIn = (table: Table) =>
    cut || isTableAgain(table) || (home.id === source.id && rangesMeet(reachOf(table), target));
  const ofTable = (formula: string, { row, column }: Cell) => {
    if (!formula.includes('[')) return formula;
    const table = tableAt(source, row, column);
    // Some programs leave out the name of a table in its own cells: elsewhere, the formula needs it.
    const whole = thisRowStoredFormula(formula, table?.name);
    return (table && !staysIn(table) && ownRowToCopies(whole, table, row, range)) || whole;
  };
  return cell => {
    if (cell.formula === undefined) return cell;
    const formula = ofSheet(ofTable(cell.formula, cell));
    return formula === cell.formula ? cell : { ...cell, formula };
  };
}

/** The cells of a table, with those right below that would make it grow. */
const reachOf = ({ range, totalsRows }: Table): Range =>
  totalsRows > 0 ? range : { ...range, bottom: range.bottom + 1 };
