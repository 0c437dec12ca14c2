// What the series of a group reach on their value axis, alone or piled up.

import { errorRange, spreadOf } from '#charts/fits/error-range.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { remembered } from '#core/lists/remembered.ts';

export type Span = readonly [from: number, to: number];

export type Stacks = readonly (readonly (Span | undefined)[])[];

/**
 * For each series, where its piece of every category begins and ends. Bars pile up values below zero on their own;
 * lines and areas run through both signs. Shares of the whole are fractions. Scale, marks
 * and labels ask for the same piles.
 */
export const stacks = remembered(pile);

function pile({ series, grouping, kind }: ChartGroup): Stacks {
  const count = series.reduce((most, { values }) => Math.max(most, values.length), 0);
  const isShare = grouping === 'percentStacked';
  const totals = new Float64Array(count);
  for (const { values } of series) {
    for (let at = 0; at < values.length; at++) totals[at]! += Math.abs(values[at] ?? 0);
  }
  const [above, below] = [new Float64Array(count), new Float64Array(count)];
  return series.map(({ values }) => {
    const spans = new Array<Span | undefined>(count);
    for (let at = 0; at < count; at++) {
      const stored = values[at];
      if (stored === undefined && kind === 'bar') continue;
      const value = isShare ? (stored ?? 0) / (totals[at] || 1) : (stored ?? 0);
      const reached = value < 0 && kind === 'bar' ? below : above;
      const from = reached[at]!;
      reached[at] = from + value;
      spans[at] = [from, from + value];
    }
    return spans;
  });
}

export const isStacked = ({ grouping }: Pick<ChartGroup, 'grouping'>): boolean =>
  grouping === 'stacked' || grouping === 'percentStacked';

/** Of all that is piled up in one place, whatever its sign; nothing where nothing is. */
export function shareOfPile(group: ChartGroup, index: number, value: number): { share?: number } {
  if (!isStacked(group)) return {};
  const total = group.series.reduce((sum, { values }) => sum + Math.abs(values[index] ?? 0), 0);
  return total > 0 ? { share: value / total } : {};
}

/** Where each bar of a waterfall begins and ends: at the end of the one before, or on the ground for a total. */
export function fallSpans(
  values: ChartSeries['values'],
  totals: readonly number[] = [],
): (Span | undefined)[] {
  let reached = 0;
  return values.map((value, index) => {
    if (value === undefined) return undefined;
    const from = totals.includes(index) ? 0 : reached;
    reached = from + value;
    return [from, reached];
  });
}

/** The least and the largest value that the group draws; nothing for a group without numbers. */
export function rangeOf(group: ChartGroup, counts: Counts = everyNumber): Span | undefined {
  if (group.kind === 'waterfall') {
    return joined(
      group.series.flatMap(({ values }) => fallSpans(values, group.totals)),
      counts,
    );
  }
  if (group.kind === 'boxWhisker') {
    return joined(group.series.flatMap(({ samples = [] }) => samples.map(values => spanOf(values, counts))));
  }
  if (isStacked(group)) {
    const pieces = stacks(group).map(spans => joined(spans, counts));
    return joined(pieces);
  }
  return joined(
    group.series.flatMap(series => [spanOf(series.values, counts), errorSpan(series, 'y', counts)]),
  );
}

/** What the error bars of a series reach in one direction. */
export function errorSpan(
  series: ChartSeries,
  direction: 'x' | 'y',
  counts: Counts = everyNumber,
): Span | undefined {
  const bars = series.errorBars.find(each => each.direction === direction);
  if (!bars || bars.line.none) return undefined;
  const values = direction === 'x' ? (series.xValues ?? []) : series.values;
  const spread = spreadOf(values);
  return joined(
    values.map((value, index) => errorRange(bars, index, value, spread)),
    counts,
  );
}

/** Whether a number has a place on the axis. */
export type Counts = (value: number) => boolean;

const everyNumber: Counts = () => true;

/** Logarithmic axes begin above zero. */
export const countedOn = ({ logBase }: { readonly logBase?: number }): Counts =>
  logBase ? value => value > 0 : everyNumber;

/** Around all ends of spans that count. */
export function joined(spans: readonly (Span | undefined)[], counts: Counts = everyNumber): Span | undefined {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const span of spans) {
    if (!span) continue;
    for (const end of span) {
      if (!counts(end)) continue;
      if (end < low) low = end;
      if (end > high) high = end;
    }
  }
  return low <= high ? [low, high] : undefined;
}

export function spanOf(
  values: readonly (number | undefined)[],
  counts: Counts = everyNumber,
): Span | undefined {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) {
    if (value === undefined || !counts(value)) continue;
    if (value < low) low = value;
    if (value > high) high = value;
  }
  return low <= high ? [low, high] : undefined;
}
