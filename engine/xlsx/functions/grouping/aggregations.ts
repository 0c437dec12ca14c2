// The totals by which GROUPBY and PIVOTBY sum up a group.
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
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

export type Aggregation = (cells: readonly Scalar[]) => Scalar;

/** The total that an argument names, by the name of a function or its number. */
export function parseAgg(value: FormulaValue, context: FunctionContext): Aggregation {
  const given = scalarOf(value);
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
