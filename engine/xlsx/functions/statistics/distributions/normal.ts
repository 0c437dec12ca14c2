// The normal distribution, the distributions made of it, and confidence.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { arrayNumbers, boolean, has, int, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { erf, erfc, normalDensity, normCdf, normInv } from '#xlsx/functions/math/special/error-function.ts';
import { invert } from '#xlsx/functions/math/special/root-finder.ts';
import { studentTUpperFromSquare } from '#xlsx/functions/math/special/student-t.ts';
import { mean } from '#xlsx/functions/statistics/averages.ts';
import { sampleVariance } from '#xlsx/functions/statistics/spread.ts';
import { positiveArg, shareArg } from './arguments.ts';

/**
 * The cumulative flag picks between two scalings: the probability depends on z alone, while the
 * density is per unit of x and so is divided by the deviation. With x = 7, mean = 5 and deviation
 * = 2, z is 1, the probability is 0.8413 and the density is 0.2420 / 2 = 0.1210.
 */
const normal = scalarFunction(args => {
  const deviation = positiveArg(args, 2);
  const z = (num(args, 0) - num(args, 1)) / deviation;
  return boolean(args, 3) ? normCdf(z) : normalDensity(z) / deviation;
});

/**
 * Stretches the standard quantile by the deviation and moves it by the mean. A share of 0.975 with
 * mean 100 and deviation 15 gives 100 + 15 · 1.96 = 129.4. The share is asked for as 'open'
 * because the quantiles of 0 and 1 are infinite.
 */
const normalInverse = scalarFunction(args => {
  const deviation = positiveArg(args, 2);
  return numVal(num(args, 1) + deviation * normInv(shareArg(args, 0, 'open')));
});

/**
 * The same quantile with mean 0 and deviation 1, so nothing has to be scaled.
 */
const standardInverse = scalarFunction(args => numVal(normInv(shareArg(args, 0, 'open'))));

/** A number whose logarithm is distributed normally. */
function logNormal(cumulative: boolean | undefined): FunctionBody {
  // When `cumulative` is true, the fourth argument is never read, so LOGNORMDIST gets by with
  // three. When it is undefined, that argument decides.
  return scalarFunction(args => {
    const [x, deviation] = [positiveArg(args, 0), positiveArg(args, 2)];
    // The mean and the deviation are those of ln x, not of x itself; x has to be positive for its
    // logarithm to exist.
    const z = (Math.log(x) - num(args, 1)) / deviation;
    // The density is divided by x as well as by the deviation, since z grows by 1 / (x ·
    // deviation) for each unit of x. With x = e, mean 0 and deviation 1, z is 1 and the density is
    // 0.2420 / 2.718 = 0.0890.
    return cumulative || boolean(args, 3) ? normCdf(z) : normalDensity(z) / (x * deviation);
  });
}

/**
 * Takes the normal quantile of ln x and raises e to it. A share of 0.5 with mean 2 has the
 * quantile 0, so the answer is e² = 7.389 whatever the deviation.
 */
const logNormalInverse = scalarFunction(args => {
  const deviation = positiveArg(args, 2);
  return numVal(Math.exp(num(args, 1) + deviation * normInv(shareArg(args, 0, 'open'))));
});

/** Half the width of the range in which a mean lies with the confidence 1 - alpha. */
const confidence = (quantile: (alpha: number, size: number) => number) =>
  scalarFunction(args => {
    // The quantile function gets the whole alpha and has to split it between the two tails itself.
    const [alpha, deviation, size] = [shareArg(args, 0, 'open'), positiveArg(args, 1), int(args, 2)];
    // Checked before the quantile is asked for and the root is drawn, so a quantile function can
    // count on a size of at least 1.
    if (size < 1) throw ERR.num;
    // With alpha 0.05, deviation 2.5 and size 50, the normal quantile gives 1.96 · 2.5 / √50 =
    // 0.693.
    return numVal((quantile(alpha, size) * deviation) / Math.sqrt(size));
  });

/**
 * Half of alpha lies in each tail. The quantile of the lower tail is negative, hence the sign:
 * alpha 0.05 gives -normInv(0.025) = 1.96. Asking for 1 - alpha / 2 instead would round to 1 for a
 * tiny alpha and lose the answer.
 */
const normalConfidence = confidence(alpha => -normInv(alpha / 2));

/** The share of samples whose mean lies above that of the given one. */
const zTest = rangeFunction(args => {
  // Only what arrayNumbers returns counts towards the mean, the deviation and the size, so the
  // three agree with each other.
  const values = arrayNumbers(args[0].value);
  if (values.length === 0) throw ERR.na;
  // A given deviation is taken as that of the population; otherwise the sample's own takes its
  // place.
  const deviation = has(args, 2) ? positiveArg(args, 2) : Math.sqrt(sampleVariance(values));
  // Equal values have no spread of their own, and the quotient below would be infinite or NaN.
  if (deviation === 0) throw ERR.div0;
  // The difference is taken as x minus the mean, so that normCdf gives the upper tail by symmetry,
  // without a subtraction from 1 that would cost digits. Four values with mean 5, x = 4 and
  // deviation 2 give (4 - 5) · 2 / 2 = -1 and so 0.1587.
  return normCdf(((num(args, 1) - mean(values)) * Math.sqrt(values.length)) / deviation);
});

const lowerError = scalarFunction(args => erf(num(args, 0)));
/**
 * Uses erfc rather than 1 - erf: at 6 the true value is about 2e-17, but erf there rounds to 1 and
 * the difference would be 0.
 */
const upperError = scalarFunction(args => erfc(num(args, 0)));

/**
 * Entries that differ only in their name share one body, so a change to `normal` or `zTest`
 * reaches both the current and the compatibility function. NORMSDIST and LOGNORMDIST take no
 * cumulative flag and therefore have a body of their own.
 */
export const normalDistributions: FunctionTable = {
  'NORM.DIST': {
    args: 'x, mean, standard_dev, cumulative',
    purpose: 'The normal distribution',
    family: 'statistics',
    german: 'NORM.VERT',
    stored: '_xlfn.',
    body: normal,
  },
  NORMDIST: {
    args: 'x, mean, standard_dev, cumulative',
    purpose: 'The normal distribution',
    family: 'compatibility',
    german: 'NORMVERT',
    body: normal,
  },
  'NORM.S.DIST': {
    args: 'z, cumulative',
    purpose: 'The standard normal distribution',
    family: 'statistics',
    german: 'NORM.S.VERT',
    stored: '_xlfn.',
    body: scalarFunction(args => (boolean(args, 1) ? normCdf(num(args, 0)) : normalDensity(num(args, 0)))),
  },
  NORMSDIST: {
    args: 'z',
    purpose: 'The cumulative standard normal distribution',
    family: 'compatibility',
    german: 'STANDNORMVERT',
    body: scalarFunction(args => normCdf(num(args, 0))),
  },
  'NORM.INV': {
    args: 'probability, mean, standard_dev',
    purpose: 'The value below which lies a share of a normal distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: normalInverse,
  },
  NORMINV: {
    args: 'probability, mean, standard_dev',
    purpose: 'The value below which lies a share of a normal distribution',
    family: 'compatibility',
    body: normalInverse,
  },
  'NORM.S.INV': {
    args: 'probability',
    purpose: 'The value below which lies a share of the standard normal distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: standardInverse,
  },
  NORMSINV: {
    args: 'probability',
    purpose: 'The value below which lies a share of the standard normal distribution',
    family: 'compatibility',
    german: 'STANDNORMINV',
    body: standardInverse,
  },
  'LOGNORM.DIST': {
    args: 'x, mean, standard_dev, cumulative',
    purpose: 'The lognormal distribution',
    family: 'statistics',
    german: 'LOGNORM.VERT',
    stored: '_xlfn.',
    body: logNormal(undefined),
  },
  LOGNORMDIST: {
    args: 'x, mean, standard_dev',
    purpose: 'The cumulative lognormal distribution',
    family: 'compatibility',
    german: 'LOGNORMVERT',
    body: logNormal(true),
  },
  'LOGNORM.INV': {
    args: 'probability, mean, standard_dev',
    purpose: 'The value below which lies a share of a lognormal distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: logNormalInverse,
  },
  LOGINV: {
    args: 'probability, mean, standard_dev',
    purpose: 'The value below which lies a share of a lognormal distribution',
    family: 'compatibility',
    body: logNormalInverse,
  },
  CONFIDENCE: {
    args: 'alpha, standard_dev, size',
    purpose: "Half the width of a mean's confidence interval",
    family: 'compatibility',
    german: 'KONFIDENZ',
    body: normalConfidence,
  },
  'CONFIDENCE.NORM': {
    args: 'alpha, standard_dev, size',
    purpose: "Half the width of a mean's confidence interval",
    family: 'statistics',
    german: 'KONFIDENZ.NORM',
    stored: '_xlfn.',
    body: normalConfidence,
  },
  'CONFIDENCE.T': {
    args: 'alpha, standard_dev, size',
    purpose: "Half the width of a mean's confidence interval, by Student's t",
    family: 'statistics',
    german: 'KONFIDENZ.T',
    stored: '_xlfn.',
    body: confidence((alpha, size) => {
      // A single value leaves no degree of freedom. Smaller sizes were already refused by
      // `confidence`.
      if (size === 1) throw ERR.div0;
      // Searches for the t whose upper tail holds alpha / 2. The tail function takes the square of
      // t, which hides its sign, so the search starts at 0 and finds the positive root. For alpha
      // 0.05 and size 50 it is about 2.01, a little wider than the normal 1.96.
      return invert(t => studentTUpperFromSquare(t * t, size - 1), alpha / 2, {
        low: 0,
        high: 1,
        highest: 1e300,
      });
    }),
  },
  PHI: {
    args: 'x',
    purpose: 'The density of the standard normal distribution',
    family: 'statistics',
    stored: '_xlfn.',
    body: scalarFunction(args => normalDensity(num(args, 0))),
  },
  GAUSS: {
    args: 'x',
    purpose: 'The share of a normal distribution between 0 and a value',
    family: 'statistics',
    stored: '_xlfn.',
    body: scalarFunction(args => erf(num(args, 0) / Math.SQRT2) / 2),
  },
  STANDARDIZE: {
    args: 'x, mean, standard_dev',
    purpose: 'How many deviations a value lies from the mean',
    family: 'statistics',
    german: 'STANDARDISIERUNG',
    body: scalarFunction(args => (num(args, 0) - num(args, 1)) / positiveArg(args, 2)),
  },
  FISHER: {
    args: 'x',
    purpose: 'The Fisher transformation',
    family: 'statistics',
    body: scalarFunction(args => numVal(Math.atanh(num(args, 0)))),
  },
  FISHERINV: {
    args: 'y',
    purpose: 'The inverse of the Fisher transformation',
    family: 'statistics',
    body: scalarFunction(args => Math.tanh(num(args, 0))),
  },
  'Z.TEST': {
    args: 'array, x, [sigma]',
    purpose: "How likely a sample's mean lies above another",
    family: 'statistics',
    german: 'G.TEST',
    stored: '_xlfn.',
    body: zTest,
  },
  ZTEST: {
    args: 'array, x, [sigma]',
    purpose: "How likely a sample's mean lies above another",
    family: 'compatibility',
    german: 'GTEST',
    body: zTest,
  },
  ERF: {
    args: 'lower_limit, [upper_limit]',
    purpose: 'The error function',
    family: 'engineering',
    german: 'GAUSSFEHLER',
    body: scalarFunction(args => (has(args, 1) ? erf(num(args, 1)) - erf(num(args, 0)) : erf(num(args, 0)))),
  },
  'ERF.PRECISE': {
    args: 'x',
    purpose: 'The error function',
    family: 'engineering',
    german: 'GAUSSF.GENAU',
    stored: '_xlfn.',
    body: lowerError,
  },
  ERFC: {
    args: 'x',
    purpose: 'The complementary error function',
    family: 'engineering',
    german: 'GAUSSFKOMPL',
    body: upperError,
  },
  'ERFC.PRECISE': {
    args: 'x',
    purpose: 'The complementary error function',
    family: 'engineering',
    german: 'GAUSSFKOMPL.GENAU',
    stored: '_xlfn.',
    body: upperError,
  },
};
