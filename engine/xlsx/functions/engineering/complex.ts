// The functions of complex numbers.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { array, num, numVal, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionSpec,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { type Complex, complexOf, fmtComplex, type Suffix } from './complex-text.ts';

type Args = readonly FunctionArgument[];

const one: Complex = { re: 1, im: 0 };

const add = (a: Complex, b: Complex): Complex => ({ re: a.re + b.re, im: a.im + b.im });
const subtract = (a: Complex, b: Complex): Complex => ({ re: a.re - b.re, im: a.im - b.im });
const scale = (a: Complex, by: number): Complex => ({ re: a.re * by, im: a.im * by });
const multiply = (a: Complex, b: Complex): Complex => ({
  re: a.re * b.re - a.im * b.im,
  im: a.re * b.im + a.im * b.re,
});

function divide(a: Complex, b: Complex): Complex {
  const square = b.re * b.re + b.im * b.im;
  if (square === 0) throw ERR.num;
  return { re: (a.re * b.re + a.im * b.im) / square, im: (a.im * b.re - a.re * b.im) / square };
}

const size = ({ re, im }: Complex) => Math.hypot(re, im);
const angle = ({ re, im }: Complex) => Math.atan2(im, re);
const polar = (length: number, turn: number): Complex => ({
  re: length * Math.cos(turn),
  im: length * Math.sin(turn),
});

function logarithm(z: Complex): Complex {
  if (size(z) === 0) throw ERR.num;
  return { re: Math.log(size(z)), im: angle(z) };
}

function power(z: Complex, exponent: number): Complex {
  if (size(z) > 0) return polar(size(z) ** exponent, angle(z) * exponent);
  if (exponent <= 0) throw ERR.num;
  return z;
}

const sine = ({ re, im }: Complex): Complex => ({
  re: Math.sin(re) * Math.cosh(im),
  im: Math.cos(re) * Math.sinh(im),
});
const cosine = ({ re, im }: Complex): Complex => ({
  re: Math.cos(re) * Math.cosh(im),
  im: -Math.sin(re) * Math.sinh(im) + 0,
});
const hyperbolicSine = ({ re, im }: Complex): Complex => ({
  re: Math.sinh(re) * Math.cos(im),
  im: Math.cosh(re) * Math.sin(im),
});
const hyperbolicCosine = ({ re, im }: Complex): Complex => ({
  re: Math.cosh(re) * Math.cos(im),
  im: Math.sinh(re) * Math.sin(im),
});

/** Numbers with "i" and "j" can't be combined. */
function sharedSuffix(suffixes: readonly Suffix[]): Suffix {
  const given = suffixes.filter(suffix => suffix !== undefined);
  if (new Set(given).size > 1) throw ERR.value;
  return given[0];
}

const of = (change: (z: Complex) => Complex): FunctionSpec =>
  scalarFunction(1, 1, args => {
    const { value, suffix } = complexOf(args[0].value);
    return fmtComplex(change(value), suffix);
  });

const ofTwo = (combine: (a: Complex, b: Complex) => Complex): FunctionSpec =>
  scalarFunction(2, 2, args => {
    const [a, b] = [complexOf(args[0].value), complexOf(args[1].value)];
    return fmtComplex(combine(a.value, b.value), sharedSuffix([a.suffix, b.suffix]));
  });

/** Blank cells of a range don't count. */
const ofAll = (start: Complex, combine: (a: Complex, b: Complex) => Complex): FunctionSpec =>
  rangeFunction(1, 255, (args: Args) => {
    const numbers = args.flatMap((_, index) =>
      array(args, index)
        .data.filter(value => value !== null)
        .map(complexOf),
    );
    const result = numbers.reduce((total, { value }) => combine(total, value), start);
    return fmtComplex(result, sharedSuffix(numbers.map(({ suffix }) => suffix)));
  });

const tell = (measure: (z: Complex) => number): FunctionSpec =>
  scalarFunction(1, 1, args => numVal(measure(complexOf(args[0].value).value)));

export const complexFunctions: FunctionTable = {
  COMPLEX: scalarFunction(2, 3, args => {
    const suffix = text(args, 2, 'i') || 'i';
    if (suffix !== 'i' && suffix !== 'j') throw ERR.value;
    return fmtComplex({ re: num(args, 0), im: num(args, 1) }, suffix);
  }),
  IMREAL: tell(({ re }) => re),
  IMAGINARY: tell(({ im }) => im),
  IMABS: tell(size),
  IMARGUMENT: tell(z => {
    if (size(z) === 0) throw ERR.div0;
    return angle(z);
  }),
  IMCONJUGATE: of(({ re, im }) => ({ re, im: -im + 0 })),
  IMSUM: ofAll({ re: 0, im: 0 }, add),
  IMPRODUCT: ofAll(one, multiply),
  IMSUB: ofTwo(subtract),
  IMDIV: ofTwo(divide),
  IMPOWER: scalarFunction(2, 2, args => {
    const { value, suffix } = complexOf(args[0].value);
    return fmtComplex(power(value, num(args, 1)), suffix);
  }),
  IMSQRT: of(z => power(z, 0.5)),
  IMEXP: of(({ re, im }) => polar(Math.exp(re), im)),
  IMLN: of(logarithm),
  IMLOG10: of(z => scale(logarithm(z), Math.LOG10E)),
  IMLOG2: of(z => scale(logarithm(z), Math.LOG2E)),
  IMSIN: of(sine),
  IMCOS: of(cosine),
  IMTAN: of(z => divide(sine(z), cosine(z))),
  IMCOT: of(z => divide(cosine(z), sine(z))),
  IMSEC: of(z => divide(one, cosine(z))),
  IMCSC: of(z => divide(one, sine(z))),
  IMSINH: of(hyperbolicSine),
  IMCOSH: of(hyperbolicCosine),
  IMSECH: of(z => divide(one, hyperbolicCosine(z))),
  IMCSCH: of(z => divide(one, hyperbolicSine(z))),
};
