// What an axis measures: the numbers or the categories of all groups that stand on it.
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import { rangeOf, type Span, spanOf } from './data-ranges.ts';

export interface AxisFacts {
  readonly axis: ChartAxis;
  /** Its place among the chart's axes. */
  readonly index: number;
  readonly upright: boolean;
  /** Of axes with numbers. */
  readonly range?: Span;
  /** Shares of the whole, always from 0 to 1. */
  readonly isShare: boolean;
  readonly format?: string;
  readonly count: number;
  readonly categories: readonly string[];
  readonly between: boolean;
}

export interface GroupAxes {
  /** The numbers across in scatter charts, else the categories. */
  readonly across: ChartAxis;
  readonly values: ChartAxis;
}

/** Charts whose points have two numbers each. */
export const isPlaced = ({ kind }: ChartGroup): boolean => kind === 'scatter' || kind === 'bubble';

/** Nothing for a group whose axes are missing. */
export function axesOf({ axes }: Chart, group: ChartGroup): GroupAxes | undefined {
  const own = group.axisIds.flatMap(id => axes.find(axis => axis.id === id) ?? []);
  const isLevel = ({ position }: ChartAxis) => position === 'b' || position === 't';
  const across = isPlaced(group) ? (own.find(isLevel) ?? own[0]) : own.find(axis => axis.kind === 'category');
  const values = own.find(axis => axis !== across && axis.kind === 'value');
  return across && values && { across, values };
}

export function axisFacts(chart: Chart): AxisFacts[] {
  const placed = chart.groups.flatMap(group => {
    // Webs draw their axes themselves.
    const axes = group.kind === 'radar' ? undefined : axesOf(chart, group);
    return axes ? [{ group, ...axes }] : [];
  });
  return chart.axes.flatMap((axis, index): AxisFacts[] => {
    const measured = placed.filter(each => each.values === axis).map(each => each.group);
    const along = placed.filter(each => each.across === axis);
    if (measured.length === 0 && along.length === 0) return [];
    const upright = axis.position === 'l' || axis.position === 'r';
    const common = { axis, index, upright, isShare: false, count: 0, categories: [], between: false };
    if (measured.length > 0) {
      const format = measured[0].series[0]?.valueFormat;
      const isShare = measured.every(group => group.grouping === 'percentStacked');
      const reached = spanOf(measured.flatMap(group => rangeOf(group) ?? []));
      return [{ ...common, range: reached ?? [0, 1], isShare, ...(format && { format }) }];
    }
    const series = along.flatMap(({ group }) => group.series);
    if (isPlaced(along[0].group)) {
      const numbers = series.flatMap(({ xValues, values }) => xValues ?? values.map((_, index) => index + 1));
      return [{ ...common, range: spanOf(numbers) ?? [0, 1] }];
    }
    const categories = series.find(each => each.categories.length > 0)?.categories ?? [];
    const count = Math.max(...series.map(({ values }) => values.length), categories.length, 1);
    const isBetween = along.some(({ group, values }) => group.kind === 'bar' || values.between);
    return [{ ...common, count, categories, between: isBetween || count === 1 }];
  });
}
