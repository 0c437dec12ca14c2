// `node tools/sheets/compare-results.ts FILES OR FOLDERS…`: calculates every formula of these workbooks anew and lists
// those whose result differs from the one that is stored beside them.
import { globSync, readFileSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { numberToText } from '#formats/number-format/general-text.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { volatileFunctions } from '#xlsx/formula/language/array-functions.ts';
import { normalizeFunctionName } from '#xlsx/formula/language/function-sets.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { lookup } from '#xlsx/functions/registry.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const places = process.argv.slice(2);
const files = places.flatMap(place =>
  statSync(place).isDirectory() ? globSync(join(place, '**/*.{xlsx,xlsm,xltx}')).sort() : [place],
);

function calledFunctions(formula: string): string[] {
  try {
    return tokenize(formula)
      .filter(token => token.type === 'function')
      .map(token => normalizeFunctionName(token.text));
  } catch {
    return [];
  }
}

function shown({ value }: Cell): string {
  return typeof value === 'number' ? numberToText(value) : JSON.stringify(value);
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

/** The formulas that were stored with a result, by sheet. */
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

let formulas = 0;
let equal = 0;
const blamed = new Map<string, number>();
for (const file of files) {
  let book: Workbook;
  let stored: Cell[][];
  try {
    book = parseXlsx(readFileSync(file));
    stored = storedResults(book);
  } catch (error) {
    console.log(`${relative('.', file)}: ${error instanceof Error ? error.message : error}`);
    continue;
  }
  const editor = new WorkbookEditor(book);
  editor.calculate();
  stored.forEach((cells, index) => {
    const sheet = editor.book.sheets[index];
    for (const cell of cells) {
      formulas++;
      const now = sheet.cells.at(cell.row, cell.column)!;
      const called = calledFunctions(cell.formula!);
      const missing = called.find(name => !lookup(name) && !builtIns.has(name));
      if (!missing && sameResult(cell, now)) {
        equal++;
        continue;
      }
      const blame = missing ? `${missing} (missing)` : (called[0] ?? 'operators');
      blamed.set(blame, (blamed.get(blame) ?? 0) + 1);
      if (!missing || process.env.ALL) {
        console.log(
          `${relative('.', file)} ${sheet.name}!${cell.address}: =${cell.formula!.slice(0, 120)} stored ${shown(cell)}, now ${shown(now)} [${blame}]`,
        );
      }
    }
  });
}
console.log(
  `\n${equal} of ${formulas} formulas give what is stored (${((equal / formulas) * 100).toFixed(1)} %).`,
);
for (const [name, count] of [...blamed].sort((one, other) => other[1] - one[1]))
  console.log(`${count}\t${name}`);
