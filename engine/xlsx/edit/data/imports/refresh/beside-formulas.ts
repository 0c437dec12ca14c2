// What a person has every line of an imported list calculate beside it: amounts, say. New lines are to count, too.
import { setFormula } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lex } from '#xlsx/formula/language/tokenize.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import type { Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';

/** Of these columns those where all the rows have the same formula; one row tells nothing yet. */
export function calculatedColumns(
  cells: CellGrid,
  [row, ...others]: readonly number[],
  columns: readonly number[],
): readonly number[] {
  return columns.filter(column => {
    const formula = cells.at(row, column)?.formula;
    if (formula === undefined || others.length === 0) return false;
    const inRow = formulaTranslator(formula);
    return others.every(other => cells.at(other, column)?.formula === inRow(other - row, 0));
  });
}

/** Whether its formula in that row reads a cell of the same row between two columns. */
export function readsRow(
  cells: CellGrid,
  row: number,
  column: number,
  { left, right }: Pick<Range, 'left' | 'right'>,
): boolean {
  const formula = cells.at(row, column)?.formula;
  return (
    formula !== undefined &&
    lex(formula).references.some(reference => {
      if (!reference || reference.sheet !== undefined) return false;
      const { row: read, absRow, column: from = 0 } = reference.start;
      return read === row && !absRow && from >= left && from <= right;
    })
  );
}

/** Has those of the rows that hold nothing in these columns calculate like the first. */
export function fillColumns(
  editor: WorkbookEditor,
  sheet: number,
  [row, ...others]: readonly number[],
  columns: readonly number[],
): void {
  for (const column of columns) {
    const formula = editor.sheet(sheet).cells.at(row, column)?.formula;
    if (formula === undefined) continue;
    const inRow = formulaTranslator(formula);
    for (const other of others) {
      const cell = editor.sheet(sheet).cells.at(other, column);
      if (!cell || isBlank(cell)) setFormula(editor, sheet, other, column, inRow(other - row, 0));
    }
  }
}
