// What a workbook's formulas read of another one, wherever they stand.
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type LinkedReference, linkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { mayReach, reachedReferences } from './reached.ts';

/** By the number of the link, as the other workbook would say it. */
export type WantedReferences = ReadonlyMap<number, ReadonlySet<string>>;

/** Formulas of cells, names, charts, rules and controls. Nothing is changed. */
export const wantedReferences = (step: WorkbookStep): WantedReferences =>
  new Map(
    [...allWanted(step)].flatMap(([book, texts]) => (/^\d+$/.test(book) ? [[Number(book), texts]] : [])),
  );

/** The same of workbooks that formulas name by their whole address: there is no link to them. */
export const wantedByAddress = (step: WorkbookStep): ReadonlyMap<string, ReadonlySet<string>> =>
  new Map([...allWanted(step)].filter(([book]) => !/^\d+$/.test(book)));

/** By what stands in the brackets. */
function allWanted(step: WorkbookStep): ReadonlyMap<string, ReadonlySet<string>> {
  const wanted = new Map<string, Set<string>>();
  const seen = new Set<string>();
  const want = ({ book, text }: LinkedReference) => {
    const texts = wanted.get(book) ?? new Set<string>();
    wanted.set(book, texts.add(text));
  };
  const look = (formula: string) => {
    if (!formula.includes('[') || seen.has(formula)) return;
    seen.add(formula);
    for (const each of readable(formula)) want(each);
  };
  for (const { id, cells } of step.book.sheets)
    cells.forEachFormula(({ formula = '', row, column }) => {
      look(formula);
      if (!mayReach(formula)) return;
      for (const each of reachedReferences(formula, step.book, { sheet: id, row, column })) want(each);
    });
  for (const { formula } of step.book.names) look(formula);
  rewriteStoredFormulas(step, '[', formula => {
    look(formula);
    return formula;
  });
  return wanted;
}

/** Nothing for a formula that can't be read. */
export function readable(formula: string): readonly LinkedReference[] {
  try {
    return linkedReferences(formula);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return [];
    throw error;
  }
}
