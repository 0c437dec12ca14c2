// What a person has every line of an imported list calculate beside it: amounts, say. New lines are to count, too.
import { setFormula } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';

/** Of these columns those where all rows of the list below the first have the same formula; one row tells nothing yet. */
export function calculatedColumns(
  cells: CellGrid,
  { top, bottom }: Range,
  columns: readonly number[],
): readonly number[] {
  const row = top + 1;
  return columns.filter(column => {
    const formula = cells.at(row, column)?.formula;
    if (formula === undefined || bottom <= row) return false;
    const inRow = formulaTranslator(formula);
    for (let other = row + 1; other <= bottom; other++)
      if (cells.at(other, column)?.formula !== inRow(other - row, 0)) return false;
    return true;
  });
}

/** Has rows that hold nothing in these columns calculate like the others. */
export function fillColumns(
  editor: WorkbookEditor,
  sheet: number,
  { top, bottom }: Range,
  columns: readonly number[],
): void {
  const row = top + 1;
  for (const column of columns) {
    const formula = editor.sheet(sheet).cells.at(row, column)?.formula;
    if (formula === undefined) continue;
    const inRow = formulaTranslator(formula);
    for (let other = row + 1; other <= bottom; other++) {
      const cell = editor.sheet(sheet).cells.at(other, column);
      if (!cell || isBlank(cell)) setFormula(editor, sheet, other, column, inRow(other - row, 0));
    }
  }
}
