// Powers, logarithms and the functions of angles.
import { binaryScalar } from '#xlsx/formula/operators/values.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionSpec, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

/** A function of one number; what isn't finite is #NUM!. */
const of = (compute: (value: number) => number): FunctionSpec =>
  scalarFunction(1, 1, args => numVal(compute(num(args, 0))));

/** One over another function: where that is 0, #DIV/0!. */
const inverseOf = (compute: (value: number) => number): FunctionSpec =>
  scalarFunction(1, 1, args => {
    const value = compute(num(args, 0));
    if (value === 0) throw ERR.div0;
    return 1 / value;
  });

const acot = (value: number) => Math.PI / 2 - Math.atan(value);

function logarithm(value: number, base: number): number {
  if (value <= 0 || base <= 0) throw ERR.num;
  if (base === 1) throw ERR.div0;
  if (base === 10) return Math.log10(value);
  return base === 2 ? Math.log2(value) : Math.log(value) / Math.log(base);
}

export const elementaryFunctions: FunctionTable = {
  PI: scalarFunction(0, 0, () => Math.PI),
  DEGREES: of(angle => (angle * 180) / Math.PI),
  RADIANS: of(angle => angle * (Math.PI / 180)),
  SIN: of(Math.sin),
  COS: of(Math.cos),
  TAN: of(Math.tan),
  ASIN: of(Math.asin),
  ACOS: of(Math.acos),
  ATAN: of(Math.atan),
  ATAN2: scalarFunction(2, 2, args => {
    const [x, y] = [num(args, 0), num(args, 1)];
    if (x === 0 && y === 0) throw ERR.div0;
    return Math.atan2(y, x);
  }),
  SINH: of(Math.sinh),
  COSH: of(Math.cosh),
  TANH: of(Math.tanh),
  ASINH: of(Math.asinh),
  ACOSH: of(Math.acosh),
  ATANH: of(Math.atanh),
  SEC: inverseOf(Math.cos),
  CSC: inverseOf(Math.sin),
  COT: inverseOf(Math.tan),
  SECH: inverseOf(Math.cosh),
  CSCH: inverseOf(Math.sinh),
  COTH: inverseOf(Math.tanh),
  ACOT: of(acot),
  ACOTH: of(value => Math.atanh(1 / value)),
  EXP: of(Math.exp),
  LN: of(value => (value > 0 ? Math.log(value) : Number.NaN)),
  LOG10: of(value => (value > 0 ? Math.log10(value) : Number.NaN)),
  LOG: scalarFunction(1, 2, args => numVal(logarithm(num(args, 0), num(args, 1, 10)))),
  SQRT: of(Math.sqrt),
  SQRTPI: of(value => Math.sqrt(value * Math.PI)),
  POWER: scalarFunction(2, 2, args => binaryScalar('^', num(args, 0), num(args, 1))),
};
