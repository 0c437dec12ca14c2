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

/**
 * The bounds shared by the searches in this file. They start at 0 because the quantiles sought are
 * never negative; T.INV adds its sign afterwards.
 */
const upward = { low: 0, high: 1, highest: 1e300 };

/** The t above which lies that share, of one tail. */
const studentQuantile = (tail: number, freedom: number) =>
  tail === 0.5 ? 0 : invert(t => studentTUpperFromSquare(t * t, freedom), tail, upward);

/**
 * The share covers both tails, so half of it goes to the one-tailed quantile: 0.05 with 10 degrees
 * of freedom searches for a tail of 0.025 and finds 2.228. A share of 1 becomes a tail of 0.5,
 * which is answered with 0 without a search.
 */
const studentBothTails = scalarFunction(args =>
  numVal(studentQuantile(shareArg(args, 0, 'to 1') / 2, dfArg(args, 1))),
);

const notNegative = (value: number): number => {
  // Written as a negated comparison so that NaN is refused along with negative numbers.
  if (!(value >= 0)) throw ERR.num;
  return value;
};

/**
 * Chi-square is a gamma distribution with half the degrees of freedom as its shape and x halved.
 * With 2 degrees this is e^(-x / 2), so x = 5.991 gives 0.05. CHISQ.TEST uses it too.
 */
export const chiSqUpper = (x: number, freedom: number) => gammaUpper(freedom / 2, x / 2);

const chiSquareRight = scalarFunction(args => chiSqUpper(notNegative(num(args, 0)), dfArg(args, 1)));
const chiSquareRightInverse = scalarFunction(args => {
  const [share, freedom] = [shareArg(args, 0, 'to 1'), dfArg(args, 1)];
  // This share falls as x grows, while the one in CHISQ.INV rises; `invert` is used in both
  // directions.
  return numVal(invert(x => chiSqUpper(x, freedom), share, upward));
});

/**
 * The callers' check leaves only x ≥ 0, so what falls past the first branch is x = 0, where the
 * logarithm can't be taken.
 */
function chiSquareDensity(x: number, freedom: number): number {
  if (x > 0) {
    const half = freedom / 2;
    // The factors are added up as logarithms, because the gamma function alone would overflow at
    // 400 degrees of freedom, though the density is an ordinary number. With x = 2 and 2 degrees
    // the exponent is -1 - ln 2, which gives 0.184.
    return Math.exp((half - 1) * Math.log(x) - x / 2 - half * Math.LN2 - lnGamma(half));
  }
  // At 0 the density is infinite below 2 degrees of freedom, exactly 0.5 at 2 and 0 above.
  if (freedom < 2) throw ERR.num;
  return freedom === 2 ? 0.5 : 0;
}

/**
 * The upper tail as an incomplete beta function. The last argument is the complement of the first,
 * worked out from its own quotient rather than as 1 minus the other, which would lose digits near
 * 1. With 2 and 2 degrees of freedom and x = 3, the sum is 8 and the tail 2 / 8 = 0.25.
 */
export function fisherUpper(x: number, one: number, other: number): number {
  const sum = one * x + other;
  return regIncBeta(other / sum, other / 2, one / 2, (one * x) / sum);
}

/**
 * The mirror image of `fisherUpper`, with both the quotients and the shapes swapped. The example
 * there gives 6 / 8 = 0.75 here. Having both keeps a small tail on either side from being computed
 * as a difference from 1.
 */
function fisherLower(x: number, one: number, other: number): number {
  const sum = one * x + other;
  return regIncBeta((one * x) / sum, one / 2, other / 2, other / sum);
}

function fisherDensity(x: number, one: number, other: number): number {
  // Handled apart since ln 0 is infinite. As with chi-square, the density at 0 depends on the
  // degrees of freedom, here on the first: infinite below 2, 1 at 2 and 0 above.
  if (x === 0) {
    if (one < 2) throw ERR.num;
    return one === 2 ? 1 : 0;
  }
  const [a, b] = [one / 2, other / 2];
  // Again a sum of logarithms against overflow; log1p keeps the digits when one · x / other is
  // tiny. With 2 and 2 degrees and x = 1 this is -2 · ln 2, and the density 0.25.
  const power = a * Math.log(one / other) + (a - 1) * Math.log(x) - (a + b) * Math.log1p((one * x) / other);
  return Math.exp(power - lnBeta(a, b));
}

const fisherRight = scalarFunction(args =>
  fisherUpper(notNegative(num(args, 0)), dfArg(args, 1), dfArg(args, 2)),
);
/**
 * `share` says which tail is inverted, and `ends` has to match it. The quantile is 0 where the
 * lower share is 0 or the upper share is 1; at the opposite ends it is infinite. So `fisherLower`
 * goes with 'from 0' and `fisherUpper` with 'to 1'.
 */
const fisherInverse = (share: typeof fisherUpper, ends: 'from 0' | 'to 1') =>
  scalarFunction(args => {
    const [wanted, one, other] = [shareArg(args, 0, ends), dfArg(args, 1), dfArg(args, 2)];
    return numVal(invert(x => share(x, one, other), wanted, upward));
  });

/**
 * The compatibility names share their bodies with the newer functions, except TDIST, which takes
 * the number of tails as an argument.
 */
export const sampleDistributions: FunctionTable = {
  'T.DIST': {
    args: 'x, deg_freedom, cumulative',
    purpose: "Student's t distribution",
    family: 'statistics',
    german: 'T.VERT',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      // Unlike T.DIST.2T and TDIST, this accepts a negative t.
      const [t, freedom] = [num(args, 0), dfArg(args, 1)];
      return boolean(args, 2) ? studentCumulative(t, freedom) : studentTPdf(t, freedom);
    }),
  },
  'T.DIST.RT': {
    args: 'x, deg_freedom',
    purpose: "The share of Student's t distribution above a value",
    family: 'statistics',
    german: 'T.VERT.RE',
    stored: '_xlfn.',
    body: scalarFunction(args => studentCumulative(-num(args, 0), dfArg(args, 1))),
  },
  'T.DIST.2T': {
    args: 'x, deg_freedom',
    purpose: "The share of Student's t distribution in both tails",
    family: 'statistics',
    german: 'T.VERT.2S',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const t = notNegative(num(args, 0));
      // Doubling one tail is right only for t ≥ 0, which the check above ensures; t = 0 gives 1.
      return studentTUpperFromSquare(t * t, dfArg(args, 1)) * 2;
    }),
  },
  TDIST: {
    args: 'x, deg_freedom, tails',
    purpose: "The share of Student's t distribution in one or both tails",
    family: 'compatibility',
    german: 'TVERT',
    body: scalarFunction(args => {
      const [t, freedom, tails] = [notNegative(num(args, 0)), dfArg(args, 1), int(args, 2)];
      // The number of tails serves as a factor below, so anything but 1 or 2 would give a
      // meaningless share.
      if (tails !== 1 && tails !== 2) throw ERR.num;
      return studentTUpperFromSquare(t * t, freedom) * tails;
    }),
  },
  'T.INV': {
    args: 'probability, deg_freedom',
    purpose: "The value below which lies a share of Student's t distribution",
    family: 'statistics',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [share, freedom] = [shareArg(args, 0, 'open'), dfArg(args, 1)];
      // Always searches in the smaller tail and puts the sign on afterwards, as the distribution
      // is symmetric. Shares of 0.025 and 0.975 with 10 degrees of freedom both find 2.228, and
      // the first is returned as -2.228. A share of 0.5 stays a plain 0.
      const quantile = numVal(studentQuantile(Math.min(share, 1 - share), freedom));
      return share < 0.5 ? -quantile : quantile;
    }),
  },
  'T.INV.2T': {
    args: 'probability, deg_freedom',
    purpose: "The value beyond which lies a share of Student's t distribution",
    family: 'statistics',
    german: 'T.INV.2S',
    stored: '_xlfn.',
    body: studentBothTails,
  },
  TINV: {
    args: 'probability, deg_freedom',
    purpose: "The value beyond which lies a share of Student's t distribution",
    family: 'compatibility',
    body: studentBothTails,
  },
  'CHISQ.DIST': {
    args: 'x, deg_freedom, cumulative',
    purpose: 'The chi-square distribution',
    family: 'statistics',
    german: 'CHIQU.VERT',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [x, freedom] = [notNegative(num(args, 0)), dfArg(args, 1)];
      // The lower share is computed directly, not as 1 minus `chiSqUpper`.
      return boolean(args, 2) ? regGammaP(freedom / 2, x / 2) : chiSquareDensity(x, freedom);
    }),
  },
  'CHISQ.DIST.RT': {
    args: 'x, deg_freedom',
    purpose: 'The share of a chi-square distribution above a value',
    family: 'statistics',
    german: 'CHIQU.VERT.RE',
    stored: '_xlfn.',
    body: chiSquareRight,
  },
  CHIDIST: {
    args: 'x, deg_freedom',
    purpose: 'The share of a chi-square distribution above a value',
    family: 'compatibility',
    german: 'CHIVERT',
    body: chiSquareRight,
  },
  'CHISQ.INV': {
    args: 'probability, deg_freedom',
    purpose: 'The value below which lies a share of a chi-square distribution',
    family: 'statistics',
    german: 'CHIQU.INV',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [share, freedom] = [shareArg(args, 0, 'from 0'), dfArg(args, 1)];
      // Inverts the lower share, so that a share of 0 belongs to x = 0.
      return numVal(invert(x => regGammaP(freedom / 2, x / 2), share, upward));
    }),
  },
  'CHISQ.INV.RT': {
    args: 'probability, deg_freedom',
    purpose: 'The value above which lies a share of a chi-square distribution',
    family: 'statistics',
    german: 'CHIQU.INV.RE',
    stored: '_xlfn.',
    body: chiSquareRightInverse,
  },
  CHIINV: {
    args: 'probability, deg_freedom',
    purpose: 'The value above which lies a share of a chi-square distribution',
    family: 'compatibility',
    body: chiSquareRightInverse,
  },
  'F.DIST': {
    args: 'x, deg_freedom1, deg_freedom2, cumulative',
    purpose: 'The F distribution',
    family: 'statistics',
    german: 'F.VERT',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [x, one, other] = [notNegative(num(args, 0)), dfArg(args, 1), dfArg(args, 2)];
      // With the flag set, the share below x, otherwise the density at x.
      return boolean(args, 3) ? fisherLower(x, one, other) : fisherDensity(x, one, other);
    }),
  },
  'F.DIST.RT': {
    args: 'x, deg_freedom1, deg_freedom2',
    purpose: 'The share of an F distribution above a value',
    family: 'statistics',
    german: 'F.VERT.RE',
    stored: '_xlfn.',
    body: fisherRight,
  },
  FDIST: {
    args: 'x, deg_freedom1, deg_freedom2',
    purpose: 'The share of an F distribution above a value',
    family: 'compatibility',
    german: 'FVERT',
    body: fisherRight,
  },
  'F.INV': {
    args: 'probability, deg_freedom1, deg_freedom2',
    purpose: 'The value below which lies a share of an F distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: fisherInverse(fisherLower, 'from 0'),
  },
  'F.INV.RT': {
    args: 'probability, deg_freedom1, deg_freedom2',
    purpose: 'The value above which lies a share of an F distribution',
    family: 'statistics',
    german: 'F.INV.RE',
    stored: '_xlfn.',
    body: fisherInverse(fisherUpper, 'to 1'),
  },
  FINV: {
    args: 'probability, deg_freedom1, deg_freedom2',
    purpose: 'The value above which lies a share of an F distribution',
    family: 'compatibility',
    body: fisherInverse(fisherUpper, 'to 1'),
  },
};
