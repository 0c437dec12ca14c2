// Copies of a table's cells that leave the table: what they calculate from their row, they calculate from its copy.
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { thisRowStoredFormula } from '#xlsx/formula/language/table-references.ts';
import { ownRowToCopies } from '#xlsx/formula/rewrite/table-to-cells.ts';
import { isWithin, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type Sheet, type Table, tableAt } from '#xlsx/model/sheet.ts';

/**
 * Each copied cell with the formula that means the same in the target, once it is moved there. A formula that reads its row
 * beside the copied columns goes on naming the table.
 */
export function readingCopies(copied: CopiedCells, home: Sheet, target: Range): (cell: Cell) => Cell {
  const source = sourceSheet(copied);
  const { range, cut, gathered } = copied;
  const staysIn = (table: Table) =>
    cut ||
    (!gathered && isWithin(table.range, range)) ||
    (home.id === source.id && target.left <= table.range.right && target.right >= table.range.left);
  return cell => {
    if (!cell.formula?.includes('[')) return cell;
    const table = tableAt(source, cell.row, cell.column);
    // Some programs leave out the name of a table in its own cells: elsewhere, the formula needs it.
    const named = thisRowStoredFormula(cell.formula, table?.name);
    const formula = table && !staysIn(table) ? ownRowToCopies(named, table, cell.row, range) : named;
    return { ...cell, formula: formula ?? named };
  };
}
