// The incomplete beta function for two large parameters, near the middle of its distribution: the asymptotic expansion of
// Didonato and Morris (ACM Transactions on Mathematical Software 18, 1992).
import { erfc } from './error-function.ts';
import { logGap, stirlingRest } from './large-gamma.ts';

const mostTerms = 20;

/** What Stirling's formula leaves of ln beta(a, b). */
export const betaRest = (a: number, b: number): number =>
  stirlingRest(a) + stirlingRest(b) - stirlingRest(a + b);

/** How far x lies from the middle a / (a + b), weighed so that exp(-gap) is the density there. */
export const betaGap = (a: number, b: number, distance: number): number =>
  a * logGap(-distance / a) + b * logGap(distance / b);

/** The share below x = (a - distance) / (a + b), for a distance that is at least 0 and small against a and b. */
export function belowMiddle(a: number, b: number, distance: number): number {
  const gap = betaGap(a, b, distance);
  const scale = Math.exp(-gap);
  if (scale === 0) return 0;
  const [less, more] = [Math.min(a, b), Math.max(a, b)];
  const h = less / more;
  const [near, skew] = [1 / (1 + h), (b - a) / more];
  const width = 1 / Math.sqrt(less * (1 + h));
  const z = Math.sqrt(2 * gap);
  const root = Math.SQRT1_2 / 2;
  // All by the terms' number, from 1 on.
  const a0 = [0, (2 / 3) * skew];
  const c = [0, -a0[1]! / 2];
  const d = [0, -c[1]!];
  let even = (Math.sqrt(Math.PI) / 4) * Math.exp(gap) * erfc(Math.sqrt(gap));
  let odd = root;
  let sum = even + d[1]! * width * odd;
  let [power, sums] = [1, 1];
  let weight = width;
  let [evenPower, oddPower] = [z, 2 * gap];
  for (let n = 2; n <= mostTerms; n += 2) {
    power *= h * h;
    a0[n] = (2 * near * (1 + h * power)) / (n + 2);
    sums += power;
    a0[n + 1] = (2 * skew * sums) / (n + 3);
    for (const at of [n, n + 1]) addTerm(a0, c, d, at);
    even = root * evenPower + (n - 1) * even;
    odd = root * oddPower + n * odd;
    evenPower *= 2 * gap;
    oddPower *= 2 * gap;
    weight *= width;
    const first = d[n]! * weight * even;
    weight *= width;
    const second = d[n + 1]! * weight * odd;
    sum += first + second;
    if (Math.abs(first) + Math.abs(second) <= 1e-16 * sum) break;
  }
  return (2 / Math.sqrt(Math.PI)) * scale * Math.exp(-betaRest(a, b)) * sum;
}

function addTerm(a0: readonly number[], c: number[], d: number[], at: number): void {
  const r = -(at + 1) / 2;
  const b0 = [0, r * a0[1]!];
  for (let m = 2; m <= at; m++) {
    let sum = 0;
    for (let j = 1; j < m; j++) sum += (j * r - (m - j)) * a0[j]! * b0[m - j]!;
    b0[m] = r * a0[m]! + sum / m;
  }
  c[at] = b0[at]! / (at + 1);
  let sum = c[at];
  for (let j = 1; j < at; j++) sum += d[at - j]! * c[j]!;
  d[at] = -sum;
}
