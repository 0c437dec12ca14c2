// Bessel functions of whole orders. Each range of arguments has the method that keeps its digits; where none does, the
// result is NaN.
import { lnGamma } from './gamma.ts';

const euler = 0.5772156649015329;
const mostPoints = 1_000_000;

/** J and Y for large x, by Hankel's expansion; its terms shrink before they grow. */
function hankel(order: number, x: number): { readonly j: number; readonly y: number } {
  const square = 4 * order * order;
  let [p, q, term] = [0, 0, 1];
  for (let step = 0; step < 200; step++) {
    const sign = step % 4 < 2 ? 1 : -1;
    if (step % 2 === 0) p += sign * term;
    else q += sign * term;
    const next = (term * (square - (2 * step + 1) ** 2)) / ((step + 1) * 8 * x);
    if (Math.abs(next) > Math.abs(term) || Math.abs(next) < 1e-17) break;
    term = next;
  }
  const phase = x - (order / 2 + 0.25) * Math.PI;
  const size = Math.sqrt(2 / (Math.PI * x));
  return {
    j: size * (p * Math.cos(phase) - q * Math.sin(phase)),
    y: size * (p * Math.sin(phase) + q * Math.cos(phase)),
  };
}

/**
 * The mean over a full turn of Bessel's integral, which converges faster than any power. It has the digits of 1, so that what
 * is far smaller comes from the power series.
 */
export function besselJ(order: number, x: number): number {
  if ((x * x) / 4 <= order + 1) return fromSeries(order, x, -1);
  const points = Math.ceil(2 * (Math.abs(x) + order) + 64);
  if (points > mostPoints) {
    if (Math.abs(x) <= 1e6) return Number.NaN;
    const { j } = hankel(order, Math.abs(x));
    return x < 0 && order % 2 === 1 ? -j : j;
  }
  let sum = 0;
  for (let point = 0; point < points; point++) {
    const turn = (point * 2 * Math.PI) / points;
    sum += Math.cos(order * turn - x * Math.sin(turn));
  }
  return sum / points;
}

/** J of all orders up to where it vanishes, from there downward. */
function allJ(x: number): number[] {
  const top = Math.ceil(x) + 30 + Math.trunc(Math.sqrt(40 * Math.max(x, 1)));
  const last = top + (top % 2);
  const values = new Array<number>(last + 2).fill(0);
  values[last] = 1e-30;
  for (let order = last; order >= 1; order--) {
    values[order - 1] = ((2 * order) / x) * values[order] - values[order + 1];
    if (Math.abs(values[order - 1]) > 1e250) {
      for (let at = order - 1; at <= last; at++) values[at] *= 1e-250;
    }
  }
  let sum = values[0];
  for (let order = 2; order <= last; order += 2) sum += 2 * values[order];
  return values.map(value => value / sum);
}

/** Y of the orders 0 and 1, by Neumann's series or Hankel's expansion. */
function firstY(x: number): readonly [number, number] {
  if (x > 25) return [hankel(0, x).y, hankel(1, x).y];
  const j = allJ(x);
  const logarithm = Math.log(x / 2) + euler;
  let [even, odd] = [0, 0];
  for (let k = 1; 2 * k + 1 < j.length; k++) {
    const sign = k % 2 === 0 ? 1 : -1;
    even += (sign * j[2 * k]) / k;
    odd += (sign * (j[2 * k - 1] - j[2 * k + 1])) / k;
  }
  const part = 2 / Math.PI;
  return [part * logarithm * j[0] - 2 * part * even, -part * (j[0] / x - logarithm * j[1]) + part * odd];
}

/** From the first two orders upward; `sign` is that of the order two below. */
function upward(order: number, x: number, first: readonly [number, number], sign: 1 | -1): number {
  let [below, value] = first;
  if (order === 0) return below;
  for (let at = 1; at < order && Number.isFinite(value); at++) {
    [below, value] = [value, sign * below + ((2 * at) / x) * value];
  }
  return value;
}

/** For x > 0. */
export const besselY = (order: number, x: number): number => upward(order, x, firstY(x), -1);

/** The power series of J, where `sign` is -1, and of I. */
function fromSeries(order: number, x: number, sign: 1 | -1): number {
  if (x === 0) return order === 0 ? 1 : 0;
  const first = order * Math.log(Math.abs(x) / 2) - lnGamma(order + 1);
  const quarter = (x * x) / 4;
  let [sum, term] = [1, 1];
  for (let step = 1; step < 1_000_000; step++) {
    term *= (sign * quarter) / (step * (step + order));
    sum += term;
    if (Math.abs(term) < sum * 1e-17) break;
  }
  const value = Math.exp(first + Math.log(sum));
  return x < 0 && order % 2 === 1 ? -value : value;
}

/** All terms of its series are positive. */
export const besselI = (order: number, x: number): number => fromSeries(order, x, 1);

/** The logarithm of cosh without overflow. */
const lnCosh = (t: number) => Math.abs(t) + Math.log1p(Math.exp(-2 * Math.abs(t))) - Math.LN2;

/** For x > 0, from its integral. */
export function besselK(order: number, x: number): number {
  const step = 0.02;
  const integral = (degree: number) => {
    let sum = Math.exp(-x) / 2;
    for (let t = step; t < 800; t += step) {
      const exponent = x * Math.cosh(t);
      const term = Math.exp(lnCosh(degree * t) - exponent);
      sum += term;
      if (term < sum * 1e-18 && exponent > 50) break;
    }
    return sum * step;
  };
  return upward(order, x, [integral(0), integral(1)], 1);
}
