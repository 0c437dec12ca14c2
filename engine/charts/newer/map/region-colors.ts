// Which color a region of a map has: by its number, between the colors of the least and the largest, or by its text.
import type { ChartGroup } from '#charts/model/chart.ts';
import type { MapColor } from '#charts/model/map.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, resolveColorText, withTransforms } from '#drawing/colors/color-text.ts';

/**
 * The number is in the units of the series' values. colorAt searches a list of these from its
 * start, so it needs them in rising order.
 */
export interface ColorStop {
  readonly number: number;
  readonly color: string;
}

/** From the least number up; nothing for a map that is colored by texts, or has no numbers. */
export function colorStops(
  { map }: ChartGroup,
  series: ChartSeries,
  looks: SeriesLooks,
  colors: ColorsBySlot,
): readonly ColorStop[] | undefined {
  const numbers = series.values.filter(value => value !== undefined && Number.isFinite(value)) as number[];
  // This has to come before the two reductions, which have no first value and would throw for an
  // empty list.
  if (!map || map.groups || numbers.length === 0) return undefined;
  const least = numbers.reduce((one, other) => Math.min(one, other));
  const most = numbers.reduce((one, other) => Math.max(one, other));
  const strong = series.look.fill?.color ?? looks.colorAt(series.position, 1);
  // Only the count of stated colors chooses between three usual colors and two; in a scale of two,
  // the series' own color stands for the most.
  const usual = map.colors.length > 2 ? ['#F8696B', '#FFEB84', '#63BE7B'] : [paleOf(strong), strong];
  // A stated number wins over a share, and a share over an even spread. For values from 10 to 30,
  // three open places give 10, 20 and 30, while a share of 0.25 gives 15.
  const numberOf = ({ at }: MapColor, index: number) => {
    if (at && 'number' in at) return at.number;
    return least + (at?.share ?? index / (usual.length - 1)) * (most - least);
  };
  return usual.map((automatic, index) => {
    const stated = map.colors[index] ?? {};
    // A stated color that can't be resolved gives way to the usual one at its place.
    const color = resolveColorText(stated.color ?? automatic, colors) ?? automatic;
    return { number: numberOf(stated, index), color };
  });
}

/**
 * A fifth of the luminance remains and four fifths are added: 0.5 becomes 0.9.
 */
const paleOf = (color: string) =>
  withTransforms(color, [
    { name: 'lumMod', value: 20_000 },
    { name: 'lumOff', value: 80_000 },
  ]);

/**
 * Mixes the two stops around the value: with stops at 0 and 10, a value of 2.5 lies a quarter of
 * the way. Values outside take the color of the nearest end. There must be at least one stop.
 */
export function colorAt(stops: readonly ColorStop[], value: number): string {
  const next = stops.findIndex(({ number }) => number >= value);
  if (next < 0) return stops.at(-1)!.color;
  const [low, high] = [stops[Math.max(next - 1, 0)]!, stops[next]!];
  // Below the first stop both are the same one, and stated stops may share a number; 1 avoids a
  // division by zero.
  const way = high.number > low.number ? (value - low.number) / (high.number - low.number) : 1;
  const [from, to] = [parseHex(low.color), parseHex(high.color)];
  if (!from || !to) return high.color;
  return hexOf(
    [0, 1, 2].map(at => from[at]! + Math.min(Math.max(way, 0), 1) * (to[at]! - from[at]!)) as never,
  );
}
