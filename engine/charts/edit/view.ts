// From where one looks at a solid chart.

import { cannotChange } from '#charts/stored/refused.ts';
import { writeValue } from '#charts/stored/values.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { PlotChange } from './element-change.ts';

export function changeView(
  chart: LosslessNode,
  { tilt, turn, perspective, isOblique, depth, height }: PlotChange,
): void {
  // Rounding comes after doubling, so 12.3 degrees are stored as 25.
  const values = {
    rotX: tilt,
    rotY: turn,
    depthPercent: depth,
    hPercent: height,
    rAngAx: isOblique,
    // Stored in halves of a degree.
    perspective: perspective === undefined ? undefined : Math.round(perspective * 2),
  };
  // Comes before the lookup, so that a change to none of these values passes even for a chart
  // without view3D.
  if (Object.values(values).every(value => value === undefined)) return;
  const view = first(chart, 'view3D');
  // Thrown before the first write, which leaves the chart as it was.
  if (!view) throw cannotChange();
  for (const [name, value] of Object.entries(values)) writeValue(view, name, value);
}
