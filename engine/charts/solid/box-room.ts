// How large the box of a solid chart is, and where its room lets it lie.
import type { AxisFacts } from '#charts/layout/axis-facts.ts';
import { type CategoryLabels, categoryLabels } from '#charts/layout/category-labels.ts';
import { distanceOf, levelDepth } from '#charts/layout/place-axis.ts';
import { axisTitleBlock } from '#charts/layout/plot.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import { lineStep, type Point } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import type { Camera, SpacePoint, SpaceSize } from './camera.ts';
import { besideEdge, type CrossedAxes, edgesSeen, type SpaceEdges } from './edges.ts';

export interface SpaceRules {
  /** The room is that of the box alone; its labels lie outside. */
  readonly isInner?: boolean;
  /** How wide the names of a data table are, which tells the categories as well. */
  readonly tableNames?: number;
}

/** The names of categories. What lies further away is narrower than the rest of the front. */
function namesOf(
  { axis, categories }: AxisFacts,
  isUpright: boolean,
  room: Box,
  front: number,
  { brush }: PaintTools,
): CategoryLabels {
  const { count = 1, nameOf = () => '' } = categories ?? {};
  const slot = (isUpright ? room.height * 0.7 : front * 0.95) / count;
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

/** At the end of a turned axis, or at its far end: names stand above columns that hang down. */
const isFar = (axis: ChartAxis, crossed: ChartAxis): boolean => (axis.crosses === 'max') !== crossed.reversed;

export const crossedAxes = ({
  across: { axis: across },
  values: { axis: values },
  group,
}: Edges): CrossedAxes =>
  group.level
    ? { isUprightFar: isFar(across, values), isFlatFar: isFar(values, across) }
    : { isUprightFar: isFar(values, across), isFlatFar: isFar(across, values) };

export interface Edges {
  readonly across: AxisFacts;
  readonly values: AxisFacts;
  readonly depthAxis: ChartAxis | undefined;
  readonly group: ChartGroup;
}

interface BoxShape {
  readonly camera: Camera;
  readonly size: SpaceSize;
  /** The width of the numbers beside their axis. */
  readonly numbers: number;
}

/** Where the box lies in its room, and the names of its categories. */
export function placedBox(
  edges: Edges,
  { camera, size, numbers }: BoxShape,
  room: Box,
  { isInner, tableNames }: SpaceRules,
  tools: PaintTools,
): { readonly project: (point: SpacePoint) => Point; readonly names: CategoryLabels } {
  const { across, group } = edges;
  const seen = edgesSeen(camera, size, crossedAxes(edges));
  const inside = (names: CategoryLabels) =>
    isInner ? room : roomFor(edges, { numbers, names, tableNames }, seen, room, tools);
  let names = namesOf(across, group.level, room, room.width * 0.8, tools);
  let project = fitted(camera, size, inside(names));
  // How long the front is depends on the room that the names take, and these on its length.
  for (let round = 0; round < 2; round++) {
    const [start, end] = [0, 1].map(x => project({ x, y: 0, z: 0 }).x) as [number, number];
    names = namesOf(across, group.level, room, Math.abs(end - start), tools);
    project = fitted(camera, size, inside(names));
  }
  if (isInner || tableNames !== undefined) return { project, names };
  let rest = inside(names);
  // A name in the middle moves less than the end of the box does.
  for (let round = 0; round < 3; round++) {
    const next = forNames(edges, { names, seen, size, project }, rest, tools);
    if (next.width === rest.width) break;
    rest = next;
    project = fitted(camera, size, rest);
  }
  return { project, names };
}

interface SeenBox {
  readonly names: CategoryLabels;
  readonly seen: SpaceEdges;
  readonly size: SpaceSize;
  readonly project: (point: SpacePoint) => Point;
}

/** Long names reach beyond the ends of a turned box, or stand beside it: what room they lack, the box gives. */
function forNames(
  { across: { axis, categories }, group }: Edges,
  { names, seen, size, project }: SeenBox,
  room: Box,
  { brush }: PaintTools,
): Box {
  if (group.level || axis.deleted || axis.labels === 'none') return room;
  const { z, y } = seen.top ? { ...seen.top, y: size.height } : { z: seen.frontZ, y: 0 };
  const at = (x: number) => project({ x, y, z });
  const side = besideEdge([at(0), at(1)], project({ x: 0.5, y, z: size.depth / 2 }));
  const reach = reachOf(side, names.rotation, seen.top !== undefined);
  const { count = 1 } = categories ?? {};
  const { clip } = brush.context;
  let [left, right] = [0, 0];
  for (const { index, text } of names.shown) {
    const along = (index + 0.5) / count;
    const { x } = at(axis.reversed ? 1 - along : along);
    const width = Math.max(...text.split('\n').map(line => brush.widthOf(line, axis.font)));
    const gap = side === 'below' && !names.rotation ? 0 : axis.font.size;
    left = Math.max(left, width * reach.left + gap - (x - clip.x));
    right = Math.max(right, width * reach.right + gap - (clip.x + clip.width - x));
  }
  const most = room.width * 0.3;
  [left, right] = [Math.min(left, most), Math.min(right, most)];
  return { ...room, x: room.x + left, width: room.width - left - right };
}

/** How far a name lies to the left and right of its place, in its widths. */
function reachOf(side: 'below' | 'left' | 'right', rotation: number, isAbove: boolean) {
  if (side !== 'below') return { left: Number(side === 'left'), right: Number(side === 'right') };
  if (!rotation) return { left: 0.5, right: 0.5 };
  const across = Math.abs(Math.cos((rotation * Math.PI) / 180));
  return rotation < 0 === !isAbove ? { left: across, right: 0 } : { left: 0, right: across };
}

interface Texts {
  readonly numbers: number;
  readonly names: CategoryLabels;
  readonly tableNames: number | undefined;
}

const usualMargin = 12;

/** What axes and their titles leave to the box. */
function roomFor(
  { across, values, depthAxis, group: { level, series } }: Edges,
  { numbers, names, tableNames }: Texts,
  { upright: { isRight }, top }: SpaceEdges,
  room: Box,
  { brush }: PaintTools,
): Box {
  const shows = ({ deleted, labels }: ChartAxis) => !deleted && labels !== 'none';
  const titleRoom = ({ title }: ChartAxis, isUpright: boolean) =>
    title && !title.overlay ? axisTitleBlock(title, isUpright, room, brush).height + 4 : 0;
  const [upright, flat] = level ? [across.axis, values.axis] : [values.axis, across.axis];
  const categories = names.depth + (across.categories?.outer.length ?? 0) * levelDepth(across);
  const [beside, below] = level ? [categories, flat.font.size * lineStep] : [numbers, categories];
  const rows =
    depthAxis && shows(depthAxis)
      ? series.reduce((most, { name }) => Math.max(most, brush.widthOf(name, depthAxis.font)), 0)
      : 0;
  const marked = shows(upright) ? beside + upright.font.size * 0.8 * distanceOf(upright) : 0;
  const left = Math.max((isRight ? 0 : marked) + titleRoom(upright, true), tableNames ?? 0);
  const named = shows(flat) && tableNames === undefined ? below + flat.font.size * 0.7 * distanceOf(flat) : 0;
  const [above, under] = top ? [named, 0] : [0, named];
  const bottom = under + titleRoom(flat, false);
  // Half of a long number reaches beyond the end of its axis, and beyond the margin.
  const lastNumber = level && shows(flat) ? Math.min(numbers / 2 - usualMargin, room.width * 0.25) : 0;
  const right = Math.max(Math.min(rows, room.width * 0.25), isRight ? marked : 0, lastNumber);
  return {
    x: room.x + left + 4,
    y: room.y + 6 + above,
    width: Math.max(room.width - left - right - 10, room.width / 5),
    height: Math.max(room.height - above - bottom - 10, room.height / 5),
  };
}

/** Of a surface, and of the map that contours are. */
export const usualHeight = 0.5;
export const flatHeight = 1e-3;

/** Bars are about as deep as they are broad; the box is the lower, the deeper it is. */
export function sizeOf(
  group: ChartGroup,
  count: number,
  rows: number,
  room: Box,
  { chart: { view } }: PaintTools,
): SpaceSize {
  const share = view.depth / 100;
  const beside =
    group.kind === 'bar' && group.grouping === 'clustered' ? Math.max(group.series.length, 1) : 1;
  // Lying bars are as broad as their share of the height.
  const front = group.level ? room.height / room.width : 1;
  const breadth = front / count / (beside + (group.kind === 'bar' ? group.gapWidth : 150) / 100);
  const isSurface = group.kind === 'surface';
  if (group.surface?.isContour) return { depth: share, height: flatHeight };
  const depth = isSurface ? share : rows * breadth * (1 + group.gapDepth / 100) * share;
  if (view.isOblique && view.height) return { depth, height: view.height / 100 };
  if (view.isOblique) {
    // The front fills the room that the depth leaves.
    const [right, up] = [view.turn, view.tilt].map(degrees => Math.abs(Math.sin((degrees * Math.PI) / 180)));
    const height = ((1 + depth * right!) * room.height) / room.width - depth * up!;
    return { depth, height: Math.min(Math.max(height, 0.15), 3) };
  }
  const slotDepth = Math.max((rows / count) * share, 0.001);
  const height = isSurface ? usualHeight : 0.42 / Math.sqrt(slotDepth);
  return { depth, height: Math.min(Math.max((height * (view.height ?? 100)) / 100, 0.15), 1.5) };
}

/** The box as large as the room allows, in its middle. */
function fitted(camera: Camera, { height, depth }: SpaceSize, room: Box): (point: SpacePoint) => Point {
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
