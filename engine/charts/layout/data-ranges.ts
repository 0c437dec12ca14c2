// What the series of a group reach on their value axis, alone or piled up.
import type { ChartGroup } from '#charts/model/chart.ts';

export type Span = readonly [from: number, to: number];

/**
 * For each series, where its piece of every category begins and ends. Bars pile up values below zero on their own;
 * lines and areas run through both signs. Shares of the whole are fractions.
 */
export function stacks({ series, grouping, kind }: ChartGroup): readonly (readonly (Span | undefined)[])[] {
  const count = Math.max(...series.map(({ values }) => values.length), 0);
  const totals = Array.from({ length: count }, (_, at) =>
    series.reduce((sum, { values }) => sum + Math.abs(values[at] ?? 0), 0),
  );
  const above = new Array<number>(count).fill(0);
  const below = new Array<number>(count).fill(0);
  return series.map(({ values }) =>
    Array.from({ length: count }, (_, at) => {
      const stored = values[at];
      if (stored === undefined && kind === 'bar') return undefined;
      const value = grouping === 'percentStacked' ? (stored ?? 0) / (totals[at] || 1) : (stored ?? 0);
      const pile = value < 0 && kind === 'bar' ? below : above;
      const from = pile[at];
      pile[at] += value;
      return [from, pile[at]] as const;
    }),
  );
}

export const isStacked = ({ grouping }: ChartGroup): boolean =>
  grouping === 'stacked' || grouping === 'percentStacked';

/** The least and the largest value that the group draws; nothing for a group without numbers. */
export function rangeOf(group: ChartGroup): Span | undefined {
  const values = isStacked(group)
    ? stacks(group).flatMap(spans => spans.flatMap(span => span ?? []))
    : group.series.flatMap(({ values }) => values.filter(value => value !== undefined));
  return spanOf(values);
}

export function spanOf(values: readonly (number | undefined)[]): Span | undefined {
  let span: Span | undefined;
  for (const value of values) {
    if (value === undefined) continue;
    span = span ? [Math.min(span[0], value), Math.max(span[1], value)] : [value, value];
  }
  return span;
}
