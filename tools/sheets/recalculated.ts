// The formulas of a workbook calculated anew, beside the results that are stored with them.
import { numberToText } from '#formats/number-format/general-text.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { volatileFunctions } from '#xlsx/formula/language/array-functions.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-sets.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { lookup } from '#xlsx/functions/registry.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface Recalculated {
  readonly sheet: string;
  readonly stored: Cell;
  readonly now: Cell;
  readonly equal: boolean;
  /** A function that isn't known here, else the first that is called; nothing where none is. */
  readonly blame?: { readonly name: string; readonly missing: boolean };
}

function calledFunctions(formula: string): string[] {
  try {
    return tokenize(formula)
      .filter(token => token.type === 'function')
      .map(token => normalizeFunctionName(token.text));
  } catch {
    return [];
  }
}

function sameResult(one: Cell, other: Cell): boolean {
  if (typeof one.value === 'number' && typeof other.value === 'number') {
    return numberToText(one.value) === numberToText(other.value);
  }
  return (
    one.value === other.value ||
    (one.value === null && other.value === '') ||
    (one.value === '' && other.value === null)
  );
}

/** The formulas that were stored with a result, by sheet; those that change by themselves are left out. */
function storedResults(book: Workbook): Cell[][] {
  return book.sheets.map(({ cells }) => {
    const found: Cell[] = [];
    cells.forEachFormula(cell => {
      const settled = !calledFunctions(cell.formula!).some(name => volatileFunctions.has(name));
      if (!cell.uncached && settled) found.push(cell);
    });
    return found;
  });
}

/** Calculates every formula anew. */
export function recalculated(book: Workbook): Recalculated[] {
  const stored = storedResults(book);
  const editor = new WorkbookEditor(book);
  editor.calculate();
  return stored.flatMap((cells, index) => {
    const sheet = editor.book.sheets[index];
    return cells.map(cell => {
      const now = sheet.cells.at(cell.row, cell.column)!;
      const called = calledFunctions(cell.formula!);
      const missing = called.find(name => !lookup(name) && !builtIns.has(name));
      const name = missing ?? called[0];
      return {
        sheet: sheet.name,
        stored: cell,
        now,
        equal: !missing && sameResult(cell, now),
        ...(name && { blame: { name, missing: missing !== undefined } }),
      };
    });
  });
}
