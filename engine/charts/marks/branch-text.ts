// What a branch of a treemap or a sunburst says.
import type { Branch } from '#charts/layout/hierarchy.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { PaintTools } from './group-painter.ts';

/** Its name, its size and that of the series, as far as the labels tell them. */
export function branchText({ name, size }: Branch, series: ChartSeries, { format }: PaintTools): string {
  const { labels } = series;
  if (!labels) return '';
  return [
    labels.series && series.name,
    labels.category && name,
    labels.value && format(size, labels.format ?? series.valueFormat),
  ]
    .filter(Boolean)
    .join(labels.separator);
}
