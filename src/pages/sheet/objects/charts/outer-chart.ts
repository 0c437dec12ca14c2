// The chart of another document whose cells are edited here.
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { OuterSeries } from '#xlsx/edit/charts/outer-chart.ts';

/** A chart of the document around this workbook, which holds nothing but its cells. */
export interface OuterChart extends OuterSeries {
  readonly form?: ChartFormName | undefined;
  /** What a person pulled its range to; the document around takes it from here. */
  readonly pulled?: readonly SeriesSource[];
}
