// The chart of another document whose cells are edited here.
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { OuterSeries } from '#xlsx/edit/charts/outer-chart.ts';
import type { Step } from '#xlsx/edit/history/history.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** A chart of the document around this workbook, which holds nothing but its cells. */
export interface OuterChart extends OuterSeries {
  readonly form?: ChartFormName | undefined;
  /** What a person pulled its range to; the document around takes it from here. */
  readonly pulled?: readonly SeriesSource[];
}

/** The workbook as a chart around it has heard of it. */
export interface OuterVersion {
  readonly step: Step | undefined;
  /** Of each sheet. */
  readonly cells: readonly Sheet['cells'][];
}
