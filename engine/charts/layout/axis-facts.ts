// What an axis measures: the numbers or the categories of all groups that stand on it.
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries, Values } from '#charts/model/series.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { isCalendarFormat } from '#formats/number-format/format-number.ts';
import { bubbleSpan } from './bubble-sizes.ts';
import { type Counts, countedOn, errorSpan, joined, rangeOf, type Span, spanOf } from './data-ranges.ts';
import { type Forecast, forecastOf } from './forecasts.ts';

/**
 * What one axis of the chart measures. It carries either `range` or `categories`, never both,
 * because `axisFacts` settles which from the role in which groups use the axis.
 */
export interface AxisFacts {
  readonly axis: ChartAxis;
  /** Its place among the chart's axes. */
  readonly index: number;
  /**
   * Whether the axis runs from bottom to top. Where bars stand on the axis this follows from their
   * direction, not from the stored position.
   */
  readonly upright: boolean;
  /** Of axes with numbers. */
  readonly range?: Span;
  /** Shares of the whole, always from 0 to 1. */
  readonly isShare: boolean;
  /**
   * Taken from the first series on the axis, so later series with other formats do not change it.
   */
  readonly format?: string;
  /** Of axes with categories. */
  readonly categories?: Categories;
}

/**
 * The places along a category axis, shared by all groups that stand on it.
 */
export interface Categories {
  /**
   * At least 1, even where no series has values or names.
   */
  readonly count: number;
  readonly nameOf: (index: number) => string;
  /** Names that span several categories, from the inside out. */
  readonly outer: readonly (readonly string[])[];
  /**
   * Whether categories take up a slot each, rather than the first and last standing on the ends of
   * the axis.
   */
  readonly between: boolean;
  /** Room for forecasts at both ends, in categories. */
  readonly before: number;
  readonly after: number;
  /** Of categories that are dates. */
  readonly dates?: Values;
  /**
   * The axis' own format if it has one, else that of the series that gives the names.
   */
  readonly format?: string;
}

export interface GroupAxes {
  /** The numbers across in scatter charts, else the categories. */
  readonly across: ChartAxis;
  /**
   * Never the same axis as `across`.
   */
  readonly values: ChartAxis;
}

/** Charts whose points have two numbers each. */
const isPlaced = ({ kind }: ChartGroup): boolean => kind === 'scatter' || kind === 'bubble';

/** Nothing for a group whose axes are missing. */
export function axesOf({ axes }: Pick<Chart, 'axes'>, group: ChartGroup): GroupAxes | undefined {
  // Keeps the order of the group's ids and drops ids that no axis has, so the fallback to `own[0]`
  // below means the first id that was found.
  const own = group.axisIds.flatMap(id => axes.find(axis => axis.id === id) ?? []);
  const isLevel = ({ position }: ChartAxis) => position === 'b' || position === 't';
  // Both axes of a scatter or bubble chart may be value axes, so position tells them apart there
  // and kind does elsewhere.
  const across = isPlaced(group) ? (own.find(isLevel) ?? own[0]) : own.find(axis => axis.kind === 'category');
  // Without the check against `across`, a scatter chart could get its horizontal axis back as its
  // value axis.
  const values = own.find(axis => axis !== across && axis.kind === 'value');
  return across && values && { across, values };
}

interface PlacedGroup extends GroupAxes {
  readonly group: ChartGroup;
}

/** `room` is about what the plot will have, where bubbles need some. */
export function axisFacts(
  chart: Chart,
  format: FormatValue,
  room: { readonly width: number; readonly height: number } = { width: 1, height: 1 },
): AxisFacts[] {
  // A chart without any series keeps its empty groups, so its axes still appear; beside groups
  // with series, an empty group is dropped.
  const isBare = chart.groups.every(({ series }) => series.length === 0);
  const placed = chart.groups.flatMap((group): PlacedGroup[] => {
    // Webs draw their axes themselves; those of hidden series have nothing to tell.
    const isLeftOut = group.kind === 'radar' || (group.series.length === 0 && !isBare);
    const axes = isLeftOut ? undefined : axesOf(chart, group);
    return axes ? [{ group, ...axes }] : [];
  });
  // Worked out once and keyed by series, since both the value axis and the axis across need them.
  const forecasts = new Map<ChartSeries, Forecast>();
  for (const { group } of placed) {
    // Trendlines follow a series' own values, which in a pile are not where its marks are drawn,
    // so piled groups add no forecasts.
    if (group.grouping !== 'standard' && group.grouping !== 'clustered') continue;
    for (const series of group.series) {
      const forecast = forecastOf(series);
      if (forecast) forecasts.set(series, forecast);
    }
  }
  // An axis that no placed group uses yields no entry. The result can thus be shorter than
  // `chart.axes`, while `index` still counts in the full list.
  return chart.axes.flatMap((axis, index): AxisFacts[] => {
    // Comparing by identity works because `axesOf` hands out the very objects of `chart.axes`.
    const measured = placed.filter(each => each.values === axis).map(each => each.group);
    const along = placed.filter(each => each.across === axis);
    const upright = isUpright(axis, [...measured, ...along.map(({ group }) => group)], measured.length > 0);
    const common = { axis, index, upright, isShare: false };
    // The shorter side of the plot as a share of this axis' length, which turns bubble radii into
    // shares of the axis. In a room of 400 by 200 it is 0.5 for the level axis and 1 for the
    // upright one.
    const side = Math.min(room.width, room.height) / Math.max(upright ? room.height : room.width, 1);
    if (measured.length > 0)
      return [{ ...common, ...valueFacts(measured, forecasts, side, countedOn(axis)) }];
    if (along.length === 0) return [];
    const series = along.flatMap(({ group }) => group.series);
    // The first group decides for the whole axis whether it has numbers or categories.
    if (isPlaced(along[0]!.group))
      return [{ ...common, ...acrossFacts(along, series, forecasts, side, countedOn(axis)) }];
    return [{ ...common, categories: categoriesOf(axis, along, forecasts, format) }];
  });
}

/** Some programs write the sides of upright bars for lying ones. */
function isUpright({ position }: ChartAxis, groups: readonly ChartGroup[], isMeasured: boolean): boolean {
  // One bar group settles the direction for all groups on the axis. With lying bars (`level` true)
  // the value axis gives true !== true, so it is level, and the category axis gives true !==
  // false, so it is upright.
  const bars = groups.find(({ kind }) => kind === 'bar');
  return bars ? bars.level !== isMeasured : position === 'l' || position === 'r';
}

type Forecasts = ReadonlyMap<ChartSeries, Forecast>;

/**
 * Joins the ranges of the groups, their bubbles and their forecasts, leaving out ends that have no
 * place on the axis, such as zero on a logarithmic one. If nothing is left the range is 0 to 1.
 * Expects at least one group, though that group may have no series.
 */
function valueFacts(groups: readonly ChartGroup[], forecasts: Forecasts, side: number, counts: Counts) {
  const format = groups[0]!.series[0]?.valueFormat;
  const beyond = groups.flatMap(group => group.series.map(series => forecasts.get(series)?.values));
  const bubbles = groups.filter(isBubbles).map(group => bubbleSpan(group, ({ values }) => values, side));
  return {
    range:
      joined([...groups.map(group => rangeOf(group, counts)), ...bubbles, ...beyond], counts) ??
      ([0, 1] as const),
    isShare: groups.every(group => group.grouping === 'percentStacked'),
    ...(format && { format }),
  };
}

const isBubbles = ({ kind }: ChartGroup) => kind === 'bubble';

function acrossFacts(
  along: readonly PlacedGroup[],
  series: readonly ChartSeries[],
  forecasts: Forecasts,
  side: number,
  counts: Counts,
) {
  // Points without x numbers stand at 1, 2, 3 and so on.
  const numbersOf = ({ xValues, values }: ChartSeries) => xValues ?? values.map((_, index) => index + 1);
  const bubbles = along
    .filter(({ group }) => isBubbles(group))
    .map(({ group }) => bubbleSpan(group, numbersOf, side));
  // Mirrors `numbersOf`: four values without x numbers span 1 to 4, and a series without values
  // still gives 1 to 1.
  const spans = series.flatMap((each): (Span | undefined)[] => [
    each.xValues ? spanOf(each.xValues, counts) : [1, Math.max(each.values.length, 1)],
    errorSpan(each, 'x', counts),
    forecasts.get(each)?.across,
  ]);
  const format = series[0]?.xFormat;
  return { range: joined([...spans, ...bubbles], counts) ?? ([0, 1] as const), ...(format && { format }) };
}

function categoriesOf(
  axis: ChartAxis,
  along: readonly PlacedGroup[],
  forecasts: Forecasts,
  format: FormatValue,
): Categories {
  const series = along.flatMap(({ group }) => group.series);
  // One series gives names, outer levels, values and format together, so that they belong to the
  // same categories.
  const named = series.find(each => each.categories.length > 0);
  const count = series.reduce(
    (most, { values, categories }) => Math.max(most, values.length, categories.length),
    1,
  );
  // A single group that needs whole slots, such as bars, imposes them on every group that shares
  // the axis.
  const isBetween = along.some(
    ({ group, values }) => group.kind === 'bar' || (group.kind !== 'surface' && values.between),
  );
  // Forecasts count categories from 1. With 5 categories and a reach of 0 to 7, `before` becomes 1
  // - 0 = 1 and `after` 7 - 5 = 2; without forecasts both are 0.
  const beyond = joined(series.map(each => forecasts.get(each)?.across));
  const code = axis.format ?? named?.categoryFormat;
  return {
    count,
    between: isBetween || count === 1,
    outer: axis.isSingleLevel ? [] : (named?.outerCategories ?? []),
    before: Math.max(1 - (beyond?.[0] ?? 1), 0),
    after: Math.max((beyond?.[1] ?? count) - count, 0),
    // Formats the stored value where there is a telling format, else takes the stored text. A gap
    // in the names stays empty, but if no series has names the categories are numbered from 1.
    nameOf: index => {
      const value = named?.categoryValues?.[index];
      if (value !== undefined && code && code !== 'General') return format(value, code);
      return named?.categories[index] ?? (named ? '' : String(index + 1));
    },
    ...(named && isDated(axis, named) && { dates: named.categoryValues! }),
    ...(code && { format: code }),
  };
}

/** The data tell where the axis leaves it to the program. */
function isDated({ isDate }: ChartAxis, { categoryValues, categoryFormat }: ChartSeries): boolean {
  // An explicit no wins, and without a single stored value even an axis marked as a date axis is
  // not treated as one.
  if (isDate === false || !categoryValues?.some(value => value !== undefined)) return false;
  return isDate === true || (categoryFormat !== undefined && isCalendarFormat(categoryFormat));
}
