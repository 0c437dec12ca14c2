// How far error bars reach from their points.
import type { ErrorBars, Values } from '#charts/model/series.ts';

export interface Spread {
  readonly count: number;
  readonly mean: number;
  /** The standard deviation of a sample. */
  readonly deviation: number;
}

export function spreadOf(values: Values): Spread {
  const known = values.filter(value => value !== undefined && Number.isFinite(value)) as number[];
  const largest = known.reduce((most, value) => Math.max(most, Math.abs(value)), 0) || 1;
  let [count, mean, squares] = [0, 0, 0];
  for (const value of known) {
    const scaled = value / largest;
    count++;
    const away = scaled - mean;
    mean += away / count;
    squares += away * (scaled - mean);
  }
  const deviation = count < 2 ? 0 : Math.sqrt(Math.max(squares, 0) / (count - 1));
  return { count, mean: mean * largest, deviation: deviation * largest };
}

/** Nothing for a point without a bar. Deviations stand around the mean of the series, not around their points. */
export function errorRange(
  bars: ErrorBars,
  index: number,
  value: number | undefined,
  spread: Spread,
): readonly [from: number, to: number] | undefined {
  if (value === undefined) return undefined;
  const [minus, plus] = amountsOf(bars, index, value, spread);
  const center = bars.amount === 'stdDev' ? spread.mean : value;
  const isValid = (amount: number | undefined): amount is number => amount !== undefined && amount >= 0;
  const [down, up] = [bars.ends === 'plus' ? 0 : minus, bars.ends === 'minus' ? 0 : plus];
  if (!isValid(down) || !isValid(up)) return undefined;
  const range = [center - down, center + up] as const;
  return range.every(Number.isFinite) ? range : undefined;
}

type Amounts = readonly [minus: number | undefined, plus: number | undefined];

function amountsOf(bars: ErrorBars, index: number, value: number, { count, deviation }: Spread): Amounts {
  const both = (amount: number | undefined): Amounts => [amount, amount];
  switch (bars.amount) {
    case 'fixedVal':
      return both(bars.value);
    case 'percentage':
      return both(bars.value === undefined ? undefined : (Math.abs(value) * bars.value) / 100);
    case 'stdDev':
      return both(deviation * (bars.value ?? 1));
    case 'stdErr':
      return both(count ? deviation / Math.sqrt(count) : undefined);
    case 'cust': {
      const { minus, plus } = bars;
      // A side or an amount that was never given has no length; a single number counts for all points.
      const at = (values: Values | undefined, other: Values | undefined) =>
        values ? (values[values.length === 1 ? 0 : index] ?? 0) : other && 0;
      return [at(minus, plus), at(plus, minus)];
    }
  }
}
