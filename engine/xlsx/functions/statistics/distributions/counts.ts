// Distributions of counts: how often something happens.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { regIncBeta } from '#xlsx/functions/math/special/incomplete-beta.ts';
import { gammaUpper } from '#xlsx/functions/math/special/incomplete-gamma.ts';
import { shareArg } from './arguments.ts';
import { binomialChance, combinations, mostCounted, poissonChance } from './exact-counts.ts';

type Args = readonly FunctionArgument[];

const poisson = scalarFunction(args => {
  const [count, mean] = [int(args, 0), num(args, 1)];
  if (count < 0 || mean < 0) throw ERR.num;
  // The chance of at most count events is the upper incomplete gamma function at count + 1, so no
  // terms have to be added up, however large the count is.
  if (boolean(args, 2)) return gammaUpper(count + 1, mean);
  return poissonChance(count, mean);
});

/**
 * The longest run of single chances that the binomial functions add up; longer ones go through the
 * incomplete beta function.
 */
const mostSummed = 10_000;
/** Beyond that, the incomplete beta function loses digits. */
const manyTrials = 1e6;

/** The chance of at most so many. */
function binomialUpTo(successes: number, trials: number, chance: number): number {
  // binomialRange asks for first - 1, which is -1 when its range starts at 0.
  if (successes < 0) return 0;
  if (successes >= trials || chance === 0) return 1;
  // Must come after the check for successes >= trials: when each trial succeeds, fewer successes
  // than trials are impossible, but at most all of them is certain.
  if (chance === 1) return 0;
  if (trials < manyTrials || successes > mostSummed) {
    // The chance is passed along with its complement because a small one, such as 1E-15, has lost
    // most of its digits in 1 - chance.
    return regIncBeta(1 - chance, trials - successes, successes + 1, chance);
  }
  let sum = 0;
  for (let count = successes; count >= 0; count--) sum += binomialChance(count, trials, chance);
  // Rounding in the added terms could lift the sum slightly above 1.
  return Math.min(sum, 1);
}

function binomialRange(args: Args): number {
  const [trials, first] = [int(args, 0), int(args, 2)];
  // Without a second count the range is the single count first, and the loop below adds just one
  // term.
  const last = int(args, 3, first);
  const chance = shareArg(args, 1, 'closed');
  if (!(trials >= 0 && trials <= 1e15 && first >= 0 && first <= last && last <= trials)) throw ERR.num;
  if (last - first > mostSummed) {
    // Takes first - 1 because the first count itself belongs to the range. Narrow ranges are added
    // term by term instead, which avoids subtracting two nearly equal shares.
    return binomialUpTo(last, trials, chance) - binomialUpTo(first - 1, trials, chance);
  }
  let sum = 0;
  for (let count = first; count <= last; count++) sum += binomialChance(count, trials, chance);
  return sum;
}

const binomialDistribution = scalarFunction(args => {
  const [successes, trials, chance] = [int(args, 0), int(args, 1), shareArg(args, 2, 'closed')];
  if (successes < 0 || successes > trials) throw ERR.num;
  return (boolean(args, 3) ? binomialUpTo : binomialChance)(successes, trials, chance);
});

/** The smallest count that is reached with the share alpha. */
const binomialInverse = scalarFunction(args => {
  const trials = int(args, 0);
  const [chance, alpha] = [shareArg(args, 1, 'closed'), shareArg(args, 2, 'closed')];
  // Beyond that, neighboring counts are the same number.
  if (!(trials >= 0 && trials <= 1e15)) throw ERR.num;
  // The bisection below needs a lower end that misses alpha, so a count of 0 that already reaches
  // it has to be answered here. This also covers zero trials.
  if (binomialUpTo(0, trials, chance) >= alpha) return 0;
  let [low, high] = [0, trials];
  // On every pass low misses alpha and high reaches it, as all trials together have the share 1.
  // With 6 trials, chance 0.5 and alpha 0.75, a count of 3 gives 0.656 and becomes low, then 4
  // gives 0.891 and becomes high, so the result is 4.
  while (high - low > 1) {
    const middle = Math.floor((low + high) / 2);
    if (binomialUpTo(middle, trials, chance) >= alpha) high = middle;
    else low = middle;
  }
  return high;
});

const hypergeometric = scalarFunction(args => {
  const [found, sample, successes, size] = [int(args, 0), int(args, 1), int(args, 2), int(args, 3)];
  // A sample larger than the number of failures must contain some successes: 15 drawn from 20 with
  // 8 successes and 12 failures hold at least 3.
  const least = Math.max(sample - size + successes, 0);
  const valid = found >= 0 && sample > 0 && successes > 0 && sample <= size && successes <= size;
  if (!valid || found > Math.min(sample, successes) || found < least) throw ERR.num;
  // The estimate divides a product of two binomial chances by a third. The powers of share and of
  // its complement cancel, which leaves the same quotient of combinations as in counted, but
  // without forming the huge combinations themselves.
  const share = sample / size;
  const whole = binomialChance(sample, size, share);
  const counted = (count: number) =>
    (combinations(successes, count) * combinations(size - successes, sample - count)) /
    combinations(size, sample);
  const estimated = (count: number) =>
    (binomialChance(count, successes, share) / whole) *
    binomialChance(sample - count, size - successes, share);
  const chance = size <= mostCounted ? counted : estimated;
  // The flag defaults to false because HYPGEOMDIST has no fifth argument and gives the single
  // chance.
  if (!boolean(args, 4, false)) return chance(found);
  // Limits the loop to about a million terms. From 2 ** 53 on, adding 1 may leave a number
  // unchanged, and the loop would never end.
  if (found - least > 1_000_000 || least + 1 === least) throw ERR.num;
  let sum = 0;
  for (let count = least; count <= found; count++) sum += chance(count);
  return Math.min(sum, 1);
});

const negativeBinomial = scalarFunction(args => {
  const [failures, successes, chance] = [int(args, 0), int(args, 1), shareArg(args, 2, 'closed')];
  if (failures < 0 || successes < 1) throw ERR.num;
  if (boolean(args, 3, false)) return regIncBeta(chance, successes, failures + 1);
  // A chance of 0 never brings the successes, and a chance of 1 leaves no room for failures, so
  // only zero failures are possible then.
  if (chance === 0 || chance === 1) return chance === 1 && failures === 0 ? 1 : 0;
  const trials = failures + successes;
  // The last trial has to be a success, which holds for successes / trials of all orders. One
  // failure before one success at chance 0.5 gives 1 / 2 * 0.5 = 0.25.
  return numVal((successes / trials) * binomialChance(successes, trials, chance));
});

/**
 * HYPGEOMDIST and NEGBINOMDIST list no cumulative argument and can share a body with their newer
 * names only because that flag has a default there.
 */
export const countDistributions: FunctionTable = {
  POISSON: {
    args: 'x, mean, cumulative',
    purpose: 'The chance of a number of events',
    family: 'compatibility',
    body: poisson,
  },
  'POISSON.DIST': {
    args: 'x, mean, cumulative',
    purpose: 'The chance of a number of events',
    family: 'statistics',
    german: 'POISSON.VERT',
    stored: '_xlfn.',
    body: poisson,
  },
  BINOMDIST: {
    args: 'number_s, trials, probability_s, cumulative',
    purpose: 'The chance of a number of successes in trials',
    family: 'compatibility',
    german: 'BINOMVERT',
    body: binomialDistribution,
  },
  'BINOM.DIST': {
    args: 'number_s, trials, probability_s, cumulative',
    purpose: 'The chance of a number of successes in trials',
    family: 'statistics',
    german: 'BINOM.VERT',
    stored: '_xlfn.',
    body: binomialDistribution,
  },
  'BINOM.DIST.RANGE': {
    args: 'trials, probability_s, number_s, [number_s2]',
    purpose: 'The chance that successes lie in a range',
    family: 'statistics',
    german: 'BINOM.VERT.BEREICH',
    stored: '_xlfn.',
    body: scalarFunction(binomialRange),
  },
  'BINOM.INV': {
    args: 'trials, probability_s, alpha',
    purpose: 'The fewest successes that reach a share',
    family: 'statistics',
    stored: '_xlfn.',
    body: binomialInverse,
  },
  CRITBINOM: {
    args: 'trials, probability_s, alpha',
    purpose: 'The fewest successes that reach a share',
    family: 'compatibility',
    german: 'KRITBINOM',
    body: binomialInverse,
  },
  HYPGEOMDIST: {
    args: 'sample_s, number_sample, population_s, number_pop',
    purpose: "The chance of finds in a sample that isn't put back",
    family: 'compatibility',
    german: 'HYPGEOMVERT',
    body: hypergeometric,
  },
  'HYPGEOM.DIST': {
    args: 'sample_s, number_sample, population_s, number_pop, cumulative',
    purpose: "The chance of finds in a sample that isn't put back",
    family: 'statistics',
    german: 'HYPGEOM.VERT',
    stored: '_xlfn.',
    body: hypergeometric,
  },
  NEGBINOMDIST: {
    args: 'number_f, number_s, probability_s',
    purpose: 'The chance of failures before some successes',
    family: 'compatibility',
    german: 'NEGBINOMVERT',
    body: negativeBinomial,
  },
  'NEGBINOM.DIST': {
    args: 'number_f, number_s, probability_s, cumulative',
    purpose: 'The chance of failures before some successes',
    family: 'statistics',
    german: 'NEGBINOM.VERT',
    stored: '_xlfn.',
    body: negativeBinomial,
  },
};
