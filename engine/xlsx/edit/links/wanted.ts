// What a workbook's formulas read of another one, wherever they stand.
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { linkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';

/** By the number of the link, as the other workbook would say it. */
export type WantedReferences = ReadonlyMap<number, ReadonlySet<string>>;

/** Formulas of cells, names, charts, rules and controls. Nothing is changed. */
export function wantedReferences(step: WorkbookStep): WantedReferences {
  const wanted = new Map<number, Set<string>>();
  const seen = new Set<string>();
  const look = (formula: string) => {
    if (!formula.includes('[') || seen.has(formula)) return;
    seen.add(formula);
    for (const { book, text } of readable(formula)) {
      const texts = wanted.get(Number(book)) ?? new Set<string>();
      wanted.set(Number(book), texts.add(text));
    }
  };
  for (const { cells } of step.book.sheets) cells.forEachFormula(({ formula = '' }) => look(formula));
  for (const { formula } of step.book.names) look(formula);
  rewriteStoredFormulas(step, '[', formula => {
    look(formula);
    return formula;
  });
  return wanted;
}

function readable(formula: string) {
  try {
    return linkedReferences(formula);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return [];
    throw error;
  }
}
