// What formulas of reports come to.
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { scalarOf } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { Evaluate } from '#xlsx/pivots/layout/calculated-fields.ts';

/** Calculates what fields of reports say, where no cell can be named. */
export function evaluatorOf(book: Workbook): Evaluate {
  const host = new WorkbookHost(book);
  const site = { sheet: book.sheets[0]!.id, row: 1, column: 1 };
  return formula => {
    const value = scalarOf(evaluateFormulaValue(formula, host, site));
    if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
    return value instanceof FormulaError ? value.code : undefined;
  };
}
