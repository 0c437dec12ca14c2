// GETPIVOTDATA names the fields of a report by texts, which follow when fields get other names.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, lex } from '#xlsx/formula/language/tokenize.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';

/** In formulas that ask a report on one of the caches. `renamed` has the old names in small letters. */
export function renameAskedFields(
  step: WorkbookStep,
  caches: ReadonlySet<string>,
  renamed: ReadonlyMap<string, string>,
): void {
  const isAsked = ({ sheet: prefix, start }: FormulaReference, home: Sheet | undefined) => {
    const sheet = prefix === undefined ? home : sheetNamed(step.book, prefixSheets(prefix)[0] ?? '');
    const report = sheet && reportAt(step.book, sheet, start.row ?? 1, start.column ?? 1);
    return report?.cache !== undefined && caches.has(report.cache);
  };
  rewriteFormulas(step, (formula, home) => {
    if (!/GETPIVOTDATA\(/i.test(formula)) return formula;
    try {
      return renamedIn(formula, renamed, reference => isAsked(reference, home));
    } catch (error) {
      if (error instanceof FormulaSyntaxError) return formula;
      throw error;
    }
  });
}

function renamedIn(
  formula: string,
  renamed: ReadonlyMap<string, string>,
  isAsked: (report: FormulaReference) => boolean,
): string {
  const { tokens, references } = lex(formula);
  /** The calls around a token: which argument it is in, and whether they ask one of the reports. */
  const calls: { argument: number; readonly asks: boolean }[] = [];
  const next = tokens.map((token, at) => {
    const { type, text } = token;
    const call = calls.at(-1);
    if (text === '(') {
      const report = references.find((reference, place) => place > at && reference !== undefined);
      const isCall = tokens[at - 1]?.text.toUpperCase() === 'GETPIVOTDATA';
      calls.push({ argument: 0, asks: isCall && report !== undefined && isAsked(report) });
    } else if (text === ')') calls.pop();
    else if (type === 'comma' && call) call.argument++;
    // A value field, the report, and then pairs of a field and its item.
    if (type !== 'string' || !call?.asks || call.argument % 2 > 0) return token;
    const now = renamed.get(text.slice(1, -1).replaceAll('""', '"').toLowerCase());
    return now === undefined ? token : { type, text: `"${now.replaceAll('"', '""')}"` };
  });
  return joinTokens(next);
}
