// What painters of series share.

import type { FormatValue, PlacedAxis } from '#charts/layout/plot.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ElementName } from '#charts/model/places.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';

export interface GroupFrame {
  /** The categories, or the numbers across. */
  readonly across: PlacedAxis;
  readonly values: PlacedAxis;
}

export interface PaintTools {
  readonly brush: ChartBrush;
  readonly looks: SeriesLooks;
  readonly format: FormatValue;
  readonly blanks: Chart['blanks'];
  readonly view: Chart['view'];
  /** Runs when all marks are there, for what lies over them. */
  readonly later: (paint: () => void) => void;
}

export const seriesName = ({ position }: ChartSeries): ElementName => `series:${position}`;

export const pointName = (series: ChartSeries, index: number): ElementName =>
  `${seriesName(series)}/point:${index}`;

export type GroupPainter = (group: ChartGroup, frame: GroupFrame, tools: PaintTools) => void;
