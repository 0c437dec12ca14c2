// The regularized incomplete gamma function: P is its lower part, Q its upper one. Each is calculated where it is small, so
// that far tails keep their digits.
import { lnGamma } from './gamma.ts';

const tiny = 1e-300;
const mostSteps = 10_000;

/** x^a e^-x over gamma(a). */
const prefactor = (a: number, x: number) => Math.exp(a * Math.log(x) - x - lnGamma(a));

function series(a: number, x: number): number {
  let term = 1 / a;
  let sum = term;
  for (let step = 1; step < mostSteps; step++) {
    term *= x / (a + step);
    sum += term;
    if (Math.abs(term) < Math.abs(sum) * 1e-17) break;
  }
  return sum * prefactor(a, x);
}

/** The continued fraction of Q, without its prefactor. */
function fraction(a: number, x: number): number {
  let b = x + 1 - a;
  let c = 1 / tiny;
  let d = 1 / b;
  let value = d;
  for (let step = 1; step < mostSteps; step++) {
    const numerator = -step * (step - a);
    b += 2;
    d = 1 / notZero(numerator * d + b);
    c = notZero(b + numerator / c);
    value *= d * c;
    if (d * c === 1) break;
  }
  return value;
}

const notZero = (value: number) => (Math.abs(value) < tiny ? tiny : value);

const suitsSeries = (a: number, x: number) => x < a + 1;

/** For a > 0 and x >= 0; NaN for others. */
export function regGammaP(a: number, x: number): number {
  if (!(a > 0 && x >= 0)) return Number.NaN;
  if (x === 0) return 0;
  if (x === Number.POSITIVE_INFINITY) return 1;
  return suitsSeries(a, x) ? series(a, x) : 1 - prefactor(a, x) * fraction(a, x);
}

export function gammaUpper(a: number, x: number): number {
  if (!(a > 0 && x >= 0)) return Number.NaN;
  if (x === 0) return 1;
  if (x === Number.POSITIVE_INFINITY) return 0;
  return suitsSeries(a, x) ? 1 - series(a, x) : prefactor(a, x) * fraction(a, x);
}
