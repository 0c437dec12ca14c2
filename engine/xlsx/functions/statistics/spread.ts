// How far numbers lie apart: variances, deviations, skewness and kurtosis.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { eachNumber, eachNumberA, numbers, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import { mean } from './averages.ts';

/** The sum of squared distances from the mean. */
function squaredDistances(values: readonly number[]): number {
  // Two passes, as the mean must be known first: {1,2,3,4} has the mean 2.5 and the sum 2.25 +
  // 0.25 + 0.25 + 2.25 = 5.
  const center = mean(values);
  let sum = 0;
  for (const value of values) sum += (value - center) ** 2;
  return sum;
}

/** Of a sample, which stands for more than its values. */
export function sampleVariance(values: readonly number[]): number {
  // A single value would leave the divisor n - 1 at 0.
  if (values.length < 2) throw ERR.div0;
  return squaredDistances(values) / (values.length - 1);
}

/**
 * Divides by n instead of n - 1: {1,2,3,4} gives 5 / 4 = 1.25, where the sample variance is 5 / 3.
 * A single value gives 0 and no error.
 */
function populationVariance(values: readonly number[]): number {
  return squaredDistances(values) / values.length;
}

type Measure = (values: readonly number[]) => number;

/**
 * Makes a worksheet function of a measure: gathers the numbers of all arguments into one list,
 * then measures it. `each` decides what counts as a number, which is the whole difference between
 * VAR and VARA.
 */
const over = (measure: Measure, each: typeof eachNumber = eachNumber) =>
  rangeFunction(args => {
    const values: number[] = [];
    each(args, value => values.push(value));
    return numVal(measure(values));
  });

/**
 * Turns a variance into a deviation. An error thrown by the measure passes through, so STDEV of
 * one value is #DIV/0! like VAR.
 */
const root =
  (measure: Measure): Measure =>
  values =>
    Math.sqrt(measure(values));

/** The mean of the distances from the mean in units of the deviation, each raised to a power. */
function moment(values: readonly number[], deviation: number, power: number): number {
  // Equal values have no deviation to measure by; 0 / 0 would give NaN, so KURT({1,1,1,1}) ends
  // here.
  if (deviation === 0) throw ERR.div0;
  const center = mean(values);
  // What comes back is the sum of the powers; dividing by n or correcting for a sample is left to
  // the callers. An odd power keeps the side of the mean a value lies on, an even one drops it.
  return values.reduce((sum, value) => sum + ((value - center) / deviation) ** power, 0);
}

/**
 * With the correction for samples: {1,2,6} has the mean 3 and the variance 7, its cubes add up to
 * (-8 - 1 + 27) / 7^1.5 ≈ 0.972, and the factor 3 / (2 · 1) makes that about 1.458.
 */
function skewness(values: readonly number[]): number {
  const n = values.length;
  // One or two values would make the divisor (n - 1)(n - 2) zero.
  if (n < 3) throw ERR.div0;
  return (n / ((n - 1) * (n - 2))) * moment(values, Math.sqrt(sampleVariance(values)), 3);
}

/**
 * The term taken off nears 3 for large n, the value of a normal distribution, so such a sample
 * comes out near 0. For {1,2,3,4} the fourth powers add up to 3.69, times 20 / 6 is 12.3, less 27
 * / 2 gives -1.2.
 */
function kurtosis(values: readonly number[]): number {
  const n = values.length;
  // Three values would make n - 3 zero, and so both divisors.
  if (n < 4) throw ERR.div0;
  const fourth = moment(values, Math.sqrt(sampleVariance(values)), 4);
  return ((n * (n + 1)) / ((n - 1) * (n - 2) * (n - 3))) * fourth - (3 * (n - 1) ** 2) / ((n - 2) * (n - 3));
}

/**
 * Reads its arguments itself instead of going through `over`. {1,2,3,6} has the mean 3 and the
 * distances 2, 1, 0, 3, so the result is 1.5; no numbers at all give #NUM!.
 */
function averageDistance(args: readonly FunctionArgument[]): number {
  const values = numbers(args);
  if (values.length === 0) throw ERR.num;
  const center = mean(values);
  return mean(values.map(value => Math.abs(value - center)));
}

/**
 * Old and new names share one measure, so a change to `sampleVariance` reaches VAR, VAR.S, VARA
 * and the STDEV functions of samples, and SKEW and KURT as well.
 */
export const spreadFunctions: FunctionTable = {
  VAR: {
    args: 'number1, [number2], …',
    purpose: 'The variance of a sample',
    family: 'compatibility',
    german: 'VARIANZ',
    body: over(sampleVariance),
  },
  'VAR.S': {
    args: 'number1, [number2], …',
    purpose: 'The variance of a sample',
    family: 'statistics',
    stored: '_xlfn.',
    body: over(sampleVariance),
  },
  VARP: {
    args: 'number1, [number2], …',
    purpose: 'The variance of numbers',
    family: 'compatibility',
    german: 'VARIANZEN',
    body: over(populationVariance),
  },
  'VAR.P': {
    args: 'number1, [number2], …',
    purpose: 'The variance of numbers',
    family: 'statistics',
    stored: '_xlfn.',
    body: over(populationVariance),
  },
  VARA: {
    args: 'value1, [value2], …',
    purpose: 'The variance of a sample; texts count as 0',
    family: 'statistics',
    german: 'VARIANZA',
    body: over(sampleVariance, eachNumberA),
  },
  VARPA: {
    args: 'value1, [value2], …',
    purpose: 'The variance of values; texts count as 0',
    family: 'statistics',
    german: 'VARIANZENA',
    body: over(populationVariance, eachNumberA),
  },
  STDEV: {
    args: 'number1, [number2], …',
    purpose: 'The standard deviation of a sample',
    family: 'compatibility',
    german: 'STABW',
    body: over(root(sampleVariance)),
  },
  'STDEV.S': {
    args: 'number1, [number2], …',
    purpose: 'The standard deviation of a sample',
    family: 'statistics',
    german: 'STABW.S',
    stored: '_xlfn.',
    body: over(root(sampleVariance)),
  },
  STDEVP: {
    args: 'number1, [number2], …',
    purpose: 'The standard deviation of numbers',
    family: 'compatibility',
    german: 'STABWN',
    body: over(root(populationVariance)),
  },
  'STDEV.P': {
    args: 'number1, [number2], …',
    purpose: 'The standard deviation of numbers',
    family: 'statistics',
    german: 'STABW.N',
    stored: '_xlfn.',
    body: over(root(populationVariance)),
  },
  STDEVA: {
    args: 'value1, [value2], …',
    purpose: 'The standard deviation of a sample; texts count as 0',
    family: 'statistics',
    german: 'STABWA',
    body: over(root(sampleVariance), eachNumberA),
  },
  STDEVPA: {
    args: 'value1, [value2], …',
    purpose: 'The standard deviation of values; texts count as 0',
    family: 'statistics',
    german: 'STABWNA',
    body: over(root(populationVariance), eachNumberA),
  },
  AVEDEV: {
    args: 'number1, [number2], …',
    purpose: 'The mean distance of numbers from their mean',
    family: 'statistics',
    german: 'MITTELABW',
    body: rangeFunction(averageDistance),
  },
  DEVSQ: {
    args: 'number1, [number2], …',
    purpose: 'The sum of squared distances from the mean',
    family: 'statistics',
    german: 'SUMQUADABW',
    body: over(values => {
      // Only an empty list is refused; a single number has the sum 0.
      if (values.length === 0) throw ERR.num;
      return squaredDistances(values);
    }),
  },
  SKEW: {
    args: 'number1, [number2], …',
    purpose: 'How lopsided a sample is',
    family: 'statistics',
    german: 'SCHIEFE',
    body: over(skewness),
  },
  'SKEW.P': {
    args: 'number1, [number2], …',
    purpose: 'How lopsided numbers are distributed',
    family: 'statistics',
    german: 'SCHIEFE.P',
    stored: '_xlfn.',
    body: over(values => {
      // Asks for three values like SKEW, though here the divisor is n and the deviation that of
      // the whole population: {1,2,6} gives about 0.595 instead of 1.458.
      if (values.length < 3) throw ERR.div0;
      return moment(values, Math.sqrt(populationVariance(values)), 3) / values.length;
    }),
  },
  KURT: {
    args: 'number1, [number2], …',
    purpose: 'How much of a distribution lies in its tails',
    family: 'statistics',
    body: over(kurtosis),
  },
};
