// Filters that keep the largest or smallest items by one of the values.
import type { TopFilter } from '#xlsx/pivots/model/definition.ts';

/** The value that the last item has which stays; others with the same value stay, too. */
export function threshold({ kind, amount, isTop }: TopFilter, values: readonly number[]): number | undefined {
  const sorted = values.toSorted((one, other) => (isTop ? other - one : one - other));
  if (kind === 'count') return sorted[Math.min(amount, sorted.length) - 1];
  const whole = values.reduce((sum, value) => sum + value, 0);
  const wanted = kind === 'percent' ? (whole * amount) / 100 : amount;
  let sum = 0;
  return (
    sorted.find(value => {
      sum += value;
      return sum >= wanted;
    }) ?? sorted.at(-1)
  );
}
