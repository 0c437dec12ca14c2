// Runs a worksheet function: checks the number of its arguments, and runs it element by element where an array stands
// in place of a single value.

import { Arr, type FormulaValue, MAX_CELLS, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { numberValue } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import type { FunctionArgument, FunctionContext, FunctionSpec } from '#xlsx/functions/contract.ts';

const mostArguments = 255;

/** Whether the function wants a single value at that position. */
export function isScalarArg({ scalar }: FunctionSpec, index: number): boolean {
  return scalar.length > 0 && scalar[Math.min(index, scalar.length - 1)];
}

/** The function's value. Errors that it throws are its result, in arrays each element's own. */
export function call(
  spec: FunctionSpec,
  args: readonly FunctionArgument[],
  context: FunctionContext,
): FormulaValue {
  if (args.length < spec.min || args.length > spec.max || args.length > mostArguments) return ERR.value;
  let rows = 0;
  let columns = 0;
  for (let index = 0; index < args.length; index++) {
    const { value } = args[index];
    if (value instanceof Arr && isScalarArg(spec, index)) {
      rows = Math.max(rows, value.rows);
      columns = Math.max(columns, value.cols);
    }
  }
  if (rows === 0) return run(spec, args, context);
  if (rows * columns > MAX_CELLS) return ERR.num;
  const data: Scalar[] = [];
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const each = args.map(
        (arg, index): FunctionArgument =>
          arg.value instanceof Arr && isScalarArg(spec, index)
            ? { value: arg.value.getBroadcast(row, column), fromRef: arg.fromRef }
            : arg,
      );
      data.push(scalarOf(run(spec, each, context)));
    }
  }
  return rows * columns === 1 ? data[0] : new Arr(rows, columns, data);
}

function run(spec: FunctionSpec, args: readonly FunctionArgument[], context: FunctionContext): FormulaValue {
  try {
    const value = spec.run(args, context);
    return typeof value === 'number' ? numberValue(value) : value;
  } catch (error) {
    if (error instanceof FormulaError) return error;
    throw error;
  }
}
