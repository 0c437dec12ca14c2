// Distributions of counts: how often something happens.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { lnGamma } from '#xlsx/functions/math/special/gamma.ts';
import { regIncBeta } from '#xlsx/functions/math/special/incomplete-beta.ts';
import { gammaUpper } from '#xlsx/functions/math/special/incomplete-gamma.ts';
import { shareArg } from './arguments.ts';

type Args = readonly FunctionArgument[];

const lnCombinations = (n: number, k: number) => lnGamma(n + 1) - lnGamma(k + 1) - lnGamma(n - k + 1);

const poisson = scalarFunction(3, 3, args => {
  const [count, mean] = [int(args, 0), num(args, 1)];
  if (count < 0 || mean < 0) throw ERR.num;
  if (boolean(args, 2)) return gammaUpper(count + 1, mean);
  if (mean === 0) return count === 0 ? 1 : 0;
  return Math.exp(count * Math.log(mean) - mean - lnGamma(count + 1));
});

/** The chance of exactly so many successes. */
function binomial(successes: number, trials: number, chance: number): number {
  if (chance === 0 || chance === 1) return successes === trials * chance ? 1 : 0;
  const ways = lnCombinations(trials, successes);
  return Math.exp(ways + successes * Math.log(chance) + (trials - successes) * Math.log1p(-chance));
}

/** The chance of at most so many. */
function binomialUpTo(successes: number, trials: number, chance: number): number {
  if (successes < 0) return 0;
  if (successes >= trials || chance === 0) return 1;
  return chance === 1 ? 0 : regIncBeta(1 - chance, trials - successes, successes + 1, chance);
}

const mostSummed = 10_000;

function binomialRange(args: Args): number {
  const [trials, first] = [int(args, 0), int(args, 2)];
  const last = int(args, 3, first);
  const chance = shareArg(args, 1, 'closed');
  if (!(trials >= 0 && trials <= 1e15 && first >= 0 && first <= last && last <= trials)) throw ERR.num;
  if (last - first > mostSummed) {
    return binomialUpTo(last, trials, chance) - binomialUpTo(first - 1, trials, chance);
  }
  let sum = 0;
  for (let count = first; count <= last; count++) sum += binomial(count, trials, chance);
  return sum;
}

const binomialDistribution = scalarFunction(4, 4, args => {
  const [successes, trials, chance] = [int(args, 0), int(args, 1), shareArg(args, 2, 'closed')];
  if (successes < 0 || successes > trials) throw ERR.num;
  return (boolean(args, 3) ? binomialUpTo : binomial)(successes, trials, chance);
});

/** The smallest count that is reached with the share alpha. */
const binomialInverse = scalarFunction(3, 3, args => {
  const trials = int(args, 0);
  const [chance, alpha] = [shareArg(args, 1, 'closed'), shareArg(args, 2, 'closed')];
  // Beyond that, neighboring counts are the same number.
  if (!(trials >= 0 && trials <= 1e15)) throw ERR.num;
  if (binomialUpTo(0, trials, chance) >= alpha) return 0;
  let [low, high] = [0, trials];
  while (high - low > 1) {
    const middle = Math.floor((low + high) / 2);
    if (binomialUpTo(middle, trials, chance) >= alpha) high = middle;
    else low = middle;
  }
  return high;
});

const hypergeometric = scalarFunction(4, 5, args => {
  const [found, sample, successes, size] = [int(args, 0), int(args, 1), int(args, 2), int(args, 3)];
  const least = Math.max(sample - size + successes, 0);
  const valid = found >= 0 && sample > 0 && successes > 0 && sample <= size && successes <= size;
  if (!valid || found > Math.min(sample, successes) || found < least) throw ERR.num;
  const chance = (count: number) =>
    Math.exp(
      lnCombinations(successes, count) +
        lnCombinations(size - successes, sample - count) -
        lnCombinations(size, sample),
    );
  if (!boolean(args, 4, false)) return chance(found);
  if (found - least > 1_000_000 || least + 1 === least) throw ERR.num;
  let sum = 0;
  for (let count = least; count <= found; count++) sum += chance(count);
  return Math.min(sum, 1);
});

const negativeBinomial = scalarFunction(3, 4, args => {
  const [failures, successes, chance] = [int(args, 0), int(args, 1), shareArg(args, 2, 'closed')];
  if (failures < 0 || successes < 1) throw ERR.num;
  if (boolean(args, 3, false)) return regIncBeta(chance, successes, failures + 1);
  if (chance === 0 || chance === 1) return chance === 1 && failures === 0 ? 1 : 0;
  const ways = lnCombinations(failures + successes - 1, successes - 1);
  return numVal(Math.exp(ways + successes * Math.log(chance) + failures * Math.log1p(-chance)));
});

export const countDistributions: FunctionTable = {
  POISSON: poisson,
  'POISSON.DIST': poisson,
  BINOMDIST: binomialDistribution,
  'BINOM.DIST': binomialDistribution,
  'BINOM.DIST.RANGE': scalarFunction(3, 4, binomialRange),
  'BINOM.INV': binomialInverse,
  CRITBINOM: binomialInverse,
  HYPGEOMDIST: hypergeometric,
  'HYPGEOM.DIST': hypergeometric,
  NEGBINOMDIST: negativeBinomial,
  'NEGBINOM.DIST': negativeBinomial,
};
