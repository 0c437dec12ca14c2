// Solid bars: boxes, cylinders, cones and pyramids, beside each other, piled up or behind each other.
import { isStacked, type Span, stacks } from '#charts/layout/data-ranges.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { type Block, blockFaces, paintFaces, paintRound, slimness } from './bodies.ts';
import type { SpacePoint } from './camera.ts';
import { rowsFromBack, type Space } from './space.ts';

export function paintColumns(group: ChartGroup, space: Space, tools: PaintTools): void {
  const spans = isStacked(group) ? stacks(group) : undefined;
  const isClustered = group.grouping === 'clustered';
  const beside = isClustered ? group.series.length : 1;
  // A category's share of the axis is split into the bars beside each other and the gap, which is
  // told in percent of a bar. With 4 categories, 2 clustered series and a gap of 150, a bar is
  // 0.25 / 3.5, about 0.071, wide.
  const breadth = 1 / space.count / (beside + group.gapWidth / 100);
  const { min, max } = space.scale;
  // Bars start at zero, or at the end of the scale nearest to it where zero is off the scale: from
  // 10 to 50 they start at 10.
  const base = Math.min(Math.max(0, min), max);
  for (const { series: row, index } of paintingOrder(group, space)) {
    const value = group.series[row]!.values[index];
    if (value === undefined) continue;
    // Centres the cluster on its category: three series stand at -1, 0 and 1 breadths, two at -0.5
    // and 0.5.
    const aside = isClustered ? (row - (beside - 1) / 2) * breadth : 0;
    const span = spans?.[row][index] ?? ([base, value] as const);
    // Pyramids of a pile end together.
    const tip = spans ? totalAt(spans, index) : value;
    const column = { row, index, value, span, tip, middle: space.alongOf(index) + aside, breadth };
    paintColumn(group, column, space, tools);
  }
}

interface Column {
  readonly row: number;
  readonly index: number;
  readonly value: number;
  readonly span: Span;
  readonly tip: number;
  readonly middle: number;
  readonly breadth: number;
}

function paintColumn(group: ChartGroup, column: Column, space: Space, tools: PaintTools): void {
  const { row, index, span, tip } = column;
  const { brush, looks } = tools;
  const series = group.series[row]!;
  const shape = series.shape ?? group.shape;
  const block = blockOf(group, column, space);
  const ends = slimness(shape, span[0], span[1], tip, span[1] < 0 ? space.scale.min : space.scale.max);
  // blockOf sorts its coordinates, so the ends of a falling span, say from 0 to -5, are swapped to
  // put the lower value first.
  const slim = span[1] < span[0] ? ([ends[1], ends[0]] as const) : ends;
  const look = looks.filled(group, series, index);
  const isRound = shape !== 'box' && !shape.startsWith('pyramid');
  brush.within(pointName(series, index), () => {
    if (shape === 'box') {
      paintFaces(brush, blockFaces(block), look, space.project);
      return;
    }
    const { body, project } = space.level
      ? lying(block, space.project)
      : { body: block, project: space.project };
    if (isRound) paintRound(brush, body, slim, look, project);
    else paintFaces(brush, blockFaces(body, ...slim), look, project);
  });
  paintColumnLabel(group, column, block, space, tools);
}

/** The bar as it would stand, and what lays it down again. */
const lying = ({ x, y, z }: Block, project: Space['project']) => ({
  body: { x: y, y: x, z },
  // Swapping x and y alone would mirror the body and reverse the order of corners, which tells the
  // outside of a face from its inside. Running y backwards within its range makes it a quarter
  // turn: with y from 0.2 to 0.4, 0.2 becomes 0.4 and 0.4 becomes 0.2.
  project: (point: SpacePoint) => project({ x: point.y, y: y[0] + y[1] - point.x, z: point.z }),
});

const rising = (one: number, other: number) =>
  one < other ? ([one, other] as const) : ([other, one] as const);

function blockOf(group: ChartGroup, { row, middle, breadth, span }: Column, space: Space): Block {
  const { rowDepth, markDepth, rowOf } = space;
  // Bars have a row of their own in the standard grouping and share the first one otherwise. Half
  // of the depth that the mark leaves free goes in front of it.
  const front = (group.grouping === 'standard' ? rowOf(row) : 0) * rowDepth + (rowDepth - markDepth) / 2;
  const low = space.at(middle - breadth / 2, span[0], front);
  const high = space.at(middle + breadth / 2, span[1], front + markDepth);
  return { x: rising(low.x, high.x), y: rising(low.y, high.y), z: [low.z, high.z] };
}

/** In the middle of a piece of a pile, else beyond the end of the bar. */
function paintColumnLabel(
  group: ChartGroup,
  { row, index, value }: Column,
  { x, y, z }: Block,
  { level, project }: Space,
  tools: PaintTools,
): void {
  const label = labelOf(group, group.series[row]!, { index, value }, tools);
  if (!label) return;
  const { width, height } = label.block;
  const middle = { x: (x[0] + x[1]) / 2, y: (y[0] + y[1]) / 2, z: z[0] };
  const end = project(level ? { ...middle, x: x[1] } : { ...middle, y: y[1] });
  const beyond = level ? { x: end.x + width / 2 + 4, y: end.y } : { x: end.x, y: end.y - height / 2 - 2 };
  const place = isStacked(group) ? project(middle) : beyond;
  // Put off, as bars that are yet to be painted could otherwise cover the label.
  tools.later(() => paintDataLabel(tools, label, { ...place, anchor: end }));
}

/**
 * The top of a pile is the largest end among its pieces: 8 for 0 to 3 and 3 to 8. Missing pieces
 * count as 0, and a pile that hangs down entirely gives 0.
 */
const totalAt = (spans: ReturnType<typeof stacks>, index: number): number =>
  spans.reduce((most, pieces) => Math.max(most, pieces[index]?.[1] ?? 0), 0);

interface Mark {
  readonly series: number;
  readonly index: number;
}

/** Back rows first; within a row from the side that is further away; piles from the ground. */
function paintingOrder(group: ChartGroup, space: Space): Mark[] {
  const { count, edges, across } = space;
  const isRows = group.grouping === 'standard';
  const indexes = Array.from({ length: count }, (_, index) => index);
  const series = [...group.series.keys()];
  // True where the last categories are further away: at x = 1 as usual, or at x = 0 on a reversed
  // axis. They are then painted first, so that nearer bars cover them.
  const isTurned = (edges.sideX === 0) === (across.axis.reversed ?? false);
  const along = isTurned && !group.level ? indexes.toReversed() : indexes;
  if (isRows) return rowsFromBack(space).flatMap(row => along.map(index => ({ series: row, index })));
  // The series of a cluster lie along the same axis and turn with it, while a pile keeps its
  // order, as its pieces stand on each other.
  const within = group.grouping === 'clustered' && isTurned && !group.level ? series.toReversed() : series;
  return along.flatMap(index => within.map(row => ({ series: row, index })));
}
