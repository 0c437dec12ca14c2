// How large bubbles are, and the room that they need on their axes.
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { Span } from './data-ranges.ts';

/**
 * The radius of each bubble, as a share of the shorter side of the plot: the largest is a quarter of it wide, all others are
 * in proportion, by area or by width.
 */
export function bubbleRadii(group: ChartGroup): ReadonlyMap<ChartSeries, readonly number[]> {
  const { series, isSizeWidth, bubbleScale } = group;
  const sizes = new Map(series.map(each => [each, sizesOf(group, each)]));
  const largest = [...sizes.values()].reduce(
    (most, own) => own.reduce((one, size) => Math.max(one, size), most),
    0,
  );
  const shareOf = (size: number) => (isSizeWidth ? size / largest : Math.sqrt(size / largest));
  const radius = (size: number) => (largest > 0 ? (bubbleScale / 800) * shareOf(size) : 0);
  return new Map([...sizes].map(([each, own]) => [each, own.map(radius)]));
}

const sizesOf = ({ showsNegativeBubbles }: ChartGroup, { sizes, values }: ChartSeries): number[] =>
  values.map((_, index) => {
    const size = sizes ? (sizes[index] ?? 0) : 1;
    return showsNegativeBubbles ? Math.abs(size) : Math.max(size, 0);
  });

/** The range over which bubbles reach whose middles have these numbers; `side` is what the shorter side is of the axis. */
export function bubbleSpan(
  group: ChartGroup,
  numbersOf: (series: ChartSeries) => readonly (number | undefined)[],
  side: number,
): Span | undefined {
  const radii = bubbleRadii(group);
  const bubbles = group.series.flatMap(series =>
    numbersOf(series).flatMap((value, index) => {
      const radius = (radii.get(series)![index] ?? 0) * side;
      return value === undefined || radius === 0 ? [] : [{ value, radius }];
    }),
  );
  if (bubbles.length === 0) return undefined;
  const middles = bubbles.map(({ value }) => value);
  let [low, high] = [
    middles.reduce((one, other) => Math.min(one, other)),
    middles.reduce((one, other) => Math.max(one, other)),
  ];
  // The longer the axis, the more of it a bubble takes.
  for (let round = 0; round < 4; round++) {
    const length = Math.max(high, 0) - Math.min(low, 0);
    low = bubbles.reduce((one, { value, radius }) => Math.min(one, value - radius * length), low);
    high = bubbles.reduce((one, { value, radius }) => Math.max(one, value + radius * length), high);
  }
  return [low, high];
}
