// The curve behind a trendline.
import type { TrendKind, Trendline } from '#charts/model/series.ts';
import { leastSquares } from './least-squares.ts';

export interface DataPoint {
  readonly x: number;
  readonly y: number;
}

export interface TrendFit {
  readonly kind: Exclude<TrendKind, 'movingAvg'>;
  /** From the constant up: of polynomials one for each power, else the two numbers of the curve's equation. */
  readonly coefficients: readonly number[];
  /** From 0 to 1; nothing for points that don't tell it. */
  readonly rSquared?: number;
  /** Where the data begin and end. */
  readonly from: number;
  readonly to: number;
  at(x: number): number | undefined;
}

type Rules = Pick<Trendline, 'kind' | 'order' | 'intercept'>;

/** Nothing for points through which no such curve leads, and for moving averages, which are none. */
export function fitTrend(points: readonly DataPoint[], rules: Rules): TrendFit | undefined {
  const { kind } = rules;
  if (kind === 'movingAvg' || points.length < 2) return undefined;
  const isLogX = kind === 'log' || kind === 'power';
  const isLogY = kind === 'exp' || kind === 'power';
  if (points.some(({ x, y }) => (isLogX && x <= 0) || (isLogY && y <= 0))) return undefined;
  // The equations of curves are those of a line between logarithms.
  const straight = points.map(({ x, y }) => ({ x: isLogX ? Math.log(x) : x, y: isLogY ? Math.log(y) : y }));
  const order = kind === 'poly' ? Math.min(rules.order, points.length - 1) : 1;
  const fixed = isLogX ? undefined : startOf(rules.intercept, isLogY);
  const coefficients = polynomial(straight, order, fixed);
  if (!coefficients) return undefined;
  const model = (x: number) => coefficients.reduceRight((sum, factor) => sum * x + factor, 0);
  const at = (x: number) => {
    if (isLogX && x <= 0) return undefined;
    const value = model(isLogX ? Math.log(x) : x);
    const shown = isLogY ? Math.exp(value) : value;
    return Number.isFinite(shown) ? shown : undefined;
  };
  const rSquared = determination(straight, model);
  const xs = points.map(({ x }) => x);
  return {
    kind,
    coefficients: isLogY ? [Math.exp(coefficients[0]!), coefficients[1]!] : coefficients,
    ...(rSquared !== undefined && { rSquared }),
    from: xs.reduce((one, other) => Math.min(one, other)),
    to: xs.reduce((one, other) => Math.max(one, other)),
    at,
  };
}

function startOf(intercept: number | undefined, isLog: boolean): number | undefined {
  if (intercept === undefined || !isLog) return intercept;
  return intercept > 0 ? Math.log(intercept) : undefined;
}

/**
 * Coefficients from the constant up, which may be fixed. The powers are those of numbers around zero, or years, whose
 * sixth powers differ in their last digits only, would tell nothing.
 */
function polynomial(
  points: readonly DataPoint[],
  order: number,
  constant: number | undefined,
): number[] | undefined {
  const middle = constant === undefined ? points.reduce((sum, { x }) => sum + x / points.length, 0) : 0;
  const width = points.reduce((most, { x }) => Math.max(most, Math.abs(x - middle)), 0);
  const height = points.reduce((most, { y }) => Math.max(most, Math.abs(y)), 0) || 1;
  if (!(width > 0 && Number.isFinite(width) && Number.isFinite(height))) return undefined;
  const first = constant === undefined ? 0 : 1;
  const powers = Array.from({ length: order + 1 - first }, (_, index) => index + first);
  const columns = powers.map(power => points.map(({ x }) => ((x - middle) / width) ** power));
  const start = constant ?? 0;
  const found = leastSquares(
    columns,
    points.map(({ y }) => y / height - start / height),
  );
  if (!found) return undefined;
  // What is left of a power that plays no part is a rest of rounding.
  const near = [...(first ? [start / height] : []), ...found].map((each, power) =>
    Math.abs(each) < 1e-13 ? 0 : each / width ** power,
  );
  const moved = expanded(near, middle).map((each, power) =>
    Math.abs(each) * (Math.abs(middle) + width) ** power < 1e-13 ? 0 : each * height,
  );
  return moved.every(Number.isFinite) ? moved : undefined;
}

/** The coefficients for x of a polynomial in (x - middle). */
function expanded(coefficients: readonly number[], middle: number): number[] {
  const sum = coefficients.map(() => 0);
  for (const factor of coefficients.toReversed()) {
    for (let power = sum.length - 1; power > 0; power--) sum[power] = sum[power - 1]! - middle * sum[power]!;
    sum[0] = factor - middle * sum[0]!;
  }
  return sum;
}

/** How much of the differences between the points the model explains. */
function determination(points: readonly DataPoint[], model: (x: number) => number): number | undefined {
  const height = points.reduce((most, { y }) => Math.max(most, Math.abs(y)), 0) || 1;
  const scaled = points.map(({ y }) => y / height);
  const mean = scaled.reduce((sum, y) => sum + y, 0) / scaled.length;
  const total = scaled.reduce((sum, y) => sum + (y - mean) ** 2, 0);
  const missed = points.reduce((sum, { x }, index) => sum + (scaled[index]! - model(x) / height) ** 2, 0);
  if (total === 0) return missed <= 2 ** -52 * points.length ? 1 : undefined;
  const explained = 1 - missed / total;
  return Number.isFinite(explained) ? explained : undefined;
}

/** At each point from the `period`th on, the mean of the last ones. */
export function movingAverage(points: readonly DataPoint[], period: number): DataPoint[] {
  return points.slice(period - 1).map(({ x }, index) => ({
    x,
    y: points.slice(index, index + period).reduce((sum, { y }) => sum + y / period, 0),
  }));
}
