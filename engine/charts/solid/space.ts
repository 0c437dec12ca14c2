// The room of a solid chart: how large its box is, where that lies on the page, and its walls with the axes.
import { type AxisFacts, axesOf, axisFacts } from '#charts/layout/axis-facts.ts';
import { type CategoryLabels, categoryLabels } from '#charts/layout/category-labels.ts';
import { joined, rangeOf, type Span } from '#charts/layout/data-ranges.ts';
import { axisTitleBlock } from '#charts/layout/plot.ts';
import { surfaceScale } from '#charts/layout/surface-bands.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { lineStep, type Point } from '#charts/paint/brush.ts';
import { fractionOf, solidScale, ticksOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import { type Camera, cameraOf, type SpacePoint, type SpaceSize } from './camera.ts';

export interface Space extends SpaceSize {
  readonly camera: Camera;
  readonly project: (point: SpacePoint) => Point;
  readonly scale: ValueScale;
  /** Bars run from left to right: values lie along x, categories along y. */
  readonly level: boolean;
  readonly count: number;
  /** Series that stand behind each other, the first one in front. */
  readonly rows: number;
  /** From the front of a row to that of the next, and how much of it a mark fills. */
  readonly rowDepth: number;
  readonly markDepth: number;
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

/** How much room numbers need for themselves, in sizes of their font. */
const numberRoom = 1.8;

export interface SpaceRules {
  /** The room is that of the box alone; its labels lie outside. */
  readonly isInner?: boolean;
  /** How wide the names of a data table are, which tells the categories as well. */
  readonly tableNames?: number;
}

/** Nothing for a group without axes. */
export function spaceOf(
  group: ChartGroup,
  room: Box,
  tools: PaintTools,
  { isInner = false, tableNames }: SpaceRules,
): Space | undefined {
  const { chart, brush, format } = tools;
  const axes = axesOf(chart, group);
  const facts = axisFacts(chart, format);
  const [across, values] = [axes?.across, axes?.values].map(axis => facts.find(each => each.axis === axis));
  if (!across?.categories || !values) return undefined;
  const { count, between } = across.categories;
  const isRows = group.grouping === 'standard';
  const rows = isRows ? Math.max(group.series.length, 1) : 1;
  const size = sizeOf(group, count, rows, room, tools);
  const camera = cameraOf(chart.view, size);
  const range = joined([rangeOf(group)]) ?? ([0, 1] as const);
  const { font } = values.axis;
  const scaleIn = (length: number) => scaleOf(group, values, range, length, font.size * numberRoom);
  const widthOf = (scale: ValueScale) =>
    ticksOf(scale).reduce(
      (most, tick) => Math.max(most, brush.widthOf(labelOf(tick, values, tools), font)),
      0,
    );
  const { level } = group;
  const depthAxis = isRows ? chart.axes.find(axis => axis.kind === 'depth') : undefined;
  const isNumbered = values.axis.labels !== 'none' && !values.axis.deleted;
  const numbers = isNumbered ? widthOf(scaleIn(room.height * 0.7)) : 0;
  const edges = { across, values, level, depthAxis, tableNames };
  const inside = (shown: CategoryLabels) =>
    isInner ? room : roomFor(edges, { numbers, names: shown }, group, room, tools);
  let names = namesOf(across, level, room, room.width * 0.8, tools);
  let project = fitted(camera, size, inside(names));
  // How long the front is depends on the room that the names take, and these on its length.
  for (let round = 0; round < 2; round++) {
    const [start, end] = [0, 1].map(x => project({ x, y: 0, z: 0 }).x) as [number, number];
    names = namesOf(across, level, room, Math.abs(end - start), tools);
    project = fitted(camera, size, inside(names));
  }
  const upper = project({ x: 0, y: size.height, z: 0 });
  const lower = project({ x: 0, y: 0, z: 0 });
  const right = project({ x: 1, y: 0, z: 0 });
  const scale = level
    ? scaleOf(group, values, range, right.x - lower.x, numbers + 2 * font.size)
    : scaleIn(Math.hypot(upper.x - lower.x, upper.y - lower.y));
  const alongOf = (index: number) => {
    const place = between ? (index + 0.5) / count : index / Math.max(count - 1, 1);
    return across.axis.reversed ? 1 - place : place;
  };
  const share = (value: number) => {
    const fraction = Math.min(Math.max(fractionOf(value, scale), 0), 1);
    return values.axis.reversed ? 1 - fraction : fraction;
  };
  return {
    ...size,
    camera,
    project,
    scale,
    level,
    count,
    rows,
    rowDepth: size.depth / rows,
    markDepth: size.depth / rows / (1 + group.gapDepth / 100),
    between,
    values,
    across,
    alongOf,
    names,
    hidesNames: tableNames !== undefined,
    at: (along, value, z) =>
      level ? { x: share(value), y: along * size.height, z } : { x: along, y: share(value) * size.height, z },
    ...(depthAxis && { depthAxis }),
  };
}

function scaleOf(
  group: ChartGroup,
  { axis, isShare }: AxisFacts,
  range: Span,
  length: number,
  spacing: number,
): ValueScale {
  if (group.kind === 'surface') return surfaceScale(axis, range);
  if (isShare) {
    const unit = axis.majorUnit ?? ([0.1, 0.2, 0.5].find(each => length * each >= spacing) || 1);
    return { min: axis.min ?? (range[0] < 0 ? -1 : 0), max: axis.max ?? 1, majorUnit: unit };
  }
  return solidScale(axis, range, length, spacing);
}

export const labelOf = (tick: number, { axis, isShare, format }: AxisFacts, tools: PaintTools): string =>
  tools.format(tick / (axis.displayUnit ?? 1), axis.format ?? (isShare ? '0%' : format));

/** The names of categories. Along the front, which lies at an angle, they may reach over each other a little. */
function namesOf(
  { axis, categories }: AxisFacts,
  isUpright: boolean,
  room: Box,
  front: number,
  { brush }: PaintTools,
): CategoryLabels {
  const { count = 1, nameOf = () => '' } = categories ?? {};
  const slot = (isUpright ? room.height * 0.7 : front * 1.15) / count;
  const stated = {
    ...(axis.labelStep && { step: axis.labelStep }),
    ...(axis.labelRotation !== undefined && { rotation: axis.labelRotation }),
  };
  const deepest = (isUpright ? room.width : room.height) * 0.3;
  return categoryLabels(
    { count, nameOf, font: axis.font, slot, upright: isUpright, deepest, ...stated },
    brush,
  );
}

interface Edges {
  readonly across: AxisFacts;
  readonly values: AxisFacts;
  readonly level: boolean;
  readonly depthAxis: ChartAxis | undefined;
  readonly tableNames: number | undefined;
}

/** What axes and their titles leave to the box. */
function roomFor(
  { across, values, level, depthAxis, tableNames }: Edges,
  { numbers, names }: { readonly numbers: number; readonly names: CategoryLabels },
  { series }: ChartGroup,
  room: Box,
  { brush }: PaintTools,
): Box {
  const shows = ({ deleted, labels }: ChartAxis) => !deleted && labels !== 'none';
  const titleRoom = ({ title }: ChartAxis, isUpright: boolean) =>
    title && !title.overlay ? axisTitleBlock(title, isUpright, room, brush).height + 4 : 0;
  const [upright, flat] = level ? [across.axis, values.axis] : [values.axis, across.axis];
  const [beside, below] = level ? [names.depth, flat.font.size * lineStep] : [numbers, names.depth];
  const rows =
    depthAxis && shows(depthAxis)
      ? series.reduce((most, { name }) => Math.max(most, brush.widthOf(name, depthAxis.font)), 0)
      : 0;
  const marked = (shows(upright) ? beside + upright.font.size * 0.8 : 0) + titleRoom(upright, true);
  const left = Math.max(marked, tableNames ?? 0);
  const bottom =
    (shows(flat) && tableNames === undefined ? below + flat.font.size * 0.7 : 0) + titleRoom(flat, false);
  const right = Math.min(rows, room.width * 0.25);
  return {
    x: room.x + left + 4,
    y: room.y + 6,
    width: Math.max(room.width - left - right - 10, room.width / 5),
    height: Math.max(room.height - bottom - 10, room.height / 5),
  };
}

/** Bars are about as deep as they are broad; the box is the lower, the deeper it is. */
function sizeOf(
  group: ChartGroup,
  count: number,
  rows: number,
  room: Box,
  { chart: { view } }: PaintTools,
): SpaceSize {
  const share = view.depth / 100;
  const beside =
    group.kind === 'bar' && group.grouping === 'clustered' ? Math.max(group.series.length, 1) : 1;
  const breadth = 1 / count / (beside + (group.kind === 'bar' ? group.gapWidth : 150) / 100);
  const isSurface = group.kind === 'surface';
  const depth = isSurface ? share : rows * breadth * (1 + group.gapDepth / 100) * share;
  if (view.isOblique && view.height) return { depth, height: view.height / 100 };
  if (view.isOblique) {
    // The front fills the room that the depth leaves.
    const [right, up] = [view.turn, view.tilt].map(degrees => Math.abs(Math.sin((degrees * Math.PI) / 180)));
    const height = ((1 + depth * right!) * room.height) / room.width - depth * up!;
    return { depth, height: Math.min(Math.max(height, 0.15), 3) };
  }
  const slotDepth = Math.max((rows / count) * share, 0.001);
  const height = isSurface ? 0.5 : 0.42 / Math.sqrt(slotDepth);
  return { depth, height: Math.min(Math.max((height * (view.height ?? 100)) / 100, 0.15), 1.5) };
}

/** The box as large as the room allows, in its middle. */
function fitted(camera: Camera, { height, depth }: SpaceSize, room: Box): Space['project'] {
  const corners = [0, 1].flatMap(x =>
    [0, height].flatMap(y => [0, depth].map(z => camera.project({ x, y, z }))),
  );
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  const [width, high] = [Math.max(...xs) - left, Math.max(...ys) - top];
  const scale = Math.min(room.width / width, room.height / high);
  const x = room.x + (room.width - width * scale) / 2 - left * scale;
  const y = room.y + (room.height - high * scale) / 2 - top * scale;
  return point => {
    const seen = camera.project(point);
    return { x: x + seen.x * scale, y: y + seen.y * scale };
  };
}
