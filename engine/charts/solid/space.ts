// The space of a solid chart: its box on the page, and how categories, values and series lie in it.
import { type AxisFacts, axesOf, axisFacts } from '#charts/layout/axis-facts.ts';
import type { CategoryLabels } from '#charts/layout/category-labels.ts';
import { rangeOf } from '#charts/layout/data-ranges.ts';
import { surfaceScale } from '#charts/layout/surface-bands.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { Point } from '#charts/paint/brush.ts';
import { fractionOf, solidScale, ticksOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import { crossedAxes, type Edges, placedBox, type SpaceRules, sizeOf } from './box-room.ts';
import { type Camera, cameraOf, type SpacePoint, type SpaceSize } from './camera.ts';
import { edgesSeen, type SpaceEdges } from './edges.ts';

export interface Space extends SpaceSize {
  readonly camera: Camera;
  readonly edges: SpaceEdges;
  readonly project: (point: SpacePoint) => Point;
  readonly scale: ValueScale;
  /** Bars run from left to right: values lie along x, categories along y. */
  readonly level: boolean;
  readonly count: number;
  /** Series that stand behind each other, the first one in front. */
  readonly rows: number;
  /** Which row a series stands in, counted from the front; the chart may have the last one there. */
  readonly rowOf: (series: number) => number;
  /** From the front of a row to that of the next, and how much of it a mark fills. */
  readonly rowDepth: number;
  readonly markDepth: number;
  /** The middle of the row of a series; those of a surface reach from the front to the back. */
  readonly rowMiddle: (row: number) => number;
  readonly between: boolean;
  readonly values: AxisFacts;
  readonly across: AxisFacts;
  readonly depthAxis?: ChartAxis;
  /** Of the categories. */
  readonly names: CategoryLabels;
  /** They stand in the data table. */
  readonly hidesNames: boolean;
  /** A point by its place among the categories, its value and its depth. */
  readonly at: (along: number, value: number, z: number) => SpacePoint;
  /** The middle of a category, from 0 to 1. */
  readonly alongOf: (index: number) => number;
}

/** The series that stand behind each other, the furthest first. */
export function rowsFromBack({ rows, rowOf, edges }: Space): readonly number[] {
  const towards = edges.backZ === 0 ? 1 : -1;
  const series = Array.from({ length: rows }, (_, index) => index);
  return series.toSorted((one, other) => towards * (rowOf(one) - rowOf(other)));
}

/** How much room numbers need for themselves, in sizes of their font. */
const numberRoom = 1.8;

/** Nothing for a group without axes. */
export function spaceOf(
  group: ChartGroup,
  room: Box,
  tools: PaintTools,
  rules: SpaceRules,
): Space | undefined {
  const { chart, format } = tools;
  const axes = axesOf(chart, group);
  const facts = axisFacts(chart, format);
  const [across, values] = [axes?.across, axes?.values].map(axis => facts.find(each => each.axis === axis));
  if (!across?.categories || !values) return undefined;
  const { count, between } = across.categories;
  const isRows = group.grouping === 'standard';
  const rows = isRows ? Math.max(group.series.length, 1) : 1;
  const size = sizeOf(group, count, rows, room, tools);
  const camera = cameraOf(chart.view, size);
  const depthAxis = isRows ? chart.axes.find(axis => axis.kind === 'depth') : undefined;
  const rowOf = (series: number) => (depthAxis?.reversed ? rows - 1 - series : series);
  const edges = { across, values, depthAxis, group };
  const scaleIn = scaler(group, values);
  const { font } = values.axis;
  const numbers = numberWidth(values, scaleIn(room.height * 0.7, font.size * numberRoom), tools);
  const { project, names } = placedBox(edges, { camera, size, numbers }, room, rules, tools);
  const [upper, lower, right] = [
    project({ x: 0, y: size.height, z: 0 }),
    project({ x: 0, y: 0, z: 0 }),
    project({ x: 1, y: 0, z: 0 }),
  ];
  const scale = group.level
    ? scaleIn(right.x - lower.x, numbers + 2 * font.size)
    : scaleIn(Math.hypot(upper.x - lower.x, upper.y - lower.y), font.size * numberRoom);
  return {
    ...size,
    camera,
    edges: edgesSeen(camera, size, crossedAxes(edges)),
    project,
    scale,
    level: group.level,
    count,
    rows,
    rowOf,
    rowDepth: size.depth / rows,
    markDepth: size.depth / rows / (1 + group.gapDepth / 100),
    rowMiddle: series =>
      group.kind === 'surface' && rows > 1
        ? (rowOf(series) / (rows - 1)) * size.depth
        : ((rowOf(series) + 0.5) * size.depth) / rows,
    between,
    values,
    across,
    names,
    hidesNames: rules.tableNames !== undefined,
    ...directions(edges, size, scale),
    ...(depthAxis && { depthAxis }),
  };
}

/** How categories and values lie in the box. */
function directions(
  { across, values, group: { level } }: Edges,
  { height }: SpaceSize,
  scale: ValueScale,
): Pick<Space, 'at' | 'alongOf'> {
  const { count, between } = across.categories!;
  const share = (value: number) => {
    const fraction = Math.min(Math.max(fractionOf(value, scale), 0), 1);
    return values.axis.reversed ? 1 - fraction : fraction;
  };
  return {
    alongOf: index => {
      const place = between ? (index + 0.5) / count : index / Math.max(count - 1, 1);
      return across.axis.reversed ? 1 - place : place;
    },
    at: (along, value, z) =>
      level ? { x: share(value), y: along * height, z } : { x: along, y: share(value) * height, z },
  };
}

/** The widest of the numbers beside the axis; nothing where they aren't shown. */
function numberWidth(values: AxisFacts, scale: ValueScale, tools: PaintTools): number {
  const { font, labels, deleted } = values.axis;
  if (labels === 'none' || deleted) return 0;
  return ticksOf(scale).reduce(
    (most, tick) => Math.max(most, tools.brush.widthOf(labelOf(tick, values, tools), font)),
    0,
  );
}

/** Gives the scale for an axis of some length, whose numbers need some room. */
function scaler(group: ChartGroup, { axis, isShare }: AxisFacts) {
  const range = rangeOf(group) ?? ([0, 1] as const);
  return (length: number, spacing: number): ValueScale => {
    if (group.kind === 'surface') return surfaceScale(axis, range);
    if (!isShare) return solidScale(axis, range, length, spacing);
    const unit = axis.majorUnit ?? ([0.1, 0.2, 0.5].find(each => length * each >= spacing) || 1);
    return { min: axis.min ?? (range[0] < 0 ? -1 : 0), max: axis.max ?? 1, majorUnit: unit };
  };
}

export const labelOf = (tick: number, { axis, isShare, format }: AxisFacts, tools: PaintTools): string =>
  tools.format(tick / (axis.displayUnit ?? 1), axis.format ?? (isShare ? '0%' : format));
