// Gamma, beta, exponential and Weibull distributions.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { gamma, lnBeta, lnGamma } from '#xlsx/functions/math/special/gamma.ts';
import { regIncBeta } from '#xlsx/functions/math/special/incomplete-beta.ts';
import { regGammaP } from '#xlsx/functions/math/special/incomplete-gamma.ts';
import { invert } from '#xlsx/functions/math/special/root-finder.ts';
import { positiveArg, shareArg } from './arguments.ts';

type Args = readonly FunctionArgument[];

/**
 * Written as a negated comparison so that NaN is refused too, which a test for value < 0 would let
 * through.
 */
function notNegative(args: Args, index: number): number {
  const value = num(args, index);
  if (!(value >= 0)) throw ERR.num;
  return value;
}

const gammaDistribution = scalarFunction(args => {
  const [x, alpha, beta] = [notNegative(args, 0), positiveArg(args, 1), positiveArg(args, 2)];
  if (boolean(args, 3)) return regGammaP(alpha, x / beta);
  // The formula below would take the logarithm of 0. At 0 the density is infinite for alpha below
  // 1, 1 / beta for exactly 1 and 0 above that: alpha 1 and beta 2 give 0.5.
  if (x === 0) {
    if (alpha < 1) throw ERR.num;
    return alpha === 1 ? 1 / beta : 0;
  }
  // The factors are added as logarithms and only the total is raised. For a large alpha the power
  // of x and the gamma function would each overflow, though their quotient is an ordinary number.
  return Math.exp((alpha - 1) * Math.log(x) - x / beta - alpha * Math.log(beta) - lnGamma(alpha));
});

/**
 * A share of 0 is allowed because the distribution starts at x = 0. A share of 1 is refused, as it
 * is reached only at infinity.
 */
const gammaInverse = scalarFunction(args => {
  const [share, alpha, beta] = [shareArg(args, 0, 'from 0'), positiveArg(args, 1), positiveArg(args, 2)];
  // The search runs on the distribution with scale 1, and beta stretches the result afterwards,
  // matching the x / beta in gammaDistribution.
  return numVal(invert(x => regGammaP(alpha, x), share, { low: 0, high: 1, highest: 1e300 }) * beta);
});

/** The ends of a beta distribution, from 0 to 1 unless they are given. */
function boundsOf(args: Args, first: number): readonly [low: number, high: number] {
  const [low, high] = [num(args, first, 0), num(args, first + 1, 1)];
  // Equal ends are refused too, since betaDistribution divides by their distance. If only the
  // first end is given, as 2, the second stays 1 and the result is #NUM!.
  if (low >= high) throw ERR.num;
  return [low, high];
}

function lnBetaDensity(z: number, alpha: number, beta: number): number {
  if ((z === 0 && alpha < 1) || (z === 1 && beta < 1)) throw ERR.num;
  // A power of 0 has no logarithm, but to the power of 0 it is 1.
  const power = (base: number, exponent: number) => (exponent === 0 ? 0 : exponent * Math.log(base));
  // With z = 0, alpha = 1 and beta = 3 both powers add 0 and -lnBeta(1, 3) is ln 3, so the density
  // is 3. Without the special case for exponent 0, 0 * -Infinity would make it NaN.
  return power(z, alpha - 1) + power(1 - z, beta - 1) - lnBeta(alpha, beta);
}

/** The old function has no density and no argument that asks for it. */
const betaDistribution = (old: boolean) =>
  scalarFunction(args => {
    const [x, alpha, beta] = [num(args, 0), positiveArg(args, 1), positiveArg(args, 2)];
    // The old function has its ends one place earlier, where the new one has the cumulative flag.
    const [low, high] = boundsOf(args, old ? 3 : 4);
    if (x < low || x > high) throw ERR.num;
    // Moves x onto the range from 0 to 1: x = 2 between 1 and 3 becomes 0.5.
    const z = (x - low) / (high - low);
    // The order matters: for the old function, argument 3 is the lower end and must not be read as
    // a flag.
    if (old || boolean(args, 3)) return regIncBeta(z, alpha, beta);
    // Spreading the curve over a wider range lowers it by the same factor, so that the area below
    // stays 1.
    return numVal(Math.exp(lnBetaDensity(z, alpha, beta)) / (high - low));
  });

const betaInverse = scalarFunction(args => {
  const [share, alpha, beta] = [shareArg(args, 0, 'to 1'), positiveArg(args, 1), positiveArg(args, 2)];
  const [low, high] = boundsOf(args, 3);
  // The way back from betaDistribution's scaling: 0.5 between 1 and 3 becomes 2.
  return numVal(low + (high - low) * invert(z => regIncBeta(z, alpha, beta), share, { low: 0, high: 1 }));
});

const exponential = scalarFunction(args => {
  const [x, rate] = [notNegative(args, 0), positiveArg(args, 1)];
  // -expm1(-t) is 1 - exp(-t) without the loss of digits for small t: at 1e-20 the plain
  // subtraction would give 0.
  return boolean(args, 2) ? -Math.expm1(-rate * x) : rate * Math.exp(-rate * x);
});

const weibull = scalarFunction(args => {
  const [x, alpha, beta] = [notNegative(args, 0), positiveArg(args, 1), positiveArg(args, 2)];
  const power = (x / beta) ** alpha;
  if (boolean(args, 3)) return -Math.expm1(-power);
  // At x = 0 with alpha 1, 0 ** 0 is 1 in JavaScript, so the density is 1 / beta without a case of
  // its own.
  return numVal((alpha / beta) * (x / beta) ** (alpha - 1) * Math.exp(-power));
});

const lnGammaOf = scalarFunction(args => numVal(lnGamma(positiveArg(args, 0))));

/**
 * Old and new names share one body, except for the cumulative beta distribution, whose two
 * versions order their arguments differently.
 */
export const continuousDistributions: FunctionTable = {
  'GAMMA.DIST': {
    args: 'x, alpha, beta, cumulative',
    purpose: 'The gamma distribution',
    family: 'statistics',
    german: 'GAMMA.VERT',
    stored: '_xlfn.',
    body: gammaDistribution,
  },
  GAMMADIST: {
    args: 'x, alpha, beta, cumulative',
    purpose: 'The gamma distribution',
    family: 'compatibility',
    german: 'GAMMAVERT',
    body: gammaDistribution,
  },
  'GAMMA.INV': {
    args: 'probability, alpha, beta',
    purpose: 'The value below which lies a share of a gamma distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: gammaInverse,
  },
  GAMMAINV: {
    args: 'probability, alpha, beta',
    purpose: 'The value below which lies a share of a gamma distribution',
    family: 'compatibility',
    body: gammaInverse,
  },
  'BETA.DIST': {
    args: 'x, alpha, beta, cumulative, [A], [B]',
    purpose: 'The beta distribution',
    family: 'statistics',
    german: 'BETA.VERT',
    stored: '_xlfn.',
    body: betaDistribution(false),
  },
  BETADIST: {
    args: 'x, alpha, beta, [A], [B]',
    purpose: 'The cumulative beta distribution',
    family: 'compatibility',
    german: 'BETAVERT',
    body: betaDistribution(true),
  },
  'BETA.INV': {
    args: 'probability, alpha, beta, [A], [B]',
    purpose: 'The value below which lies a share of a beta distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: betaInverse,
  },
  BETAINV: {
    args: 'probability, alpha, beta, [A], [B]',
    purpose: 'The value below which lies a share of a beta distribution',
    family: 'compatibility',
    body: betaInverse,
  },
  'EXPON.DIST': {
    args: 'x, lambda, cumulative',
    purpose: 'The exponential distribution',
    family: 'statistics',
    german: 'EXPON.VERT',
    stored: '_xlfn.',
    body: exponential,
  },
  EXPONDIST: {
    args: 'x, lambda, cumulative',
    purpose: 'The exponential distribution',
    family: 'compatibility',
    german: 'EXPONVERT',
    body: exponential,
  },
  'WEIBULL.DIST': {
    args: 'x, alpha, beta, cumulative',
    purpose: 'The Weibull distribution',
    family: 'statistics',
    german: 'WEIBULL.VERT',
    stored: '_xlfn.',
    body: weibull,
  },
  WEIBULL: {
    args: 'x, alpha, beta, cumulative',
    purpose: 'The Weibull distribution',
    family: 'compatibility',
    body: weibull,
  },
  GAMMA: {
    args: 'x',
    purpose: 'The gamma function',
    family: 'statistics',
    stored: '_xlfn.',
    body: scalarFunction(args => numVal(gamma(num(args, 0)))),
  },
  GAMMALN: {
    args: 'x',
    purpose: 'The logarithm of the gamma function',
    family: 'statistics',
    body: lnGammaOf,
  },
  'GAMMALN.PRECISE': {
    args: 'x',
    purpose: 'The logarithm of the gamma function',
    family: 'statistics',
    german: 'GAMMALN.GENAU',
    stored: '_xlfn.',
    body: lnGammaOf,
  },
};
