// How far the texts below or above an axis reach beyond its ends: level ones stand halfway outside.
import type { ChartBrush } from '#charts/paint/brush.ts';
import { type MeasuredAxis, slotAt, valueAt } from './place-axis.ts';

export interface LabelReach {
  readonly left: number;
  readonly right: number;
}

export function labelReach(placed: MeasuredAxis, brush: ChartBrush): LabelReach {
  const { axis, names, ticks, labels, from, to } = placed;
  const texts = names
    ? names.shown.map(({ index, text }) => ({ at: slotAt(placed, index), text }))
    : ticks.map((tick, index) => ({ at: valueAt(placed, tick), text: labels[index]! }));
  const rotation = names?.rotation ?? axis.labelRotation ?? 0;
  // Turned texts end or begin where they belong.
  const before = rotation === 0 ? 0.5 : rotation < 0 ? 1 : 0;
  const level = Math.cos((rotation * Math.PI) / 180);
  const [low, high] = from < to ? [from, to] : [to, from];
  const reach = { left: 0, right: 0 };
  for (const { at, text } of texts) {
    const width = level * Math.max(...text.split('\n').map(line => brush.widthOf(line, axis.font)));
    reach.left = Math.max(reach.left, width * before - (at - low));
    reach.right = Math.max(reach.right, width * (1 - before) - (high - at));
  }
  return reach;
}
