// The formulas of a workbook calculated anew, beside the results that are stored with them.

import { numberToText } from '#formats/number-format/general-text.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-names.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { lookup, volatileFunctions } from '#xlsx/functions/registry.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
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

/** Calculates all formulas as if it were that moment, and chance gave that number. */
function calculatedAt({ moment, chance }: (typeof occasions)[number], book: Workbook): Workbook {
  const editor = new WorkbookEditor(book, { now: () => moment, random: () => chance });
  editor.calculate();
  return editor.book;
}

/** The formulas of a sheet that were stored with a result. */
function storedResults({ cells }: Sheet): Cell[] {
  const found: Cell[] = [];
  cells.forEachFormula(cell => {
    if (!cell.uncached) found.push(cell);
  });
  return found;
}

/** They differ in everything that a formula may ask for. */
const occasions = [
  { moment: new Date(2020, 4, 17, 8, 30, 15), chance: 0.01 },
  { moment: new Date(2031, 10, 3, 19, 45, 50), chance: 0.99 },
];

/**
 * Calculates every formula anew. What changes with time or chance is left out, and so are circles that are calculated in
 * rounds: each calculation goes on from what the one before gave.
 */
export function recalculated(book: Workbook): Recalculated[] {
  const [fresh, later] = occasions.map(occasion => calculatedAt(occasion, book));
  const rounds = new Set(fresh.circular.map(({ sheet, row, column }) => `${sheet} ${row} ${column}`));
  return book.sheets.flatMap((old, index) => {
    const sheet = fresh.sheets[index];
    const isSteady = ({ row, column, formula }: Cell) =>
      !rounds.has(`${sheet.id} ${row} ${column}`) &&
      !calledFunctions(formula!).some(name => volatileFunctions.has(name)) &&
      sheet.cells.valueAt(row, column) === later.sheets[index].cells.valueAt(row, column);
    return storedResults(old)
      .filter(isSteady)
      .map(cell => {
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
