// What painters of series share.
import type { PlacedAxis } from '#charts/layout/plot.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ElementName } from '#charts/model/places.ts';
import { type ChartSeries, numberOfPoint } from '#charts/model/series.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import type { Box } from '#types/scene.ts';

export interface GroupFrame {
  /** The categories, or the numbers across. */
  readonly across: PlacedAxis;
  readonly values: PlacedAxis;
  readonly box: Box;
  /** The group's name in places. */
  readonly name: ElementName;
}

export interface PaintTools {
  readonly chart: Chart;
  readonly brush: ChartBrush;
  readonly looks: SeriesLooks;
  readonly format: FormatValue;
  /** Runs when all marks are there, for what lies over them. */
  readonly later: (paint: () => void) => void;
  /** Where equations of trendlines stand already. */
  readonly equations: Box[];
  /** The title and the legend, which no equation is to cover by itself. */
  readonly texts: Box[];
}

export const seriesName = ({ position }: ChartSeries): ElementName => `series:${position}`;

export const pointName = (series: ChartSeries, index: number): ElementName =>
  `series:${series.position}/point:${numberOfPoint(series, index)}`;

export type GroupPainter = (group: ChartGroup, frame: GroupFrame, tools: PaintTools) => void;
