// What kind of value something is.
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, errorNumber, FormulaError } from '#xlsx/formula/values/errors.ts';
import { num, scalar } from '#xlsx/functions/arguments.ts';
import {
  type FunctionSpec,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

/** These look at errors instead of passing them on. */
const is = (test: (value: Scalar) => boolean): FunctionSpec =>
  scalarFunction(1, 1, args => test(scalarOf(args[0].value)));

const isError = (value: Scalar) => value instanceof FormulaError;

function typeNumber(value: FormulaValue): number {
  if (value instanceof Arr) return 64;
  if (value instanceof FormulaError) return 16;
  if (typeof value === 'boolean') return 4;
  return typeof value === 'string' ? 2 : 1;
}

const parity = (odd: boolean) =>
  scalarFunction(1, 1, args => {
    if (typeof args[0].value === 'boolean') throw ERR.value;
    return (Math.abs(Math.trunc(num(args, 0))) % 2 === 1) === odd;
  });

export const kindFunctions: FunctionTable = {
  ISBLANK: is(value => value === null),
  ISNUMBER: is(value => typeof value === 'number'),
  ISTEXT: is(value => typeof value === 'string'),
  ISNONTEXT: is(value => typeof value !== 'string'),
  ISLOGICAL: is(value => typeof value === 'boolean'),
  ISERROR: is(isError),
  ISERR: is(value => isError(value) && value !== ERR.na),
  ISNA: is(value => value === ERR.na),
  ISEVEN: parity(false),
  ISODD: parity(true),
  NA: scalarFunction(0, 0, () => ERR.na),
  N: scalarFunction(1, 1, args => {
    const value = scalar(args, 0);
    return typeof value === 'number' ? value : value === true ? 1 : 0;
  }),
  TYPE: rangeFunction(1, 1, args => typeNumber(args[0].value)),
  'ERROR.TYPE': scalarFunction(1, 1, args => {
    const value = scalarOf(args[0].value);
    if (!(value instanceof FormulaError)) throw ERR.na;
    return errorNumber(value);
  }),
};
