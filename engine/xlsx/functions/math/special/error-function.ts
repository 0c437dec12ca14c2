// The error function and the normal distribution that follows from it.
import { gammaUpper, regGammaP } from './incomplete-gamma.ts';

/** Below this the function is a straight line in all its digits. */
const straight = 1e-8;

export function erf(x: number): number {
  if (Math.abs(x) < straight) return (x * 2) / Math.sqrt(Math.PI);
  return Math.sign(x) * regGammaP(0.5, x * x);
}

/** 1 - erf(x), with all digits where it is small. */
export function erfc(x: number): number {
  if (Math.abs(x) < straight) return 1 - erf(x);
  return x > 0 ? gammaUpper(0.5, x * x) : 1 + regGammaP(0.5, x * x);
}

/** The share of a standard normal distribution below z. */
export function normCdf(z: number): number {
  return erfc(-z / Math.SQRT2) / 2;
}

export function normalDensity(z: number): number {
  return Math.exp((-z * z) / 2) / Math.sqrt(2 * Math.PI);
}

const central = {
  over: [
    -39.69683028665376, 220.9460984245205, -275.9285104469687, 138.357751867269, -30.66479806614716,
    2.506628277459239,
  ],
  under: [
    -54.47609879822406, 161.5858368580409, -155.6989798598866, 66.80131188771972, -13.28068155288572, 1,
  ],
};
const tail = {
  over: [
    -0.007784894002430293, -0.3223964580411365, -2.400758277161838, -2.549732539343734, 4.374664141464968,
    2.938163982698783,
  ],
  under: [0.007784695709041462, 0.3224671290700398, 2.445134137142996, 3.754408661907416, 1],
};

const polynomial = (coefficients: readonly number[], x: number) =>
  coefficients.reduce((sum, coefficient) => sum * x + coefficient, 0);

const ratio = ({ over, under }: typeof tail, x: number) => polynomial(over, x) / polynomial(under, x);

/** The z below which lies that share; NaN unless the share is between 0 and 1. A rational guess, refined twice. */
export function normInv(share: number): number {
  if (!(share > 0 && share < 1)) return Number.NaN;
  let z = firstQuantile(share);
  for (let step = 0; step < 2; step++) {
    // The upper half is measured from its own end, where its digits are.
    const error = share < 0.5 ? normCdf(z) - share : 1 - share - normCdf(-z);
    const change = error / normalDensity(z);
    const next = z - change / (1 + (z * change) / 2);
    if (!Number.isFinite(next)) break;
    z = next;
  }
  return z;
}

function firstQuantile(share: number): number {
  if (share < 0.02425) return ratio(tail, Math.sqrt(-2 * Math.log(share)));
  if (share > 0.97575) return -ratio(tail, Math.sqrt(-2 * Math.log(1 - share)));
  const fromMiddle = share - 0.5;
  return ratio(central, fromMiddle * fromMiddle) * fromMiddle;
}
