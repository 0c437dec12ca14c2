// What painters of series share.
import type { Chart, ChartGroup } from '#charts/chart.ts';
import type { FormatValue, PlacedAxis } from '#charts/layout/plot.ts';
import type { ChartBrush } from './brush.ts';
import type { SeriesLooks } from './series-look.ts';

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
  /** Runs when all marks are there, for what lies over them. */
  readonly later: (paint: () => void) => void;
}

export type GroupPainter = (group: ChartGroup, frame: GroupFrame, tools: PaintTools) => void;
