// Distributions of counts: how often something happens.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, int, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { lnGamma } from '#xlsx/functions/special/gamma.ts';

/**
 * Works in logarithms, as the power and the factorial would overflow for large counts;
 * lnGamma(count + 1) is the logarithm of the factorial. A mean of 0 stands apart because 0 times
 * log(0) is NaN.
 */
function poissonAt(count: number, mean: number): number {
  if (mean === 0) return count === 0 ? 1 : 0;
  return Math.exp(count * Math.log(mean) - mean - lnGamma(count + 1));
}

const poisson = scalarFunction(3, 3, args => {
  const [count, mean] = [int(args, 0), num(args, 1)];
  if (count < 0 || mean < 0) throw ERR.num;
  if (!boolean(args, 2)) return poissonAt(count, mean);
  let sum = 0;
  for (let each = 0; each <= count; each++) sum += poissonAt(each, mean);
  // Rounding in the added terms could carry the sum just above 1.
  return numVal(Math.min(sum, 1));
});

export const countDistributions: FunctionTable = { POISSON: poisson, 'POISSON.DIST': poisson };
