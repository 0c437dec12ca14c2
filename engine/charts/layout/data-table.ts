// How large the table below the plot is, which holds the numbers of all series.
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { type ChartBrush, lineStep } from '#charts/paint/brush.ts';

export interface TableSize {
  /** In the order of its rows. */
  readonly series: readonly ChartSeries[];
  readonly rowHeight: number;
  /** Of the column on the left, with the names and keys of the series. */
  readonly nameWidth: number;
  readonly height: number;
}

/** Between the texts and lines of the table. */
export const tablePadding = 4;

export function tableSize({ dataTable, groups }: Chart, brush: ChartBrush): TableSize | undefined {
  const series = groups.flatMap(group => (isUpwards(group) ? group.series.toReversed() : group.series));
  if (!dataTable || series.length === 0) return undefined;
  const { font, keys } = dataTable;
  const widest = series.reduce((most, { name }) => Math.max(most, brush.widthOf(name, font)), 0);
  const rowHeight = font.size * lineStep + 3;
  return {
    series,
    rowHeight,
    nameWidth: widest + 2 * tablePadding + (keys ? keyWidth(font.size) + tablePadding : 0),
    height: rowHeight * (series.length + 1),
  };
}

/** Where marks lie above each other, the last series is the uppermost one. */
const isUpwards = ({ kind, level, grouping }: ChartGroup): boolean =>
  (kind === 'bar' && level) || ((kind === 'bar' || kind === 'area') && /stacked/i.test(grouping));

/** Of the sign before a series' name. */
export const keyWidth = (size: number) => size * 1.2;
