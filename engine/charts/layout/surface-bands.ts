// The steps of height by which a surface is colored.

import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { type StatedScale, solidScale, ticksOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { SeriesLooks } from '#charts/styles/series-look.ts';
import { axesOf } from './axis-facts.ts';
import { rangeOf, type Span } from './data-ranges.ts';

export interface SurfaceBand {
  readonly from: number;
  readonly to: number;
  readonly text: string;
  readonly look: MarkLook;
}

const mostBands = 6;

/** The same in the legend as at the axis, whatever room that has. */
export const surfaceScale = (stated: StatedScale, range: Span): ValueScale =>
  solidScale(stated, range, mostBands, 1);

/** From the lowest one up. */
export function surfaceBands(
  chart: Pick<Chart, 'axes'>,
  group: ChartGroup,
  looks: SeriesLooks,
  format: FormatValue,
): SurfaceBand[] {
  const axis = axesOf(chart, group)?.values;
  const ticks = ticksOf(surfaceScale(axis ?? {}, rangeOf(group) ?? [0, 1]));
  const code = axis?.format ?? group.series[0]?.valueFormat;
  return ticks.slice(1).map((to, index) => {
    const from = ticks[index]!;
    const color = looks.colorAt(index, ticks.length - 1);
    return {
      from,
      to,
      text: `${format(from, code)}-${format(to, code)}`,
      look: group.surface?.bands[index] ?? { fill: { type: 'solid', color } },
    };
  });
}
