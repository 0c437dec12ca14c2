// Solid bars: boxes, cylinders, cones and pyramids, beside each other, piled up or behind each other.
import { isStacked, stacks } from '#charts/layout/data-ranges.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { blockFaces, paintFaces, paintRound, slimness } from './bodies.ts';
import type { Space } from './space.ts';

export function paintColumns(group: ChartGroup, space: Space, tools: PaintTools): void {
  const { brush, looks } = tools;
  const spans = isStacked(group) ? stacks(group) : undefined;
  const isClustered = group.grouping === 'clustered';
  const beside = isClustered ? group.series.length : 1;
  const breadth = 1 / space.count / (beside + group.gapWidth / 100);
  const { min, max } = space.scale;
  const base = Math.min(Math.max(0, min), max);
  const place = (series: number, index: number) =>
    space.alongOf(index) + (isClustered ? (series - (beside - 1) / 2) * breadth : 0);
  for (const { series: row, index } of paintingOrder(group, space)) {
    const series = group.series[row]!;
    const value = series.values[index];
    if (value === undefined) continue;
    const [from, to] = spans?.[row][index] ?? [base, value];
    const front =
      (group.grouping === 'standard' ? row : 0) * space.rowDepth + (space.rowDepth - space.markDepth) / 2;
    const middle = place(row, index);
    const [low, high] = [
      space.at(middle - breadth / 2, from, front),
      space.at(middle + breadth / 2, to, front + space.markDepth),
    ];
    const rising = (one: number, other: number) =>
      one < other ? ([one, other] as const) : ([other, one] as const);
    const block = { x: rising(low.x, high.x), y: rising(low.y, high.y), z: [low.z, high.z] as const };
    const shape = series.shape ?? group.shape;
    const ends = slimness(shape, from, to, spans ? totalAt(spans, index) : value, to < 0 ? min : max);
    const slim = to < from ? ([ends[1], ends[0]] as const) : ends;
    const look = looks.filled(group, series, index);
    const isRound = shape !== 'box' && !shape.startsWith('pyramid') && !space.level;
    brush.within(pointName(series, index), () => {
      if (isRound) paintRound(brush, block, slim, look, space.project);
      else
        paintFaces(
          brush,
          blockFaces(block, ...(space.level ? ([1, 1] as const) : slim)),
          look,
          space.project,
        );
    });
    const label = labelOf(group, series, { index, value }, tools);
    if (!label) continue;
    const end = space.project({
      x: space.level ? high.x : (low.x + high.x) / 2,
      y: space.level ? (low.y + high.y) / 2 : high.y,
      z: front,
    });
    const half = spans ? space.project(space.at(middle, (from + to) / 2, front)) : undefined;
    const { block: text } = label;
    const automatic = space.level
      ? { x: end.x + text.width / 2 + 4, y: end.y }
      : { x: end.x, y: end.y - text.height / 2 - 2 };
    tools.later(() => paintDataLabel(tools, label, { ...(half ?? automatic), anchor: end }));
  }
}

const totalAt = (spans: ReturnType<typeof stacks>, index: number): number =>
  spans.reduce((most, pieces) => Math.max(most, pieces[index]?.[1] ?? 0), 0);

interface Mark {
  readonly series: number;
  readonly index: number;
}

/** Back rows first; within a row from the side that is further away; piles from the ground. */
function paintingOrder(group: ChartGroup, { count, camera, across }: Space): Mark[] {
  const isRows = group.grouping === 'standard';
  const indexes = Array.from({ length: count }, (_, index) => index);
  const series = [...group.series.keys()];
  const isTurned = camera.isFromRight === (across.axis.reversed ?? false);
  const along = isTurned && !group.level ? indexes.toReversed() : indexes;
  if (isRows) return series.toReversed().flatMap(row => along.map(index => ({ series: row, index })));
  const within = group.grouping === 'clustered' && isTurned && !group.level ? series.toReversed() : series;
  return along.flatMap(index => within.map(row => ({ series: row, index })));
}
