// What a box with whiskers tells of numbers.

export interface Spread {
  readonly low: number;
  readonly lower: number;
  readonly middle: number;
  readonly upper: number;
  readonly high: number;
  readonly mean: number;
  /** Numbers that lie far from the others; the whiskers don't reach them. */
  readonly outliers: readonly number[];
  readonly inner: readonly number[];
}

/** Of numbers in rising order; `share` is 0.25, 0.5 or 0.75. */
export function quartile(sorted: readonly number[], share: number, isExclusive: boolean): number {
  const count = sorted.length;
  const place = isExclusive ? share * (count + 1) : share * (count - 1) + 1;
  const lower = Math.min(Math.max(Math.floor(place), 1), count);
  const rest = Math.min(Math.max(place - lower, 0), 1);
  const [one, other] = [sorted[lower - 1]!, sorted[Math.min(lower, count - 1)]!];
  return one + rest * (other - one);
}

/** Nothing without numbers. */
export function spreadOf(values: readonly number[], isExclusive: boolean): Spread | undefined {
  const sorted = values.toSorted((one, other) => one - other);
  if (sorted.length === 0) return undefined;
  const [lower, middle, upper] = [0.25, 0.5, 0.75].map(share => quartile(sorted, share, isExclusive)) as [
    number,
    number,
    number,
  ];
  const reach = 1.5 * (upper - lower);
  const isNear = (value: number) => value >= lower - reach && value <= upper + reach;
  const inner = sorted.filter(isNear);
  return {
    low: inner[0] ?? lower,
    lower,
    middle,
    upper,
    high: inner.at(-1) ?? upper,
    mean: sorted.reduce((sum, value) => sum + value / sorted.length, 0),
    outliers: sorted.filter(value => !isNear(value)),
    inner,
  };
}
