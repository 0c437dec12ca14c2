// Two lists of numbers beside each other: correlation, covariance and the straight line through them.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import { mean } from '#xlsx/functions/statistics/averages.ts';
import { pairs } from '#xlsx/functions/statistics/pairs.ts';

interface Moments {
  /**
   * Pairs in which both sides are numbers; other places of the lists don't count.
   */
  readonly count: number;
  readonly meanX: number;
  readonly meanY: number;
  /** Sums of squared distances from the means, and of their products. */
  readonly xx: number;
  readonly yy: number;
  readonly xy: number;
}

/**
 * Here x and y are positions of arguments, not values. Lists of different length and errors in
 * cells throw in pairs before anything is summed.
 */
function momentsOf(args: readonly FunctionArgument[], x: number, y: number): Moments {
  const { xs, ys } = pairs(args, x, y);
  // The means must be known before the sums, since distances from them are added up; this loses
  // fewer digits than subtracting large raw sums.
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

/**
 * Every division by a spread or a count goes through here, so a zero below the line becomes
 * #DIV/0! rather than Infinity or NaN.
 */
function over(top: number, bottom: number): number {
  if (bottom === 0) throw ERR.div0;
  return numVal(top / bottom);
}

/**
 * If either list holds just one repeated number, its sum of squares is 0 and the division fails.
 */
const correlation = ({ xx, yy, xy }: Moments) => over(xy, Math.sqrt(xx * yy));
/**
 * Only the x's need to vary: equal y's give a slope of 0, equal x's an error.
 */
const slope = ({ xx, xy }: Moments) => over(xy, xx);

/** Of two lists that stand for the same thing. */
const ofBoth = (tell: (moments: Moments) => number): FunctionBody =>
  rangeFunction(args => tell(momentsOf(args, 0, 1)));

/** The known y's come before the known x's. */
const ofLine = (tell: (moments: Moments) => number): FunctionBody =>
  rangeFunction(args => tell(momentsOf(args, 1, 0)));

const forecast: FunctionBody = {
  scalar: [true, false],
  run: args => {
    // The x to forecast comes first, so the known y's are argument 1 and the known x's argument 2.
    const moments = momentsOf(args, 2, 1);
    // The line runs through the point of both means, so no intercept is needed. For x's 1, 2, 3
    // and y's 2, 4, 6 the slope is 4 / 2 = 2, and x = 5 gives 4 + 2 * (5 - 2) = 10.
    return numVal(moments.meanY + slope(moments) * (num(args, 0) - moments.meanX));
  },
};

/**
 * Divides by the count itself, so one pair gives 0; COVARIANCE.S divides by one less and fails
 * there.
 */
const populationCovariance = ofBoth(({ xy, count }) => over(xy, count));

export const pairFunctions: FunctionTable = {
  CORREL: {
    args: 'array1, array2',
    purpose: 'How closely two lists of numbers go together',
    family: 'statistics',
    german: 'KORREL',
    body: ofBoth(correlation),
  },
  PEARSON: {
    args: 'array1, array2',
    purpose: 'How closely two lists of numbers go together',
    family: 'statistics',
    body: ofBoth(correlation),
  },
  RSQ: {
    args: "known_y's, known_x's",
    purpose: "How much of a value's variation a line explains",
    family: 'statistics',
    german: 'BESTIMMTHEITSMASS',
    body: ofLine(moments => correlation(moments) ** 2),
  },
  COVAR: {
    args: 'array1, array2',
    purpose: 'How two lists of numbers vary together',
    family: 'compatibility',
    german: 'KOVAR',
    body: populationCovariance,
  },
  'COVARIANCE.P': {
    args: 'array1, array2',
    purpose: 'How two lists of numbers vary together',
    family: 'statistics',
    german: 'KOVARIANZ.P',
    stored: '_xlfn.',
    body: populationCovariance,
  },
  'COVARIANCE.S': {
    args: 'array1, array2',
    purpose: 'How two samples vary together',
    family: 'statistics',
    german: 'KOVARIANZ.S',
    stored: '_xlfn.',
    body: ofBoth(({ xy, count }) => over(xy, count - 1)),
  },
  SLOPE: {
    args: "known_y's, known_x's",
    purpose: 'The slope of the line through known points',
    family: 'statistics',
    german: 'STEIGUNG',
    body: ofLine(slope),
  },
  INTERCEPT: {
    args: "known_y's, known_x's",
    purpose: 'Where the line through known points meets the axis',
    family: 'statistics',
    german: 'ACHSENABSCHNITT',
    body: ofLine(moments => moments.meanY - slope(moments) * moments.meanX),
  },
  STEYX: {
    args: "known_y's, known_x's",
    purpose: 'How far points lie from the line through them',
    family: 'statistics',
    german: 'STFEHLERYX',
    body: ofLine(({ count, xx, yy, xy }) => {
      // Two pairs would leave a divisor of 0, fewer a negative one.
      if (count < 3) throw ERR.div0;
      // What the line leaves of yy is yy - xy² / xx; rounding can push it just below 0, where the
      // root would be NaN. For x's 1, 2, 3 and y's 1, 2, 4 it is 14/3 - 9/2 = 1/6, which gives
      // about 0.408.
      return Math.sqrt(Math.max(yy - over(xy * xy, xx), 0) / (count - 2));
    }),
  },
  FORECAST: {
    args: "x, known_y's, known_x's",
    purpose: 'A value on the line through known ones',
    family: 'compatibility',
    german: 'PROGNOSE',
    body: forecast,
  },
  'FORECAST.LINEAR': {
    args: "x, known_y's, known_x's",
    purpose: 'A value on the line through known ones',
    family: 'statistics',
    german: 'PROGNOSE.LINEAR',
    stored: '_xlfn.',
    body: forecast,
  },
};
