// The regularized incomplete beta function, by its continued fraction.
import { lnBeta } from './gamma.ts';
import { belowMiddle, betaGap, betaRest } from './large-beta.ts';
import { largeParameter } from './large-gamma.ts';

const tiny = 1e-300;
const mostSteps = 10_000;

const notZero = (value: number) => (Math.abs(value) < tiny ? tiny : value);

function fraction(a: number, b: number, x: number): number {
  let c = 1;
  let d = 1 / notZero(1 - ((a + b) * x) / (a + 1));
  let value = d;
  for (let step = 1; step < mostSteps; step++) {
    const twice = 2 * step;
    const even = (step * (b - step) * x) / ((a - 1 + twice) * (a + twice));
    d = 1 / notZero(1 + even * d);
    c = notZero(1 + even / c);
    value *= d * c;
    const odd = (-(a + step) * (a + b + step) * x) / ((a + twice) * (a + 1 + twice));
    d = 1 / notZero(1 + odd * d);
    c = notZero(1 + odd / c);
    value *= d * c;
    if (Math.abs(d * c - 1) < 1e-16) break;
  }
  return value;
}

/** Of a share, by what is missing to 1 where that tells more digits. */
const logOf = (share: number, rest: number) => (share > 0.5 ? Math.log1p(-rest) : Math.log(share));

/**
 * The share of a beta distribution below x, for a and b above 0; NaN for others. `rest` is 1 - x where the caller knows
 * it better than a subtraction would.
 */
export function regIncBeta(x: number, a: number, b: number, rest = 1 - x): number {
  if (!(a > 0 && b > 0 && x >= 0 && x <= 1)) return Number.NaN;
  if (x === 0 || rest === 0) return x;
  const least = Math.min(a, b);
  const distance = a <= b ? a - (a + b) * x : (a + b) * rest - b;
  if (least >= largeParameter && Math.abs(distance) <= 0.03 * least)
    return distance < 0 ? 1 - belowMiddle(b, a, -distance) : belowMiddle(a, b, distance);
  const factor =
    least < largeParameter
      ? Math.exp(a * logOf(x, rest) + b * logOf(rest, x) - lnBeta(a, b))
      : Math.sqrt((a / (a + b)) * (b / (2 * Math.PI))) * Math.exp(-betaGap(a, b, distance) - betaRest(a, b));
  if (x < (a + 1) / (a + b + 2)) return (factor * fraction(a, b, x)) / a;
  return 1 - (factor * fraction(b, a, rest)) / b;
}
