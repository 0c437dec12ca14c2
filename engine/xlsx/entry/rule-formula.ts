// The formulas of checks and conditional formats, which name cells and never tables: other programs refuse such a file.
import { tableToCells } from '#xlsx/formula/rewrite/table-to-cells.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { storedFormula } from './typed-formula.ts';

/** What somebody typed for the cell `at`, as it is stored; columns of tables become their cells. */
export function ruleFormula(
  text: string,
  book: Workbook,
  options: Parameters<typeof storedFormula>[2],
  home: Sheet,
  at: Position,
): string {
  const own = tableAt(home, at.row, at.column);
  const sites = book.sheets.flatMap(({ id, name, tables }) => {
    const prefix = id === home.id ? '' : `${sheetPrefixText(name)}!`;
    return tables.map(table => ({ table, site: { prefix, row: at.row, column: at.column } }));
  });
  return sites.reduce(
    (formula, { table, site }) => tableToCells(formula, table, site),
    storedFormula(text, book, options, own?.name),
  );
}
