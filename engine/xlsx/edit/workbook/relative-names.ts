// What a defined name stands for depends on the cell that uses it: its relative references are stored as seen from A1,
// and people write and read them as seen from the active cell.
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { moveReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import type { Position } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';

/** The formula of a name as stored, from the one that was written for a cell of that sheet. */
export function storedForName(formula: string, { row, column }: Position, sheetName: string): string {
  return moved(formula, 1 - row, 1 - column, sheetPrefixText(sheetName));
}

/** The stored formula of a name as it reads in a cell. */
export function nameFormulaAt(stored: string, { row, column }: Position): string {
  return moved(stored, row - 1, column - 1);
}

function moved(formula: string, rows: number, columns: number, ownSheet?: string): string {
  try {
    return mapReferences(formula, reference => {
      const { sheet = ownSheet, ...place } = moveReference(reference, rows, columns, true)!;
      return { ...place, ...(sheet !== undefined && { sheet }) };
    });
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
