// A chart in words, for whoever reads its document as text.
import type { Chart } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { formOfGroups } from './form-of-groups.ts';

const mostPoints = 60;

const onOneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The name of the only series is a title; where there are several, the usual words wait for one. */
export const waitsForTitle = ({ groups, title }: Chart): boolean =>
  title?.isAutomatic === true && groups.flatMap(group => group.series).length !== 1;

/** Its kind and title: column chart “Sales”. */
export function chartName(chart: Chart): string {
  const { groups, newerForm, title } = chart;
  const form = newerForm ?? formOfGroups(groups) ?? 'combined';
  if (!title) return `${form} chart`;
  const text = ` “${onOneLine(title.text)}”`;
  if (waitsForTitle(chart)) return `${form} chart without a title: it shows${text}`;
  if (title.isAutomatic) return `${form} chart`;
  return `${form} chart${text}`;
}

/** With its numbers in rows, as edits take them: column chart: | North | South / Jan | 12 | 5. */
export function chartText(chart: Chart): string {
  const series = chart.groups.flatMap(group => group.series);
  const [first] = series;
  if (!first) return chartName(chart);
  const count = Math.max(...series.map(({ values }) => values.length));
  const shown = Array.from({ length: Math.min(count, mostPoints) }, (_, point) =>
    [pointName(first, point), ...series.flatMap(each => numbersAt(each, point))].join(' | '),
  );
  const names = series.flatMap(({ name, sizes }) => [onOneLine(name), ...(sizes ? ['sizes'] : [])]);
  const more = count > mostPoints ? [`… ${count - mostPoints} more`] : [];
  return `${chartName(chart)}: ${[['', ...names].join(' | ').trim(), ...shown, ...more].join(' / ')}`;
}

const pointName = ({ categories, xValues }: ChartSeries, point: number) =>
  String(xValues?.[point] ?? onOneLine(categories[point] ?? ''));

const numbersAt = ({ values, sizes }: ChartSeries, point: number) => [
  values[point] ?? '',
  ...(sizes ? [sizes[point] ?? ''] : []),
];
