// Student's t distribution.
import { lnBeta } from './gamma.ts';
import { regIncBeta } from './incomplete-beta.ts';

/** The share above |t|, told by its square so that no digits are lost on the way. */
export function studentTUpperFromSquare(square: number, freedom: number): number {
  const sum = freedom + square;
  return regIncBeta(freedom / sum, freedom / 2, 0.5, square / sum) / 2;
}

/** The share below t. */
export function studentCumulative(t: number, freedom: number): number {
  const upper = studentTUpperFromSquare(t * t, freedom);
  return t > 0 ? 1 - upper : upper;
}

export function studentTPdf(t: number, freedom: number): number {
  const power = (-(freedom + 1) / 2) * Math.log1p((t * t) / freedom);
  return Math.exp(power - lnBeta(freedom / 2, 0.5)) / Math.sqrt(freedom);
}
