// The incomplete gamma function for a large parameter: near the middle of its distribution by Temme's uniform expansion,
// which asks for as few terms there as anywhere.

/** From here on the expansions of this folder for large parameters have all the digits of a number. */
export const largeParameter = 1000;

/** u - ln(1 + u), with all digits also where both are almost equal. */
export function logGap(u: number): number {
  if (Math.abs(u) > 0.3) return u - Math.log1p(u);
  const r = u / (u + 2);
  const square = r * r;
  let [sum, power] = [0, 1];
  for (let odd = 3; power > 1e-18; odd += 2, power *= square) sum += power / odd;
  return 2 * square * (1 / (1 - r) - r * sum);
}

/** What Stirling's formula leaves of ln gamma(a), for a from 100 on. */
export const stirlingRest = (a: number): number => (1 - (1 / 30 - 1 / (105 * a * a)) / (a * a)) / (12 * a);

const terms = 20;
/** The first coefficients of Stirling's series for 1 / gamma. */
const stirling = [1, -1 / 12, 1 / 288, 139 / 51840];
const expansion = coefficients();

/** By powers of `eta`, for each power of 1 / a. */
function coefficients(): readonly (readonly number[])[] {
  const count = terms + 2 * stirling.length;
  // mu by powers of eta, where eta^2 / 2 = mu - ln(1 + mu); then 1 / mu, which begins with 1 / eta.
  const mu = [0, 1];
  for (let n = 2; n <= count; n++) {
    let sum = mu[n - 1]!;
    for (let at = 2; at < n; at++) sum -= mu[at]! * (n + 1 - at) * mu[n + 1 - at]!;
    mu.push(sum / (n + 1));
  }
  const inverse = [1];
  for (let n = 1; n < count; n++) {
    let sum = 0;
    for (let at = 1; at <= n; at++) sum -= mu[at + 1]! * inverse[n - at]!;
    inverse.push(sum);
  }
  const rows = [inverse.slice(1)];
  for (const coefficient of stirling.slice(1)) {
    const last = rows.at(-1)!;
    rows.push(last.slice(2).map((value, n) => (n + 2) * value + coefficient * inverse[n + 1]!));
  }
  return rows.map(row => row.slice(0, terms));
}

/**
 * What the shares below and above x differ by from those of a normal distribution, whose bound is `eta` times the square
 * root of a.
 */
export function fromNormal(a: number, x: number): { readonly eta: number; readonly excess: number } {
  const mu = (x - a) / a;
  const gap = logGap(mu);
  const eta = Math.sign(mu) * Math.sqrt(2 * gap);
  const sum = expansion.reduceRight(
    (rest, row) => rest / a + row.reduceRight((value, coefficient) => value * eta + coefficient, 0),
    0,
  );
  return { eta, excess: (sum * Math.exp(-a * gap)) / Math.sqrt(2 * Math.PI * a) };
}
