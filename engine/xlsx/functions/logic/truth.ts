// AND, OR and their kin.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { toBool } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { boolean } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

/** The truth values that AND, OR and XOR combine: texts and blanks in cells are passed over. */
function logicals(args: readonly FunctionArgument[]): boolean[] {
  const found: boolean[] = [];
  for (const { value, fromRef } of args) {
    const inCells = value instanceof Arr || fromRef;
    for (const element of value instanceof Arr ? value.data : [value]) {
      if (element instanceof FormulaError) throw element;
      if (inCells && (element === null || typeof element === 'string')) continue;
      found.push(toBool(element));
    }
  }
  if (found.length === 0) throw ERR.value;
  return found;
}

export const truthFunctions: FunctionTable = {
  AND: rangeFunction(1, 255, args => logicals(args).every(Boolean)),
  OR: rangeFunction(1, 255, args => logicals(args).some(Boolean)),
  XOR: rangeFunction(1, 255, args => logicals(args).filter(Boolean).length % 2 === 1),
  NOT: scalarFunction(1, 1, args => !boolean(args, 0)),
  TRUE: scalarFunction(0, 0, () => true),
  FALSE: scalarFunction(0, 0, () => false),
};
