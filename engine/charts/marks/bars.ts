// Bars that stand or lie, beside each other or piled up.

import { isStacked, stacks } from '#charts/layout/data-ranges.ts';
import { categoryAt, type PlacedAxis, valueAt } from '#charts/layout/plot.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import { labelOf, paintDataLabel } from './data-labels.ts';
import { type GroupPainter, pointName } from './group-painter.ts';

export const paintBars: GroupPainter = (group, { across, values }, { brush, looks, format, later }) => {
  const spans = isStacked(group) ? stacks(group) : undefined;
  const { offsets, width } = barPlaces(group, Math.abs(across.to - across.from) / across.count);
  // Where the first category stands above or right of the last, the bars of one category are turned as well.
  const direction = Math.sign(across.to - across.from) || 1;
  const base = values.scale!.logBase ? values.scale!.min : 0;
  for (const [place, series] of group.series.entries()) {
    for (const [index, value] of series.values.entries()) {
      if (value === undefined) continue;
      const [from, to] = spans?.[place][index] ?? [base, value];
      const middle = categoryAt(across, index) + direction * offsets[place];
      const bar = barBox(values, middle, width, from, to);
      brush.within(pointName(series, index), () => brush.rect(bar, looks.filled(group, series, index)));
      const label = labelOf(series, { index, value }, format);
      if (!label) continue;
      const { text, labels } = label;
      const position = labels.position ?? (spans ? 'ctr' : 'outEnd');
      const size = { width: brush.widthOf(text, labels.font), height: labels.font.size };
      const at = labelPlace(bar, position, values, to >= from, size);
      later(() => brush.within(`${pointName(series, index)}/label`, () => paintDataLabel(brush, label, at)));
    }
  }
};

/** How far the middle of each series' bar stands from the middle of its category. */
function barPlaces(group: ChartGroup, slot: number): { offsets: readonly number[]; width: number } {
  const count = isStacked(group) ? 1 : group.series.length;
  const advance = 1 - (isStacked(group) ? 0 : group.overlap / 100);
  const width = slot / (1 + (count - 1) * advance + group.gapWidth / 100);
  const offsets = group.series.map((_, index) =>
    isStacked(group) ? 0 : (index - (count - 1) / 2) * width * advance,
  );
  return { offsets, width };
}

function barBox(values: PlacedAxis, middle: number, width: number, from: number, to: number): Box {
  const [start, end] = [valueAt(values, from), valueAt(values, to)];
  const [low, length] = [Math.min(start, end), Math.abs(end - start)];
  return values.upright
    ? { x: middle - width / 2, y: low, width, height: length }
    : { x: low, y: middle - width / 2, width: length, height: width };
}

function labelPlace(
  bar: Box,
  position: string,
  { upright, axis }: PlacedAxis,
  isRising: boolean,
  text: Pick<Box, 'width' | 'height'>,
): Point {
  const middle = { x: bar.x + bar.width / 2, y: bar.y + bar.height / 2 };
  if (position === 'ctr') return middle;
  const room = upright ? text.height * 0.6 + 2 : text.width / 2 + 3;
  const isUp = isRising !== axis.reversed;
  const isBase = position === 'inBase';
  // Up and right are where values rise; the base lies at the other end.
  const sign = isUp !== isBase ? 1 : -1;
  const inwards = position === 'outEnd' ? 1 : -1;
  const reach = (upright ? bar.height : bar.width) / 2 + inwards * room;
  return upright ? { ...middle, y: middle.y - sign * reach } : { ...middle, x: middle.x + sign * reach };
}
