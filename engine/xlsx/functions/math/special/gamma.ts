// The gamma function and its logarithm by Lanczos' approximation. Where they have no value they give NaN.
import { stirlingRest } from './large-gamma.ts';

/** The rational approximation of 13 terms: exact to the last digits of a number. */
const shift = 6.02468004077673;
const numerator = [
  23531376880.41076, 42919803642.6491, 35711959237.35567, 17921034426.03721, 6039542586.352028,
  1439720407.3117216, 248874557.86205417, 31426415.585400194, 2876370.6289353725, 186056.26539522348,
  8071.672002365816, 210.82427775157936, 2.5066282746310002,
];
const denominator = [
  0, 39916800, 120543840, 150917976, 105258076, 45995730, 13339535, 2637558, 357423, 32670, 1925, 66, 1,
];

function lanczosSum(x: number): number {
  let [over, under] = [0, 0];
  if (x < 5) {
    for (let at = 12; at >= 0; at--) {
      over = over * x + numerator[at];
      under = under * x + denominator[at];
    }
  } else {
    for (let at = 0; at <= 12; at++) {
      over = over / x + numerator[at];
      under = under / x + denominator[at];
    }
  }
  return over / under;
}

/** n! for whole numbers up to 170. */
export function factorial(n: number): number {
  let product = 1;
  for (let factor = 2; factor <= n; factor++) product *= factor;
  return product;
}

/** The logarithm of the gamma function's size. */
export function lnGamma(x: number): number {
  if (!Number.isFinite(x) || (x <= 0 && Number.isInteger(x))) return Number.NaN;
  if (x < 0.5) return Math.log(Math.PI / Math.abs(Math.sin(Math.PI * x))) - lnGamma(1 - x);
  if (x < 15 && Number.isInteger(x)) return Math.log(factorial(x - 1));
  if (x < 20) return Math.log(lanczosSum(x)) - shift + (x - 0.5) * (Math.log(x + shift - 0.5) - 1);
  // Stirling's series: from 20 on its terms fall below the last digit at once.
  const square = 1 / (x * x);
  const series =
    (1 / 12 - square * (1 / 360 - square * (1 / 1260 - square * (1 / 1680 - square / 1188)))) / x;
  return (x - 0.5) * Math.log(x) - x + 0.5 * Math.log(2 * Math.PI) + series;
}

export function gamma(x: number): number {
  if (!Number.isFinite(x) || (x <= 0 && Number.isInteger(x))) return Number.NaN;
  if (Number.isInteger(x) && x <= 171) return factorial(x - 1);
  if (x < 0.5) return Math.PI / (Math.sin(Math.PI * x) * gamma(1 - x));
  return x > 171.7 ? Number.POSITIVE_INFINITY : Math.exp(lnGamma(x));
}

/** ln B(a, b). */
export function lnBeta(a: number, b: number): number {
  const [less, more] = [Math.min(a, b), Math.max(a, b)];
  if (!(less > 0 && more >= 100 && more < Number.POSITIVE_INFINITY))
    return lnGamma(a) + lnGamma(b) - lnGamma(a + b);
  // The logarithms of two large numbers that are almost alike would leave few digits of their difference.
  const sum = less + more;
  const between = (0.5 - more) * Math.log1p(less / more) - less * (Math.log(sum) - 1);
  return lnGamma(less) + between + stirlingRest(more) - stirlingRest(sum);
}
