// Formulas of calculated fields and items as people write them: with the names and separators of their region.
import type { FormulaWriting } from '#xlsx/entry/typed-formula.ts';
import { delocalizeFunctionNames, localizeFunctionNames } from '#xlsx/formula/localized/names.ts';
import { delocalizeFormula, formulaSeparators, localizeFormula } from '#xlsx/formula/localized/separators.ts';

/** Names between apostrophes may hold anything, which no formula of a cell does: they are passed over. */
function besideNames(formula: string, change: (formula: string) => string): string {
  const names: string[] = [];
  const masked = formula.replace(/"(?:[^"]|"")*"|'(?:[^']|'')*'/g, text =>
    text.startsWith("'") ? `_name${names.push(text) - 1}_` : text,
  );
  return change(masked).replace(/_name(\d+)_/g, (text, at) => names[Number(at)] ?? text);
}

/** Without its equals sign. */
export const englishFieldFormula = (typed: string, { locale, formulaLanguage }: FormulaWriting): string =>
  besideNames(typed.trim().replace(/^=/, ''), formula =>
    delocalizeFunctionNames(delocalizeFormula(formula, formulaSeparators(locale)), formulaLanguage),
  );

export const shownFieldFormula = (stored: string, { locale, formulaLanguage }: FormulaWriting): string =>
  besideNames(stored, formula =>
    localizeFormula(localizeFunctionNames(formula, formulaLanguage), formulaSeparators(locale)),
  );
