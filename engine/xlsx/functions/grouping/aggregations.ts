// The totals by which GROUPBY and PIVOTBY sum up a group.
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import type { FunctionContext, FunctionTable } from '#xlsx/functions/contract.ts';
import { sumFunctions } from '#xlsx/functions/math/sums.ts';
import { averageFunctions } from '#xlsx/functions/statistics/averages.ts';
import { spreadFunctions } from '#xlsx/functions/statistics/spread.ts';
import { numberedTotals } from './numbered-totals.ts';

/** Those that need no further argument. */
const names = numberedTotals.slice(0, 12);
const functions: FunctionTable = {
  ...sumFunctions,
  ...averageFunctions,
  ...spreadFunctions,
};

/** Those that see other groups, or give texts. */
const otherTotals: ReadonlySet<string> = new Set(['PERCENTOF', 'CONCAT', 'ARRAYTOTEXT']);

export type Aggregation = (cells: readonly Scalar[]) => Scalar;

/**
 * The total that an argument names, by the name of a function or its number. Throws `UnsupportedFormula` for totals that
 * only other programs know; a LAMBDA has become #CALC! on its way here.
 */
export function parseAgg(value: FormulaValue, context: FunctionContext): Aggregation {
  const given = scalarOf(value);
  if (given === ERR.calc) throw new UnsupportedFormula('A total by LAMBDA');
  if (given instanceof FormulaError) throw given;
  const name =
    typeof given === 'number'
      ? names[(Math.trunc(given) > 100 ? Math.trunc(given) - 100 : Math.trunc(given)) - 1]
      : typeof given === 'string'
        ? given
            .trim()
            .toUpperCase()
            .replace(/^_XLFN\./, '')
        : undefined;
  if (name !== undefined && otherTotals.has(name)) throw new UnsupportedFormula(name);
  if (name === undefined || !names.includes(name)) throw ERR.value;
  return cells => {
    try {
      return scalarOf(functions[name].body.run([{ value: Arr.column(cells), fromRef: true }], context));
    } catch (error) {
      if (error instanceof FormulaError) return error;
      throw error;
    }
  };
}
