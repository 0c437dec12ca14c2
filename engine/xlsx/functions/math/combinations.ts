// Factorials, combinations, and common divisors and multiples.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numbers, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionTable, rangeFunction, scalarFunction } from '#xlsx/functions/contract.ts';
import { factorial, lnGamma } from '#xlsx/functions/math/special/gamma.ts';

/** From here on the product of a combination is taken by logarithms. */
const mostFactors = 10_000_000;
/**
 * Just under 2 ** 53: below it a double holds each whole number exactly, so rounding removes only
 * the error of the divisions.
 */
const exactWhole = 9e15;

/** How many ways there are to choose `chosen` of `count` things. */
function combinOf(count: number, chosen: number): number {
  // Fractions are dropped before the range is tested, so 5.9 over 2.9 counts as 5 over 2, and -0.5
  // as 0.
  const [n, given] = [Math.trunc(count), Math.trunc(chosen)];
  if (n < 0 || given < 0 || given > n) throw ERR.num;
  // Choosing some things is the same as leaving the others, so 100 over 98 takes 2 steps instead
  // of 98.
  const k = Math.min(given, n - given);
  if (k > mostFactors) return numVal(Math.exp(lnGamma(n + 1) - lnGamma(k + 1) - lnGamma(n - k + 1)));
  let ways = 1;
  // Multiplying before dividing makes each step a combination itself, and so a whole number: 5
  // over 2 goes from 1 * 4 / 1 = 4 to 4 * 5 / 2 = 10.
  for (let factor = 1; factor <= k; factor++) ways = numVal((ways * (n - k + factor)) / factor);
  return ways < exactWhole ? Math.round(ways) : ways;
}

function doubleFactorial(value: number): number {
  const n = Math.trunc(value);
  if (n < -1) throw ERR.num;
  let product = 1;
  // 7 gives 7 * 5 * 3 = 105, while -1, 0 and 1 skip the loop and give 1. Stopping at infinity
  // spares a huge argument a long loop.
  for (let factor = n; factor > 1 && Number.isFinite(product); factor -= 2) product *= factor;
  return numVal(product);
}

function permutations(count: number, chosen: number): number {
  if (count <= 0 || chosen < 0 || chosen > count) throw ERR.num;
  let ways = 1;
  // For 5 and 2 the factors are 4 and 5, which makes 20. With nothing chosen the loop starts past
  // its end and leaves 1.
  for (let factor = count - chosen + 1; factor <= count && ways < Number.POSITIVE_INFINITY; factor++)
    ways *= factor;
  return numVal(ways);
}

function divisor(one: number, other: number): number {
  let [a, b] = [one, other];
  // 12 and 18 become 18 and 12, then 12 and 6, then 6 and 0. With 0 as the first number the other
  // one comes out, which lets GCD start its reduction from 0.
  while (b !== 0) [a, b] = [b, a % b];
  return a;
}

function multiple(one: number, other: number): number {
  // Dividing first keeps the value in between small: 4 and 6 give 4 / 2 * 6 = 12. The case for 0
  // avoids 0 / 0 when both numbers are 0.
  const least = other === 0 ? 0 : (one / divisor(one, other)) * other;
  if (least >= 2 ** 53) throw ERR.num;
  return least;
}

/** Whole numbers from 0 to where they are no longer exact. */
function wholeNumbers(args: Parameters<typeof numbers>[0]): number[] {
  // Truncation comes before the test, so -0.5 passes as 0.
  const found = numbers(args).map(Math.trunc);
  if (found.some(value => value < 0 || value >= 2 ** 53)) throw ERR.num;
  return found;
}

export const combinationFunctions: FunctionTable = {
  FACT: {
    args: 'number',
    purpose: 'The factorial of a number',
    family: 'math',
    german: 'FAKULTÄT',
    body: scalarFunction(args => {
      const n = int(args, 0);
      // 170 is the last number whose factorial fits into a double.
      if (n < 0 || n > 170) throw ERR.num;
      return factorial(n);
    }),
  },
  FACTDOUBLE: {
    args: 'number',
    purpose: 'The double factorial of a number',
    family: 'math',
    german: 'ZWEIFAKULTÄT',
    body: scalarFunction(args => doubleFactorial(num(args, 0))),
  },
  COMBIN: {
    args: 'number, number_chosen',
    purpose: 'In how many ways things can be chosen',
    family: 'math',
    german: 'KOMBINATIONEN',
    body: scalarFunction(args => combinOf(num(args, 0), num(args, 1))),
  },
  COMBINA: {
    args: 'number, number_chosen',
    purpose: 'In how many ways things can be chosen with repetition',
    family: 'math',
    german: 'KOMBINATIONEN2',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [n, k] = [int(args, 0), int(args, 1)];
      if (n < 0 || k < 0 || (n === 0 && k > 0)) throw ERR.num;
      // Two picks from three kinds are 4 over 2, which is 6. Zero kinds and zero picks would ask
      // for -1 over 0, so they are answered here.
      return n === 0 ? 1 : combinOf(n + k - 1, k);
    }),
  },
  PERMUT: {
    args: 'number, number_chosen',
    purpose: 'In how many orders things can be chosen',
    family: 'statistics',
    german: 'VARIATIONEN',
    body: scalarFunction(args => permutations(int(args, 0), int(args, 1))),
  },
  PERMUTATIONA: {
    args: 'number, number_chosen',
    purpose: 'In how many orders things can be chosen with repetition',
    family: 'statistics',
    german: 'VARIATIONEN2',
    stored: '_xlfn.',
    body: scalarFunction(args => {
      const [n, k] = [int(args, 0), int(args, 1)];
      if (n < 0 || k < 0) throw ERR.num;
      // Zero to the power of zero is 1 in JavaScript, so no things and no picks give 1.
      return numVal(n ** k);
    }),
  },
  GCD: {
    args: 'number1, [number2], …',
    purpose: 'The greatest common divisor',
    family: 'math',
    german: 'GGT',
    body: rangeFunction(args => wholeNumbers(args).reduce(divisor, 0)),
  },
  LCM: {
    args: 'number1, [number2], …',
    purpose: 'The least common multiple',
    family: 'math',
    german: 'KGV',
    body: rangeFunction(args => wholeNumbers(args).reduce(multiple, 1)),
  },
  MULTINOMIAL: {
    args: 'number1, [number2], …',
    purpose: 'The multinomial coefficient of numbers',
    family: 'math',
    german: 'POLYNOMIAL',
    body: rangeFunction(args => {
      let total = 0;
      let ways = 1;
      for (const value of wholeNumbers(args)) {
        // The total has to grow before it is used: 2, 3 and 4 multiply 2 over 2, 5 over 3 and 9
        // over 4, so 1 * 10 * 126 = 1260.
        total += value;
        ways *= combinOf(total, value);
      }
      return numVal(ways);
    }),
  },
};
