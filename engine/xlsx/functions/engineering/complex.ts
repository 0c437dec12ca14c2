// The functions of complex numbers.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { array, num, numVal, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { type Complex, complexOf, fmtComplex, type Suffix } from './complex-text.ts';

type Args = readonly FunctionArgument[];

/**
 * The start value of IMPRODUCT and the numerator of the secant and cosecant functions.
 */
const one: Complex = { re: 1, im: 0 };

const add = (a: Complex, b: Complex): Complex => ({ re: a.re + b.re, im: a.im + b.im });
const subtract = (a: Complex, b: Complex): Complex => ({ re: a.re - b.re, im: a.im - b.im });
/**
 * Changes the base of a logarithm: IMLOG2 of 3+4i has the angle 0.927295 times LOG2E 1.442695,
 * which is 1.337804.
 */
const scale = (a: Complex, by: number): Complex => ({ re: a.re * by, im: a.im * by });
const multiply = (a: Complex, b: Complex): Complex => ({
  re: a.re * b.re - a.im * b.im,
  im: a.re * b.im + a.im * b.re,
});

/**
 * Multiplies both numbers by the conjugate of b, which leaves the real number square below the
 * line. For -238+240i over 10+24i, square is 676, the real part 3380 / 676 = 5 and the imaginary
 * part 8112 / 676 = 12.
 */
function divide(a: Complex, b: Complex): Complex {
  const square = b.re * b.re + b.im * b.im;
  // Without this check a zero divisor would give NaN or Infinity. The tangent, cotangent, secant
  // and cosecant functions and their hyperbolic kin divide here as well, so IMCSC(0) ends in this
  // error.
  if (square === 0) throw ERR.num;
  return { re: (a.re * b.re + a.im * b.im) / square, im: (a.im * b.re - a.re * b.im) / square };
}

/**
 * Math.hypot avoids the overflow that squaring large parts by hand would bring.
 */
const size = ({ re, im }: Complex) => Math.hypot(re, im);
/**
 * atan2 takes the imaginary part first and looks at both signs, so the angle lies between -π and π
 * and the quadrant is right.
 */
const angle = ({ re, im }: Complex) => Math.atan2(im, re);
/**
 * The way back from size and angle to the two parts.
 */
const polar = (length: number, turn: number): Complex => ({
  re: length * Math.cos(turn),
  im: length * Math.sin(turn),
});

/**
 * Gives the principal value: the real part is the logarithm of the size, the imaginary part the
 * angle. Zero has no logarithm, and Math.log would return -Infinity for it.
 */
function logarithm(z: Complex): Complex {
  if (size(z) === 0) throw ERR.num;
  return { re: Math.log(size(z)), im: angle(z) };
}

/**
 * Raises the size to the exponent and multiplies the angle by it. 2+3i to the power 3 has the size
 * 13 ** 1.5, about 46.87, and comes to about -46+9i. The way through cosine and sine leaves
 * rounding in the last digits, even for whole exponents.
 */
function power(z: Complex, exponent: number): Complex {
  if (size(z) > 0) return polar(size(z) ** exponent, angle(z) * exponent);
  // Zero has no angle to turn, so it is handled apart: to the power 0 or a negative one it is an
  // error, to a positive one it stays zero.
  if (exponent <= 0) throw ERR.num;
  return z;
}

/**
 * Splits the sine of a sum into real functions of each part. For a large imaginary part cosh and
 * sinh overflow to Infinity, which fmtComplex then refuses with ERR.num.
 */
const sine = ({ re, im }: Complex): Complex => ({
  re: Math.sin(re) * Math.cosh(im),
  im: Math.cos(re) * Math.sinh(im),
});
/**
 * The added 0 turns a negative zero into a plain one. For the real number 1 the imaginary part is
 * -0.84 * 0, which is -0, and -0 + 0 is 0.
 */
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
  // Real numbers carry no letter and fit with either one, so IMSUM("3+4i","5-3i",1) is allowed.
  const given = suffixes.filter(suffix => suffix !== undefined);
  if (new Set(given).size > 1) throw ERR.value;
  // Undefined when no number had a letter; fmtComplex then falls back to "i".
  return given[0];
}

/**
 * Body for functions of one complex number: the text is parsed, changed and written again with the
 * letter it came with.
 */
const of = (change: (z: Complex) => Complex): FunctionBody =>
  scalarFunction(args => {
    const { value, suffix } = complexOf(args[0].value);
    return fmtComplex(change(value), suffix);
  });

/**
 * Body for functions of two complex numbers.
 */
const ofTwo = (combine: (a: Complex, b: Complex) => Complex): FunctionBody =>
  scalarFunction(args => {
    const [a, b] = [complexOf(args[0].value), complexOf(args[1].value)];
    // The combination runs before the letters are compared, so its error wins: IMDIV("i","0j")
    // fails for the zero divisor and not for the mixed letters.
    return fmtComplex(combine(a.value, b.value), sharedSuffix([a.suffix, b.suffix]));
  });

/** Blank cells of a range don't count. */
const ofAll = (start: Complex, combine: (a: Complex, b: Complex) => Complex): FunctionBody =>
  rangeFunction((args: Args) => {
    // Gathers the values of all arguments, whether single or ranges, into one list. Only null is
    // dropped; any other value must parse as a complex number or the whole function fails.
    const numbers = args.flatMap((_, index) =>
      array(args, index)
        .data.filter(value => value !== null)
        .map(complexOf),
    );
    // Starting from the neutral value means that a range of blank cells gives that value: 0 for
    // IMSUM, 1 for IMPRODUCT. The product of 3+4i and 5-3i has the parts 15 + 12 = 27 and -9 + 20
    // = 11.
    const result = numbers.reduce((total, { value }) => combine(total, value), start);
    return fmtComplex(result, sharedSuffix(numbers.map(({ suffix }) => suffix)));
  });

/**
 * Body for functions that answer with a plain number instead of a text, so the letter is dropped.
 */
const tell = (measure: (z: Complex) => number): FunctionBody =>
  scalarFunction(args => numVal(measure(complexOf(args[0].value).value)));

export const complexFunctions: FunctionTable = {
  COMPLEX: {
    args: 'real_num, i_num, [suffix]',
    purpose: 'A complex number of its two parts',
    family: 'engineering',
    german: 'KOMPLEXE',
    body: scalarFunction(args => {
      // An empty suffix counts like an omitted one.
      const suffix = text(args, 2, 'i') || 'i';
      // Only the small letters pass; "I" and "J" are refused like "k".
      if (suffix !== 'i' && suffix !== 'j') throw ERR.value;
      // The letter shows only where the imaginary part isn't zero: COMPLEX(3,0) is "3".
      return fmtComplex({ re: num(args, 0), im: num(args, 1) }, suffix);
    }),
  },
  IMREAL: {
    args: 'inumber',
    purpose: 'The real part of a complex number',
    family: 'engineering',
    german: 'IMREALTEIL',
    body: tell(({ re }) => re),
  },
  IMAGINARY: {
    args: 'inumber',
    purpose: 'The imaginary part of a complex number',
    family: 'engineering',
    german: 'IMAGINÄRTEIL',
    body: tell(({ im }) => im),
  },
  IMABS: {
    args: 'inumber',
    purpose: 'The size of a complex number',
    family: 'engineering',
    body: tell(size),
  },
  IMARGUMENT: {
    args: 'inumber',
    purpose: 'The angle of a complex number',
    family: 'engineering',
    body: tell(z => {
      // atan2 would quietly answer 0 for zero, which has no angle, so the error is thrown here.
      if (size(z) === 0) throw ERR.div0;
      return angle(z);
    }),
  },
  IMCONJUGATE: {
    args: 'inumber',
    purpose: 'The conjugate of a complex number',
    family: 'engineering',
    german: 'IMKONJUGIERTE',
    body: of(({ re, im }) => ({ re, im: -im + 0 })),
  },
  IMSUM: {
    args: 'inumber1, [inumber2], …',
    purpose: 'The sum of complex numbers',
    family: 'engineering',
    german: 'IMSUMME',
    body: ofAll({ re: 0, im: 0 }, add),
  },
  IMPRODUCT: {
    args: 'inumber1, [inumber2], …',
    purpose: 'The product of complex numbers',
    family: 'engineering',
    german: 'IMPRODUKT',
    body: ofAll(one, multiply),
  },
  IMSUB: {
    args: 'inumber1, inumber2',
    purpose: 'The difference of two complex numbers',
    family: 'engineering',
    body: ofTwo(subtract),
  },
  IMDIV: {
    args: 'inumber1, inumber2',
    purpose: 'One complex number over another',
    family: 'engineering',
    body: ofTwo(divide),
  },
  IMPOWER: {
    args: 'inumber, number',
    purpose: 'A complex number raised to a power',
    family: 'engineering',
    german: 'IMAPOTENZ',
    body: scalarFunction(args => {
      // The exponent is an ordinary number in the second argument, so neither of the shared bodies
      // for one or two complex numbers fits.
      const { value, suffix } = complexOf(args[0].value);
      return fmtComplex(power(value, num(args, 1)), suffix);
    }),
  },
  IMSQRT: {
    args: 'inumber',
    purpose: 'The square root of a complex number',
    family: 'engineering',
    german: 'IMWURZEL',
    body: of(z => power(z, 0.5)),
  },
  IMEXP: {
    args: 'inumber',
    purpose: 'e raised to a complex number',
    family: 'engineering',
    body: of(({ re, im }) => polar(Math.exp(re), im)),
  },
  IMLN: {
    args: 'inumber',
    purpose: 'The natural logarithm of a complex number',
    family: 'engineering',
    body: of(logarithm),
  },
  IMLOG10: {
    args: 'inumber',
    purpose: 'The common logarithm of a complex number',
    family: 'engineering',
    body: of(z => scale(logarithm(z), Math.LOG10E)),
  },
  IMLOG2: {
    args: 'inumber',
    purpose: 'The binary logarithm of a complex number',
    family: 'engineering',
    body: of(z => scale(logarithm(z), Math.LOG2E)),
  },
  IMSIN: { args: 'inumber', purpose: 'The sine of a complex number', family: 'engineering', body: of(sine) },
  IMCOS: {
    args: 'inumber',
    purpose: 'The cosine of a complex number',
    family: 'engineering',
    body: of(cosine),
  },
  IMTAN: {
    args: 'inumber',
    purpose: 'The tangent of a complex number',
    family: 'engineering',
    stored: '_xlfn.',
    body: of(z => divide(sine(z), cosine(z))),
  },
  IMCOT: {
    args: 'inumber',
    purpose: 'The cotangent of a complex number',
    family: 'engineering',
    stored: '_xlfn.',
    body: of(z => divide(cosine(z), sine(z))),
  },
  IMSEC: {
    args: 'inumber',
    purpose: 'The secant of a complex number',
    family: 'engineering',
    stored: '_xlfn.',
    body: of(z => divide(one, cosine(z))),
  },
  IMCSC: {
    args: 'inumber',
    purpose: 'The cosecant of a complex number',
    family: 'engineering',
    german: 'IMCOSEC',
    stored: '_xlfn.',
    body: of(z => divide(one, sine(z))),
  },
  IMSINH: {
    args: 'inumber',
    purpose: 'The hyperbolic sine of a complex number',
    family: 'engineering',
    german: 'IMSINHYP',
    stored: '_xlfn.',
    body: of(hyperbolicSine),
  },
  IMCOSH: {
    args: 'inumber',
    purpose: 'The hyperbolic cosine of a complex number',
    family: 'engineering',
    german: 'IMCOSHYP',
    stored: '_xlfn.',
    body: of(hyperbolicCosine),
  },
  IMSECH: {
    args: 'inumber',
    purpose: 'The hyperbolic secant of a complex number',
    family: 'engineering',
    german: 'IMSECHYP',
    stored: '_xlfn.',
    body: of(z => divide(one, hyperbolicCosine(z))),
  },
  IMCSCH: {
    args: 'inumber',
    purpose: 'The hyperbolic cosecant of a complex number',
    family: 'engineering',
    german: 'IMCOSECHYP',
    stored: '_xlfn.',
    body: of(z => divide(one, hyperbolicSine(z))),
  },
};
