// `node tools/sheets/compare-results.ts [--all] FILES OR FOLDERS…`: calculates every formula of these workbooks anew and
// lists those whose result differs from the one that is stored beside them; with `--all` also where a function is missing.
// With `--entered` it types each plain formula into its emptied cell, just as the formula bar shows it, and lists those
// that come back with another text or value.
import { globSync, readFileSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { numberToText } from '#formats/number-format/general-text.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { enteredAgain } from './entered-again.ts';
import { type Recalculated, recalculated } from './recalculated.ts';

const all = process.argv.includes('--all');
const files = process.argv
  .slice(2)
  .filter(arg => !arg.startsWith('--'))
  .flatMap(place =>
    statSync(place).isDirectory() ? globSync(join(place, '**/*.{xlsx,xlsm,xltx}')).sort() : [place],
  );

function read<T>(file: string, results: (book: Workbook) => T[]): T[] {
  try {
    return results(parseXlsx(readFileSync(file)));
  } catch (error) {
    console.log(`${relative('.', file)}: ${error instanceof Error ? error.message : error}`);
    return [];
  }
}

const shown = ({ value }: Cell) => (typeof value === 'number' ? numberToText(value) : JSON.stringify(value));

if (process.argv.includes('--entered')) {
  listEntered();
  process.exit();
}

function listEntered(): void {
  let same = 0;
  let typed = 0;
  for (const file of files) {
    for (const { sheet, before, text, now, refusal, equal } of read(file, book => [...enteredAgain(book)])) {
      typed++;
      if (equal) same++;
      else {
        const became = now ? `${now.array ? 'array ' : ''}=${now.formula}, ${shown(now)}` : refusal;
        const place = `${relative('.', file)} ${sheet}!${before.address}`;
        console.log(`${place}: =${before.formula}, ${shown(before)}, shown as ${text}, became ${became}`);
      }
    }
  }
  console.log(`\n${same} of ${typed} plain formulas stay as they are when they are entered again.`);
}

let formulas = 0;
let equal = 0;
const blamed = new Map<string, number>();
for (const file of files) {
  for (const result of read<Recalculated>(file, recalculated)) {
    formulas++;
    if (result.equal) {
      equal++;
      continue;
    }
    const { sheet, stored, now, blame } = result;
    const name = blame ? `${blame.name}${blame.missing ? ' (missing)' : ''}` : 'operators';
    blamed.set(name, (blamed.get(name) ?? 0) + 1);
    if (blame?.missing && !all) continue;
    const formula = stored.formula!.slice(0, 120);
    console.log(
      `${relative('.', file)} ${sheet}!${stored.address}: =${formula} stored ${shown(stored)}, now ${shown(now)} [${name}]`,
    );
  }
}
console.log(
  `\n${equal} of ${formulas} formulas give what is stored (${((equal / formulas) * 100).toFixed(1)} %).`,
);
for (const [name, count] of [...blamed].sort((one, other) => other[1] - one[1]))
  console.log(`${count}\t${name}`);
