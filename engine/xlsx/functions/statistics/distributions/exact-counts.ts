// The chances of single counts without differences of large logarithms: each is written as a deviation from its most
// likely count, so that they keep their digits for any number of trials.
import { lnGamma } from '#xlsx/functions/math/special/gamma.ts';

const halfLogTwoPi = 0.5 * Math.log(2 * Math.PI);

/** What Stirling's formula for ln n! leaves out. */
function stirlingRest(n: number): number {
  if (n < 16) return lnGamma(n + 1) - (n + 0.5) * Math.log(n || 1) + n - halfLogTwoPi;
  const square = 1 / (n * n);
  return (1 / 12 - square * (1 / 360 - square * (1 / 1260 - square * (1 / 1680 - square / 1188)))) / n;
}

/** count · ln(count / mean) + mean − count. */
function deviance(count: number, mean: number): number {
  const difference = count - mean;
  if (Math.abs(difference) >= 0.1 * (count + mean)) return count * Math.log(count / mean) - difference;
  // Both parts nearly cancel here: the series of their difference doesn't.
  const ratio = difference / (count + mean);
  const square = ratio * ratio;
  let sum = difference * ratio;
  let term = 2 * count * ratio;
  for (let divisor = 3; ; divisor += 2) {
    term *= square;
    const next = sum + term / divisor;
    if (next === sum) return sum;
    sum = next;
  }
}

export function poissonChance(count: number, mean: number): number {
  if (mean === 0) return count === 0 ? 1 : 0;
  if (count === 0) return Math.exp(-mean);
  return Math.exp(-stirlingRest(count) - deviance(count, mean)) / Math.sqrt(2 * Math.PI * count);
}

/** Up to so many, the ways can be counted to the last digit. */
export const mostCounted = 170;

/** In how many ways so many things can be picked. */
export function combinations(all: number, picked: number): number {
  let ways = 1;
  for (let at = 1; at <= Math.min(picked, all - picked); at++) ways = (ways * (all - at + 1)) / at;
  return ways;
}

export function binomialChance(successes: number, trials: number, chance: number): number {
  if (chance === 0 || chance === 1) return successes === trials * chance ? 1 : 0;
  const failures = trials - successes;
  if (trials <= mostCounted) {
    return combinations(trials, successes) * chance ** successes * (1 - chance) ** failures;
  }
  if (successes === 0) return Math.exp(trials * Math.log1p(-chance));
  if (failures === 0) return Math.exp(trials * Math.log(chance));
  const exponent =
    stirlingRest(trials) -
    stirlingRest(successes) -
    stirlingRest(failures) -
    deviance(successes, trials * chance) -
    deviance(failures, trials * (1 - chance));
  return Math.exp(exponent) * Math.sqrt(trials / (2 * Math.PI * successes * failures));
}
