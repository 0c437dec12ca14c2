// The regularized incomplete gamma function: P is its lower part, Q its upper one. Each is calculated where it is small, so
// that far tails keep their digits.
import { lnGamma } from './gamma.ts';
import { fromNormal, largeParameter, logGap, stirlingRest } from './large-gamma.ts';

const tiny = 1e-300;
const mostSteps = 10_000;

/** x^a e^-x over gamma(a). */
const prefactor = (a: number, x: number) =>
  a < largeParameter
    ? Math.exp(a * Math.log(x) - x - lnGamma(a))
    : Math.sqrt(a / (2 * Math.PI)) * Math.exp(-a * logGap((x - a) / a) - stirlingRest(a));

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

const isNearMiddle = (a: number, x: number) => a >= largeParameter && Math.abs(x - a) <= 0.3 * a;

/** Both parts, each with its digits where it is the smaller one. */
function nearMiddle(a: number, x: number): { readonly lower: number; readonly upper: number } {
  const { eta, excess } = fromNormal(a, x);
  const square = (eta * eta * a) / 2;
  const [small, large] = [gammaUpper(0.5, square) / 2, (1 + regGammaP(0.5, square)) / 2];
  const [lower, upper] = eta < 0 ? [small, large] : [large, small];
  return { lower: lower - excess, upper: upper + excess };
}

const suitsSeries = (a: number, x: number) => x < a + 1;

/** For a > 0 and x >= 0; NaN for others. */
export function regGammaP(a: number, x: number): number {
  if (!(a > 0 && x >= 0)) return Number.NaN;
  if (x === 0) return 0;
  if (x === Number.POSITIVE_INFINITY) return 1;
  if (isNearMiddle(a, x)) return nearMiddle(a, x).lower;
  return suitsSeries(a, x) ? series(a, x) : 1 - prefactor(a, x) * fraction(a, x);
}

export function gammaUpper(a: number, x: number): number {
  if (!(a > 0 && x >= 0)) return Number.NaN;
  if (x === 0) return 1;
  if (x === Number.POSITIVE_INFINITY) return 0;
  if (isNearMiddle(a, x)) return nearMiddle(a, x).upper;
  return suitsSeries(a, x) ? 1 - series(a, x) : prefactor(a, x) * fraction(a, x);
}
