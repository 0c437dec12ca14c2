// Two lists of numbers beside each other: correlation, covariance and the straight line through them.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionSpec,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import { mean } from '#xlsx/functions/statistics/averages.ts';
import { pairs } from '#xlsx/functions/statistics/pairs.ts';

interface Moments {
  readonly count: number;
  readonly meanX: number;
  readonly meanY: number;
  /** Sums of squared distances from the means, and of their products. */
  readonly xx: number;
  readonly yy: number;
  readonly xy: number;
}

function momentsOf(args: readonly FunctionArgument[], x: number, y: number): Moments {
  const { xs, ys } = pairs(args, x, y);
  const [meanX, meanY] = [mean(xs), mean(ys)];
  let [xx, yy, xy] = [0, 0, 0];
  xs.forEach((each, at) => {
    const [dx, dy] = [each - meanX, ys[at] - meanY];
    xx += dx * dx;
    yy += dy * dy;
    xy += dx * dy;
  });
  return { count: xs.length, meanX, meanY, xx, yy, xy };
}

function over(top: number, bottom: number): number {
  if (bottom === 0) throw ERR.div0;
  return numVal(top / bottom);
}

const correlation = ({ xx, yy, xy }: Moments) => over(xy, Math.sqrt(xx * yy));
const slope = ({ xx, xy }: Moments) => over(xy, xx);

/** Of two lists that stand for the same thing. */
const ofBoth = (tell: (moments: Moments) => number): FunctionSpec =>
  rangeFunction(2, 2, args => tell(momentsOf(args, 0, 1)));

/** The known y's come before the known x's. */
const ofLine = (tell: (moments: Moments) => number): FunctionSpec =>
  rangeFunction(2, 2, args => tell(momentsOf(args, 1, 0)));

const forecast: FunctionSpec = {
  min: 3,
  max: 3,
  scalar: [true, false],
  run: args => {
    const moments = momentsOf(args, 2, 1);
    return numVal(moments.meanY + slope(moments) * (num(args, 0) - moments.meanX));
  },
};

const populationCovariance = ofBoth(({ xy, count }) => over(xy, count));

export const pairFunctions: FunctionTable = {
  CORREL: ofBoth(correlation),
  PEARSON: ofBoth(correlation),
  RSQ: ofLine(moments => correlation(moments) ** 2),
  COVAR: populationCovariance,
  'COVARIANCE.P': populationCovariance,
  'COVARIANCE.S': ofBoth(({ xy, count }) => over(xy, count - 1)),
  SLOPE: ofLine(slope),
  INTERCEPT: ofLine(moments => moments.meanY - slope(moments) * moments.meanX),
  STEYX: ofLine(({ count, xx, yy, xy }) => {
    if (count < 3) throw ERR.div0;
    return Math.sqrt(Math.max(yy - over(xy * xy, xx), 0) / (count - 2));
  }),
  FORECAST: forecast,
  'FORECAST.LINEAR': forecast,
};
