// The distributions behind tests of samples: Student's t, chi-square and F.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { lnBeta, lnGamma } from '#xlsx/functions/math/special/gamma.ts';
import { regIncBeta } from '#xlsx/functions/math/special/incomplete-beta.ts';
import { gammaUpper, regGammaP } from '#xlsx/functions/math/special/incomplete-gamma.ts';
import { invert } from '#xlsx/functions/math/special/root-finder.ts';
import {
  studentCumulative,
  studentTPdf,
  studentTUpperFromSquare,
} from '#xlsx/functions/math/special/student-t.ts';
import { dfArg, shareArg } from './arguments.ts';

const upward = { low: 0, high: 1, highest: 1e300 };

/** The t above which lies that share, of one tail. */
const studentQuantile = (tail: number, freedom: number) =>
  tail === 0.5 ? 0 : invert(t => studentTUpperFromSquare(t * t, freedom), tail, upward);

const studentBothTails = scalarFunction(2, 2, args =>
  numVal(studentQuantile(shareArg(args, 0, 'to 1') / 2, dfArg(args, 1))),
);

const notNegative = (value: number): number => {
  if (!(value >= 0)) throw ERR.num;
  return value;
};

export const chiSqUpper = (x: number, freedom: number) => gammaUpper(freedom / 2, x / 2);

const chiSquareRight = scalarFunction(2, 2, args => chiSqUpper(notNegative(num(args, 0)), dfArg(args, 1)));
const chiSquareRightInverse = scalarFunction(2, 2, args => {
  const [share, freedom] = [shareArg(args, 0, 'to 1'), dfArg(args, 1)];
  return numVal(invert(x => chiSqUpper(x, freedom), share, upward));
});

function chiSquareDensity(x: number, freedom: number): number {
  if (x > 0) {
    const half = freedom / 2;
    return Math.exp((half - 1) * Math.log(x) - x / 2 - half * Math.LN2 - lnGamma(half));
  }
  if (freedom < 2) throw ERR.num;
  return freedom === 2 ? 0.5 : 0;
}

export function fisherUpper(x: number, one: number, other: number): number {
  const sum = one * x + other;
  return regIncBeta(other / sum, other / 2, one / 2, (one * x) / sum);
}

function fisherLower(x: number, one: number, other: number): number {
  const sum = one * x + other;
  return regIncBeta((one * x) / sum, one / 2, other / 2, other / sum);
}

function fisherDensity(x: number, one: number, other: number): number {
  if (x === 0) {
    if (one < 2) throw ERR.num;
    return one === 2 ? 1 : 0;
  }
  const [a, b] = [one / 2, other / 2];
  const power = a * Math.log(one / other) + (a - 1) * Math.log(x) - (a + b) * Math.log1p((one * x) / other);
  return Math.exp(power - lnBeta(a, b));
}

const fisherRight = scalarFunction(3, 3, args =>
  fisherUpper(notNegative(num(args, 0)), dfArg(args, 1), dfArg(args, 2)),
);
const fisherInverse = (share: typeof fisherUpper, ends: 'from 0' | 'to 1') =>
  scalarFunction(3, 3, args => {
    const [wanted, one, other] = [shareArg(args, 0, ends), dfArg(args, 1), dfArg(args, 2)];
    return numVal(invert(x => share(x, one, other), wanted, upward));
  });

export const sampleDistributions: FunctionTable = {
  'T.DIST': scalarFunction(3, 3, args => {
    const [t, freedom] = [num(args, 0), dfArg(args, 1)];
    return boolean(args, 2) ? studentCumulative(t, freedom) : studentTPdf(t, freedom);
  }),
  'T.DIST.RT': scalarFunction(2, 2, args => studentCumulative(-num(args, 0), dfArg(args, 1))),
  'T.DIST.2T': scalarFunction(2, 2, args => {
    const t = notNegative(num(args, 0));
    return studentTUpperFromSquare(t * t, dfArg(args, 1)) * 2;
  }),
  TDIST: scalarFunction(3, 3, args => {
    const [t, freedom, tails] = [notNegative(num(args, 0)), dfArg(args, 1), int(args, 2)];
    if (tails !== 1 && tails !== 2) throw ERR.num;
    return studentTUpperFromSquare(t * t, freedom) * tails;
  }),
  'T.INV': scalarFunction(2, 2, args => {
    const [share, freedom] = [shareArg(args, 0, 'open'), dfArg(args, 1)];
    const quantile = numVal(studentQuantile(Math.min(share, 1 - share), freedom));
    return share < 0.5 ? -quantile : quantile;
  }),
  'T.INV.2T': studentBothTails,
  TINV: studentBothTails,
  'CHISQ.DIST': scalarFunction(3, 3, args => {
    const [x, freedom] = [notNegative(num(args, 0)), dfArg(args, 1)];
    return boolean(args, 2) ? regGammaP(freedom / 2, x / 2) : chiSquareDensity(x, freedom);
  }),
  'CHISQ.DIST.RT': chiSquareRight,
  CHIDIST: chiSquareRight,
  'CHISQ.INV': scalarFunction(2, 2, args => {
    const [share, freedom] = [shareArg(args, 0, 'from 0'), dfArg(args, 1)];
    return numVal(invert(x => regGammaP(freedom / 2, x / 2), share, upward));
  }),
  'CHISQ.INV.RT': chiSquareRightInverse,
  CHIINV: chiSquareRightInverse,
  'F.DIST': scalarFunction(4, 4, args => {
    const [x, one, other] = [notNegative(num(args, 0)), dfArg(args, 1), dfArg(args, 2)];
    return boolean(args, 3) ? fisherLower(x, one, other) : fisherDensity(x, one, other);
  }),
  'F.DIST.RT': fisherRight,
  FDIST: fisherRight,
  'F.INV': fisherInverse(fisherLower, 'from 0'),
  'F.INV.RT': fisherInverse(fisherUpper, 'to 1'),
  FINV: fisherInverse(fisherUpper, 'to 1'),
};
