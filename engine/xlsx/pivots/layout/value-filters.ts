// Filters that keep items by what one of the values gives for them.
import type { ConditionFilter, TopFilter } from '#xlsx/pivots/model/filters.ts';
import { conditionsTest } from './counted-records.ts';

/** `results` are those of all items beside each other; the test says which of them stay. */
export function resultTest(
  filter: TopFilter | ConditionFilter,
  results: readonly number[],
): (result: number) => boolean {
  if (!('kind' in filter)) {
    const holds = conditionsTest(filter);
    return result => holds(result, String(result));
  }
  const least = threshold(filter, results);
  return result => least === undefined || (filter.isTop ? result >= least : result <= least);
}

/** The value that the last item has which stays; others with the same value stay, too. */
function threshold({ kind, amount, isTop }: TopFilter, values: readonly number[]): number | undefined {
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
