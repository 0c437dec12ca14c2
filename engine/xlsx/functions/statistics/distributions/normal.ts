// The normal distribution, the distributions made of it, and confidence.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { arrayNumbers, boolean, has, int, num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionSpec,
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

const normal = scalarFunction(4, 4, args => {
  const deviation = positiveArg(args, 2);
  const z = (num(args, 0) - num(args, 1)) / deviation;
  return boolean(args, 3) ? normCdf(z) : normalDensity(z) / deviation;
});

const normalInverse = scalarFunction(3, 3, args => {
  const deviation = positiveArg(args, 2);
  return numVal(num(args, 1) + deviation * normInv(shareArg(args, 0, 'open')));
});

const standardInverse = scalarFunction(1, 1, args => numVal(normInv(shareArg(args, 0, 'open'))));

/** A number whose logarithm is distributed normally. */
function logNormal(cumulative: boolean | undefined): FunctionSpec {
  const count = cumulative === undefined ? 4 : 3;
  return scalarFunction(count, count, args => {
    const [x, deviation] = [positiveArg(args, 0), positiveArg(args, 2)];
    const z = (Math.log(x) - num(args, 1)) / deviation;
    return cumulative || boolean(args, 3) ? normCdf(z) : normalDensity(z) / (x * deviation);
  });
}

const logNormalInverse = scalarFunction(3, 3, args => {
  const deviation = positiveArg(args, 2);
  return numVal(Math.exp(num(args, 1) + deviation * normInv(shareArg(args, 0, 'open'))));
});

/** Half the width of the range in which a mean lies with the confidence 1 - alpha. */
const confidence = (quantile: (alpha: number, size: number) => number) =>
  scalarFunction(3, 3, args => {
    const [alpha, deviation, size] = [shareArg(args, 0, 'open'), positiveArg(args, 1), int(args, 2)];
    if (size < 1) throw ERR.num;
    return numVal((quantile(alpha, size) * deviation) / Math.sqrt(size));
  });

const normalConfidence = confidence(alpha => -normInv(alpha / 2));

/** The share of samples whose mean lies above that of the given one. */
const zTest = rangeFunction(2, 3, args => {
  const values = arrayNumbers(args[0].value);
  if (values.length === 0) throw ERR.na;
  const deviation = has(args, 2) ? positiveArg(args, 2) : Math.sqrt(sampleVariance(values));
  if (deviation === 0) throw ERR.div0;
  return normCdf(((num(args, 1) - mean(values)) * Math.sqrt(values.length)) / deviation);
});

const lowerError = scalarFunction(1, 1, args => erf(num(args, 0)));
const upperError = scalarFunction(1, 1, args => erfc(num(args, 0)));

export const normalDistributions: FunctionTable = {
  'NORM.DIST': normal,
  NORMDIST: normal,
  'NORM.S.DIST': scalarFunction(2, 2, args =>
    boolean(args, 1) ? normCdf(num(args, 0)) : normalDensity(num(args, 0)),
  ),
  NORMSDIST: scalarFunction(1, 1, args => normCdf(num(args, 0))),
  'NORM.INV': normalInverse,
  NORMINV: normalInverse,
  'NORM.S.INV': standardInverse,
  NORMSINV: standardInverse,
  'LOGNORM.DIST': logNormal(undefined),
  LOGNORMDIST: logNormal(true),
  'LOGNORM.INV': logNormalInverse,
  LOGINV: logNormalInverse,
  CONFIDENCE: normalConfidence,
  'CONFIDENCE.NORM': normalConfidence,
  'CONFIDENCE.T': confidence((alpha, size) => {
    if (size === 1) throw ERR.div0;
    return invert(t => studentTUpperFromSquare(t * t, size - 1), alpha / 2, {
      low: 0,
      high: 1,
      highest: 1e300,
    });
  }),
  PHI: scalarFunction(1, 1, args => normalDensity(num(args, 0))),
  GAUSS: scalarFunction(1, 1, args => erf(num(args, 0) / Math.SQRT2) / 2),
  STANDARDIZE: scalarFunction(3, 3, args => (num(args, 0) - num(args, 1)) / positiveArg(args, 2)),
  FISHER: scalarFunction(1, 1, args => numVal(Math.atanh(num(args, 0)))),
  FISHERINV: scalarFunction(1, 1, args => Math.tanh(num(args, 0))),
  'Z.TEST': zTest,
  ZTEST: zTest,
  ERF: scalarFunction(1, 2, args =>
    has(args, 1) ? erf(num(args, 1)) - erf(num(args, 0)) : erf(num(args, 0)),
  ),
  'ERF.PRECISE': lowerError,
  ERFC: upperError,
  'ERFC.PRECISE': upperError,
};
