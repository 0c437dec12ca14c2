// Whether samples differ: T.TEST, F.TEST and CHISQ.TEST.
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, arrayNumbers, int, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import { studentTUpperFromSquare } from '#xlsx/functions/math/special/student-t.ts';
import { mean } from '#xlsx/functions/statistics/averages.ts';
import { pairs } from '#xlsx/functions/statistics/pairs.ts';
import { sampleVariance } from '#xlsx/functions/statistics/spread.ts';
import { chiSqUpper, fisherUpper } from './samples.ts';

type Args = readonly FunctionArgument[];

/**
 * What a t test comes down to. Only the square of t is kept, as studentTUpperFromSquare needs no
 * more, so the direction of the difference is lost. The degrees of freedom may be a fraction when
 * the variances are taken as unequal.
 */
interface Statistic {
  readonly square: number;
  readonly freedom: number;
}

/**
 * Both kinds of test end here. Without any error the quotient has no meaning, so this throws
 * before dividing.
 */
function statistic(difference: number, squaredError: number, freedom: number): Statistic {
  if (squaredError === 0) throw ERR.div0;
  return { square: difference ** 2 / squaredError, freedom };
}

/**
 * Reduces the pairs to one sample of differences and tests its mean against 0. Differences of 1, 2
 * and 3 have mean 2 and variance 1, so the square is 4 / (1/3) = 12 with 2 degrees of freedom.
 */
function paired(args: Args): Statistic {
  const { xs, ys } = pairs(args, 0, 1);
  const differences = xs.map((x, at) => x - ys[at]);
  const count = differences.length;
  return statistic(mean(differences), sampleVariance(differences) / count, count - 1);
}

function unpaired(args: Args, equalVariance: boolean): Statistic {
  const samples = [arrayNumbers(args[0].value), arrayNumbers(args[1].value)];
  const [a, b] = samples.map(sample => sample.length);
  const [varianceA, varianceB] = samples.map(sampleVariance);
  const difference = mean(samples[0]) - mean(samples[1]);
  if (equalVariance) {
    const freedom = a + b - 2;
    // The variances are pooled, weighted by their degrees of freedom: sizes 3 and 5 with variances
    // 4 and 2 give (2 · 4 + 4 · 2) / 6 = 2.67.
    const shared = ((a - 1) * varianceA + (b - 1) * varianceB) / freedom;
    return statistic(difference, shared * (1 / a + 1 / b), freedom);
  }
  const [errorA, errorB] = [varianceA / a, varianceB / b];
  const error = errorA + errorB;
  // Welch's approximation of the degrees of freedom. The same samples have errors of 1.333 and
  // 0.4, which give 1.733² / (1.333² / 2 + 0.4² / 4) = 3.23 instead of 6. If both errors are 0
  // this is NaN, but `statistic` throws before it is used.
  return statistic(difference, error, error ** 2 / (errorA ** 2 / (a - 1) + errorB ** 2 / (b - 1)));
}

const tTest = rangeFunction(args => {
  const [tails, type] = [int(args, 2), int(args, 3)];
  // Type 1 is paired, 2 assumes equal variances and 3 doesn't.
  if ((tails !== 1 && tails !== 2) || type < 1 || type > 3) throw ERR.num;
  const { square, freedom } = type === 1 ? paired(args) : unpaired(args, type === 2);
  return numVal(tails * studentTUpperFromSquare(square, freedom));
});

const fTest = rangeFunction(args => {
  const samples = [arrayNumbers(args[0].value), arrayNumbers(args[1].value)];
  const [a, b] = samples.map(sampleVariance);
  if (a === 0 || b === 0) throw ERR.div0;
  const upper = fisherUpper(a / b, samples[0].length - 1, samples[1].length - 1);
  // Doubles the smaller tail, so the order of the samples doesn't matter: an upper tail of 0.97
  // gives 2 · 0.03 = 0.06.
  return numVal(2 * Math.min(upper, 1 - upper));
});

const chiSquareTest = rangeFunction(args => {
  const [actual, expected] = [array(args, 0), array(args, 1)];
  const { rows, cols } = actual;
  // The cells are matched by their place in the flat data, which only works for equal shapes.
  if (expected.rows !== rows || expected.cols !== cols) throw ERR.na;
  let sum = 0;
  actual.data.forEach((value, at) => {
    const wanted = expected.data[at];
    for (const each of [value, wanted]) if (each instanceof FormulaError) throw each;
    // A pair that isn't two numbers adds nothing to the sum.
    if (typeof value !== 'number' || typeof wanted !== 'number') return;
    if (wanted === 0) throw ERR.div0;
    sum += (value - wanted) ** 2 / wanted;
  });
  // A table loses one degree per row and column total, so 2 × 3 cells have 2. A single row or
  // column of 6 has 5, and a single cell has 0, which is refused below.
  const freedom = rows > 1 && cols > 1 ? (rows - 1) * (cols - 1) : rows * cols - 1;
  if (freedom < 1) throw ERR.na;
  return chiSqUpper(sum, freedom);
});

export const sampleTests: FunctionTable = {
  'T.TEST': {
    args: 'array1, array2, tails, type',
    purpose: 'How likely two samples have the same mean',
    family: 'statistics',
    stored: '_xlfn.',
    body: tTest,
  },
  TTEST: {
    args: 'array1, array2, tails, type',
    purpose: 'How likely two samples have the same mean',
    family: 'compatibility',
    body: tTest,
  },
  'F.TEST': {
    args: 'array1, array2',
    purpose: 'How likely two samples vary alike',
    family: 'statistics',
    stored: '_xlfn.',
    body: fTest,
  },
  FTEST: {
    args: 'array1, array2',
    purpose: 'How likely two samples vary alike',
    family: 'compatibility',
    body: fTest,
  },
  'CHISQ.TEST': {
    args: 'actual_range, expected_range',
    purpose: 'How likely observed counts are beside expected ones',
    family: 'statistics',
    german: 'CHIQU.TEST',
    stored: '_xlfn.',
    body: chiSquareTest,
  },
  CHITEST: {
    args: 'actual_range, expected_range',
    purpose: 'How likely observed counts are beside expected ones',
    family: 'compatibility',
    body: chiSquareTest,
  },
};
