// Shares of a whole in full percents that add up to a hundred.

/**
 * One fraction for each value, rounded to hundredths by the largest rests; among equal rests the last one wins.
 * Nothing where the values have no whole.
 */
export function wholePercents(values: readonly number[]): readonly number[] | undefined {
  const total = values.reduce((sum, value) => sum + value, 0);
  if (!(total > 0 && Number.isFinite(total))) return undefined;
  const exact = values.map(value => (value / total) * 100);
  const percents = exact.map(Math.floor);
  const missing = 100 - percents.reduce((sum, percent) => sum + percent, 0);
  const byRest = exact
    .map((value, index) => ({ index, rest: value - percents[index] }))
    .sort((one, other) =>
      Math.abs(one.rest - other.rest) < 1e-12 ? other.index - one.index : other.rest - one.rest,
    );
  for (const { index } of byRest.slice(0, missing)) percents[index]++;
  return percents.map(percent => percent / 100);
}
