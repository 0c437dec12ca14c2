// Powers, logarithms and the functions of angles.

import { ERR } from '#xlsx/formula/values/errors.ts';
import { binaryScalar } from '#xlsx/formula/values/operators.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionBody, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

/** A function of one number; what isn't finite is #NUM!. */
const of = (compute: (value: number) => number): FunctionBody =>
  scalarFunction(args => numVal(compute(num(args, 0))));

/** One over another function: where that is 0, #DIV/0!. */
const inverseOf = (compute: (value: number) => number): FunctionBody =>
  scalarFunction(args => {
    // The inner value isn't passed through numVal, so it may be infinite: the hyperbolic cosine of
    // 1000 overflows, and its reciprocal is a plain 0 instead of an error.
    const value = compute(num(args, 0));
    // Only an exact 0 is caught, as for the sine or tangent of 0. The cosine of the double nearest
    // to pi / 2 is tiny but not 0, so SEC gives a huge number there.
    if (value === 0) throw ERR.div0;
    return 1 / value;
  });

/**
 * Subtracting from pi / 2 keeps the angle between 0 and pi: -1 gives 3/4 pi, where the arctangent
 * of 1 / value would give -1/4 pi. It also needs no special case for 0, which gives pi / 2.
 */
const acot = (value: number) => Math.PI / 2 - Math.atan(value);

function logarithm(value: number, base: number): number {
  // This test comes before the one for base 1, so a value of 0 with base 1 is #NUM!, not #DIV/0!.
  if (value <= 0 || base <= 0) throw ERR.num;
  // The logarithm of 1 is 0, so the quotient below would be infinite, or not a number for a value
  // of 1.
  if (base === 1) throw ERR.div0;
  // Bases 10 and 2 use their own functions because a quotient of natural logarithms can miss a
  // whole result: for 1000 and base 10 it comes out just below 3.
  if (base === 10) return Math.log10(value);
  // Bases between 0 and 1 work here as well and turn the sign: 8 with base 0.5 is about -3.
  return base === 2 ? Math.log2(value) : Math.log(value) / Math.log(base);
}

/**
 * Entries made with of leave the limits of their domain to the Math functions. Those answer the
 * root of -1 or the arcsine of 2 with NaN and the inverse hyperbolic tangent of 1 with infinity,
 * and numVal makes #NUM! of each. LN and LOG10 return NaN for 0 and below to take the same way.
 * ACOTH needs no test of its own either, since the reciprocal of a value from -1 to 1 falls where
 * Math.atanh has no finite result. POWER hands its numbers to the operator ^, so both follow the
 * same rules.
 */
export const elementaryFunctions: FunctionTable = {
  PI: { args: '', purpose: 'The number pi', family: 'math', body: scalarFunction(() => Math.PI) },
  DEGREES: {
    args: 'angle',
    purpose: 'An angle in degrees',
    family: 'math',
    german: 'GRAD',
    body: of(angle => (angle * 180) / Math.PI),
  },
  RADIANS: {
    args: 'angle',
    purpose: 'An angle in radians',
    family: 'math',
    german: 'BOGENMASS',
    body: of(angle => angle * (Math.PI / 180)),
  },
  SIN: { args: 'number', purpose: 'The sine of an angle', family: 'math', body: of(Math.sin) },
  COS: { args: 'number', purpose: 'The cosine of an angle', family: 'math', body: of(Math.cos) },
  TAN: { args: 'number', purpose: 'The tangent of an angle', family: 'math', body: of(Math.tan) },
  ASIN: {
    args: 'number',
    purpose: 'The angle whose sine is a number',
    family: 'math',
    german: 'ARCSIN',
    body: of(Math.asin),
  },
  ACOS: {
    args: 'number',
    purpose: 'The angle whose cosine is a number',
    family: 'math',
    german: 'ARCCOS',
    body: of(Math.acos),
  },
  ATAN: {
    args: 'number',
    purpose: 'The angle whose tangent is a number',
    family: 'math',
    german: 'ARCTAN',
    body: of(Math.atan),
  },
  ATAN2: {
    args: 'x_num, y_num',
    purpose: 'The angle of a point, seen from the origin',
    family: 'math',
    german: 'ARCTAN2',
    body: scalarFunction(args => {
      const [x, y] = [num(args, 0), num(args, 1)];
      // Math.atan2 would answer 0 for the origin, which has no angle, so that point has to be
      // refused beforehand.
      if (x === 0 && y === 0) throw ERR.div0;
      // The formula names x first and Math.atan2 takes y first. So 1 and 0 give the angle 0, and 0
      // and 1 give pi / 2; points below the x axis get negative angles.
      return Math.atan2(y, x);
    }),
  },
  SINH: {
    args: 'number',
    purpose: 'The hyperbolic sine',
    family: 'math',
    german: 'SINHYP',
    body: of(Math.sinh),
  },
  COSH: {
    args: 'number',
    purpose: 'The hyperbolic cosine',
    family: 'math',
    german: 'COSHYP',
    body: of(Math.cosh),
  },
  TANH: {
    args: 'number',
    purpose: 'The hyperbolic tangent',
    family: 'math',
    german: 'TANHYP',
    body: of(Math.tanh),
  },
  ASINH: {
    args: 'number',
    purpose: 'The inverse hyperbolic sine',
    family: 'math',
    german: 'ARCSINHYP',
    body: of(Math.asinh),
  },
  ACOSH: {
    args: 'number',
    purpose: 'The inverse hyperbolic cosine',
    family: 'math',
    german: 'ARCCOSHYP',
    body: of(Math.acosh),
  },
  ATANH: {
    args: 'number',
    purpose: 'The inverse hyperbolic tangent',
    family: 'math',
    german: 'ARCTANHYP',
    body: of(Math.atanh),
  },
  SEC: {
    args: 'number',
    purpose: 'The secant of an angle',
    family: 'math',
    stored: '_xlfn.',
    body: inverseOf(Math.cos),
  },
  CSC: {
    args: 'number',
    purpose: 'The cosecant of an angle',
    family: 'math',
    german: 'COSEC',
    stored: '_xlfn.',
    body: inverseOf(Math.sin),
  },
  COT: {
    args: 'number',
    purpose: 'The cotangent of an angle',
    family: 'math',
    stored: '_xlfn.',
    body: inverseOf(Math.tan),
  },
  SECH: {
    args: 'number',
    purpose: 'The hyperbolic secant',
    family: 'math',
    german: 'SECHYP',
    stored: '_xlfn.',
    body: inverseOf(Math.cosh),
  },
  CSCH: {
    args: 'number',
    purpose: 'The hyperbolic cosecant',
    family: 'math',
    german: 'COSECHYP',
    stored: '_xlfn.',
    body: inverseOf(Math.sinh),
  },
  COTH: {
    args: 'number',
    purpose: 'The hyperbolic cotangent',
    family: 'math',
    german: 'COTHYP',
    stored: '_xlfn.',
    body: inverseOf(Math.tanh),
  },
  ACOT: {
    args: 'number',
    purpose: 'The angle whose cotangent is a number',
    family: 'math',
    german: 'ARCCOT',
    stored: '_xlfn.',
    body: of(acot),
  },
  ACOTH: {
    args: 'number',
    purpose: 'The inverse hyperbolic cotangent',
    family: 'math',
    german: 'ARCCOTHYP',
    stored: '_xlfn.',
    body: of(value => Math.atanh(1 / value)),
  },
  EXP: { args: 'number', purpose: 'e raised to a power', family: 'math', body: of(Math.exp) },
  LN: {
    args: 'number',
    purpose: 'The natural logarithm',
    family: 'math',
    body: of(value => (value > 0 ? Math.log(value) : Number.NaN)),
  },
  LOG10: {
    args: 'number',
    purpose: 'The common logarithm',
    family: 'math',
    body: of(value => (value > 0 ? Math.log10(value) : Number.NaN)),
  },
  LOG: {
    args: 'number, [base]',
    purpose: 'A logarithm to any base',
    family: 'math',
    body: scalarFunction(args => numVal(logarithm(num(args, 0), num(args, 1, 10)))),
  },
  SQRT: { args: 'number', purpose: 'The square root', family: 'math', german: 'WURZEL', body: of(Math.sqrt) },
  SQRTPI: {
    args: 'number',
    purpose: 'The square root of a number times pi',
    family: 'math',
    german: 'WURZELPI',
    body: of(value => Math.sqrt(value * Math.PI)),
  },
  POWER: {
    args: 'number, power',
    purpose: 'A number raised to a power',
    family: 'math',
    german: 'POTENZ',
    body: scalarFunction(args => binaryScalar('^', num(args, 0), num(args, 1))),
  },
};
