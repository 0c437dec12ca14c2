// What stands around solid marks: the walls with their gridlines, and the axes along the edges of the box.
import { categoryGroups } from '#charts/layout/category-levels.ts';
import { distanceOf, levelDepth } from '#charts/layout/place-axis.ts';
import { axisTitleBlock, titleTurn } from '#charts/layout/plot.ts';
import { placedTitle } from '#charts/marks/axis-marks.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartAxis } from '#charts/model/axis.ts';
import { type Point, shortened } from '#charts/paint/brush.ts';
import { paintBlock } from '#charts/paint/text-block.ts';
import { minorTicksOf, shownScale, ticksOf } from '#charts/scales/value-scale.ts';
import type { Box, SceneFont } from '#types/scene.ts';
import type { SpacePoint } from './camera.ts';
import { beside, besideEdge } from './edges.ts';
import { labelOf, type Space } from './space.ts';

/**
 * The walls come before the gridlines, which would otherwise be covered. Corners are given as
 * shares of the box, from 0 to 1, and stretched to its height and depth by at.
 */
export function paintWalls(space: Space, { chart, brush }: PaintTools): void {
  const { height, depth, project, edges } = space;
  const { sideX: side, backZ } = edges;
  const at = (x: number, y: number, z: number): SpacePoint => ({ x, y: y * height, z: z * depth });
  // The back is whichever end of the depth is further from the eye, so it may be at 0; here it
  // becomes a share for at.
  const behind = backZ === 0 ? 0 : 1;
  const walls = {
    floor: [at(0, 0, 0), at(1, 0, 0), at(1, 0, 1), at(0, 0, 1)],
    sideWall: [at(side, 0, 0), at(side, 1, 0), at(side, 1, 1), at(side, 0, 1)],
    backWall: [at(0, 0, behind), at(0, 1, behind), at(1, 1, behind), at(1, 0, behind)],
  };
  const looks = { floor: chart.walls.floor, sideWall: chart.walls.side, backWall: chart.walls.back };
  for (const name of ['floor', 'sideWall', 'backWall'] as const) {
    const points = walls[name].map(project);
    brush.within(name, () => brush.polygon(points, looks[name]), { points, isLine: false });
  }
  paintGridlines(space, brush, chart.axes);
}

function paintGridlines(space: Space, brush: PaintTools['brush'], axes: readonly ChartAxis[]): void {
  const { level, scale, count, between, depth, project, values, across } = space;
  const { sideX: side, backZ } = space.edges;
  // The end of the depth that isn't the back.
  const frontZ = depth - backZ;
  // Lines across the back go on over the floor or the wall beside it.
  const paint = (
    axis: ChartAxis,
    name: 'gridlines' | 'minorGridlines',
    isUpright: boolean,
    places: readonly SpacePoint[],
  ) => {
    const line = axis[name];
    if (!line) return;
    brush.within(`axis:${axes.indexOf(axis)}/${name}`, () => {
      for (const { x, y } of places) {
        // Lines of the upright axis start at the front of the side wall and go on across the back
        // wall. Those of the flat axis start at the front of the floor and climb the back wall. Of
        // a place, just the y or the x is used.
        const corners = isUpright
          ? [
              { x: side, y, z: frontZ },
              { x: side, y, z: backZ },
              { x: 1 - side, y, z: backZ },
            ]
          : [
              { x, y: 0, z: frontZ },
              { x, y: 0, z: backZ },
              { x, y: space.height, z: backZ },
            ];
        const [start, bend, end] = corners.map(project) as [Point, Point, Point];
        brush.line(start, bend, line);
        brush.line(bend, end, line);
      }
    });
  };
  // The place along the categories doesn't matter here: at puts the value into x or y, and paint
  // reads that one.
  const valuesAt = (ticks: readonly number[]) => ticks.map(tick => space.at(0, tick, 0));
  // Minor lines come first, so that the major ones lie over them where both fall on the same
  // place.
  paint(values.axis, 'minorGridlines', !level, valuesAt(minorTicksOf(scale, values.axis.minorUnit)));
  paint(values.axis, 'gridlines', !level, valuesAt(ticksOf(scale)));
  // Categories that fill slots have one more border than there are categories: four give 0, 0.25,
  // 0.5, 0.75 and 1. Categories that stand on points have lines at the points: four give 0, 1/3,
  // 2/3 and 1. A single point counts as one slot, which avoids dividing by 0.
  const slots = between ? count : Math.max(count - 1, 1);
  const edges = Array.from({ length: Math.min(slots, 1000) + 1 }, (_, index) => index / slots);
  const along = (places: readonly number[]) => places.map(place => space.at(place, scale.min, 0));
  const halves = edges.slice(1).map((edge, index) => (edge + edges[index]!) / 2);
  paint(across.axis, 'minorGridlines', level, along(halves));
  paint(across.axis, 'gridlines', level, along(edges));
}

const tickLength = 4;

/**
 * Level bars swap the two axes, so each painter handles numbers as well as names and asks labelsOf
 * for the right ones. A deleted axis loses its line, ticks and labels but keeps its title.
 */
export function paintSolidAxes(space: Space, room: Box, tools: PaintTools): void {
  const { level, values, across } = space;
  const [upright, flat] = level ? [across, values] : [values, across];
  const { brush, chart } = tools;
  for (const { axis } of [upright, flat]) {
    const isUpright = axis === upright.axis;
    const name = `axis:${chart.axes.indexOf(axis)}`;
    if (!axis.deleted) {
      const paint = () => (isUpright ? paintUpright(axis, space, tools) : paintFlat(axis, space, tools));
      // The scale is handed on with the value axis alone, as categories have none.
      const told = axis === values.axis ? { scale: shownScale(space.scale) } : {};
      brush.within(name, paint, undefined, told);
    }
    if (axis.title) brush.within(`${name}/title`, () => paintTitle(axis, isUpright, room, tools));
  }
  const { depthAxis } = space;
  if (depthAxis && !depthAxis.deleted) {
    brush.within(`axis:${chart.axes.indexOf(depthAxis)}`, () => paintDepth(depthAxis, space, tools));
  }
}

interface AxisLabel {
  readonly text: string;
  readonly place: SpacePoint;
}

/** Numbers, or names of categories, by their places on an edge of the box. */
function labelsOf(axis: ChartAxis, space: Space, tools: PaintTools): readonly AxisLabel[] {
  // A place holds both coordinates, and the caller takes the one that runs along its edge. Names
  // are put at the lowest value, which has no effect on where they stand along the axis.
  const { values, scale, alongOf, names } = space;
  return axis === values.axis
    ? ticksOf(scale).map(tick => ({ text: labelOf(tick, values, tools), place: space.at(0, tick, 0) }))
    : names.shown.map(({ index, text }) => ({ text, place: space.at(alongOf(index), scale.min, 0) }));
}

/** Along the outermost upright edge. */
function paintUpright(axis: ChartAxis, space: Space, tools: PaintTools): void {
  const { project, height } = space;
  const { brush } = tools;
  // What remains is the x and z of the edge, which stay fixed while y runs along it.
  const { isRight, ...edge } = space.edges.upright;
  const away = isRight ? 1 : -1;
  const [top, bottom] = [project({ ...edge, y: height }), project({ ...edge, y: 0 })];
  brush.line(top, bottom, axis.line);
  if (axis.labels === 'none') return;
  const labels = labelsOf(axis, space, tools);
  // The steps of surfaces are those of their colors, however short the axis looks; from above it is a point.
  const length = Math.hypot(top.x - bottom.x, top.y - bottom.y);
  if (length < axis.font.size) return;
  // Labels are skipped evenly when they would overlap. With a font of 10, 11 labels and an edge of
  // 55, 110 / 55 gives 2, so every second one is shown.
  const step = Math.max(Math.ceil((axis.font.size * 1.1 * (labels.length - 1)) / length), 1);
  for (const { text, place } of labels.filter((_, at) => at % step === 0)) {
    const point = project({ ...edge, y: place.y });
    if (axis.ticks !== 'none') brush.line(point, { ...point, x: point.x + away * tickLength }, axis.line);
    // The distance stated for the axis moves the labels alone; the ticks keep their length.
    const x = point.x + away * (tickLength + axis.font.size * 0.4) * distanceOf(axis);
    const rotation = axis.labelRotation ?? 0;
    brush.text(text, axis.font, { x, y: point.y, align: isRight ? 'left' : 'right', rotation });
  }
  if (axis === space.across.axis)
    paintLevels(space, tools, along => ({
      ...project({ ...edge, y: along * height }),
      way: { x: away, y: 0 },
    }));
}

/** Along the axis, from 0 to 1: at its numbers, or between its names. */
function tickPlaces(axis: ChartAxis, { values, scale, at, count, between }: Space): readonly number[] {
  // The value axis is painted flat just when bars are level, and then at puts the value into x.
  if (axis === values.axis) return ticksOf(scale).map(tick => at(0, tick, 0).x);
  const slots = between ? count : Math.max(count - 1, 1);
  // Ten slots with a step of 3 have ticks at 0, 0.3, 0.6 and 0.9. Beyond 1,000 slots the step
  // grows by itself: 5,000 slots get at least a step of 5.
  const step = Math.max(axis.tickStep ?? 1, Math.ceil(slots / 1000));
  return Array.from({ length: Math.floor(slots / step) + 1 }, (_, index) => (index * step) / slots);
}

/** Along the lowest edge that one sees, or the highest one. */
function paintFlat(axis: ChartAxis, space: Space, tools: PaintTools): void {
  const { project, names, values, hidesNames, edges } = space;
  const { brush } = tools;
  // Where the box shows its top edge for the axis, everything moves to the full height, and away
  // turns ticks and labels upwards.
  const { z, y: level } = edges.top ? { ...edges.top, y: space.height } : { z: edges.frontZ, y: 0 };
  const at = (x: number) => project({ x, y: level, z });
  const [start, end] = [at(0), at(1)];
  brush.line(start, end, axis.line);
  const away = edges.top ? -1 : 1;
  if (axis.ticks !== 'none')
    for (const x of tickPlaces(axis, space)) {
      const point = at(x);
      brush.line(point, { ...point, y: point.y + away * tickLength }, axis.line);
    }
  // Names that stand in the data table aren't repeated here, nor are the outer levels painted
  // further down, but the line and the ticks are already drawn.
  if (axis.labels === 'none' || (hidesNames && axis !== values.axis)) return;
  const { font } = axis;
  const rotation = axis === values.axis ? 0 : names.rotation;
  // The middle of the box at the height of the edge tells which side of the edge faces outwards.
  const center = project({ x: 0.5, y: level, z: space.depth / 2 });
  const side =
    space.depthAxis && depthRunsAcross(space)
      ? beside([start, end], center)
      : besideEdge([start, end], center);
  // With a font of 10 and a distance of 1 this is 4 + 3 = 7. Level names of a surface get another
  // 7 where names of series are shown too.
  const gap =
    (tickLength + font.size * 0.3) * distanceOf(axis) + font.size * (rotation ? 0 : pastSeries(space, axis));
  for (const { text, place } of labelsOf(axis, space, tools)) {
    const point = at(place.x);
    if (side !== 'below') {
      const x = point.x + (side === 'left' ? -1 : 1) * (tickLength + font.size * 0.3) * distanceOf(axis);
      // Without this shift the name would run into the lowest number of the upright axis when both
      // stand at the same corner.
      const y = point.y + pastNumbers(space, point, font.size);
      brush.text(fittingBeside(text, font, x, side === 'right', brush), font, {
        x,
        y,
        align: side === 'left' ? 'right' : 'left',
      });
      continue;
    }
    const lines = text.split('\n').length * font.size * 1.2;
    // Turned text ends or starts at its tick, so that it leads away from the axis. Below the edge
    // a negative turn ends there; above the edge it is the other way round.
    const align = rotation ? (rotation < 0 === !edges.top ? 'right' : 'left') : 'center';
    // Half the height of the lines is added because y is the middle of the text: three lines in a
    // font of 10 are 36 high, so they go 18 further.
    const y = point.y + away * (gap + (rotation ? font.size * 0.4 : lines / 2));
    brush.text(text, font, { x: point.x, y, align, rotation });
  }
  if (axis === space.across.axis && side === 'below')
    paintLevels(space, tools, along => ({ ...at(along), way: { x: 0, y: away } }));
}

interface EdgePoint extends Point {
  /** Away from the box. */
  readonly way: Point;
}

/** Names that span several categories stand beyond these, between lines. */
function paintLevels(space: Space, { brush }: PaintTools, at: (along: number) => EdgePoint): void {
  // The caller's at gives a point on the axis and the direction away from the box, so the same
  // steps serve upright and flat axes.
  const { across, names, count } = space;
  const { axis, categories } = across;
  const { font } = axis;
  const deep = levelDepth(across);
  const inner = names.depth + (tickLength + font.size * 0.3) * distanceOf(axis);
  // On a reversed axis the borders are mirrored, as the names of the categories are.
  const edge = (index: number) => at(axis.reversed ? 1 - index / count : index / count);
  const beyond = ({ x, y, way }: EdgePoint, far: number) => ({ x: x + way.x * far, y: y + way.y * far });
  for (const [level, groups] of categoryGroups(categories?.outer ?? [], count).entries()) {
    for (const group of groups) {
      const ends = [edge(group.start), edge(group.end)] as const;
      const room = Math.hypot(ends[1].x - ends[0].x, ends[1].y - ends[0].y) - 4;
      // A group narrower than its font is high gets neither a name nor lines.
      if (room < font.size) continue;
      const text = shortened(group.text, room, each => brush.widthOf(each, font));
      // Names stand in the middle of their level, and the lines go on to its end. With inner at 20
      // and levels 12 deep, the first name is at 26 and its lines reach 32; the second is at 38
      // and its lines reach 44.
      const [from, to] = ends.map(end => beyond(end, inner + (level + 0.5) * deep)) as [Point, Point];
      const isUpright = ends[0].way.x !== 0;
      brush.text(text, font, {
        x: (from.x + to.x) / 2,
        y: (from.y + to.y) / 2,
        ...(isUpright && { rotation: -90 }),
      });
      for (const end of ends) brush.line(end, beyond(end, inner + (level + 1) * deep), axis.line);
    }
  }
}

/** How far a name beside the box has to go down where the lowest number of the upright axis stands. */
function pastNumbers({ project, edges }: Space, { x, y }: Point, size: number): number {
  // The lower end of the upright axis, where its lowest number stands unless the axis is reversed.
  const foot = project({ x: edges.upright.x, y: 0, z: edges.upright.z });
  // In a font of 10, a point 6 away from the foot moves down by 11, and one 10 or more away stays.
  return Math.hypot(x - foot.x, y - foot.y) < size ? size * 1.1 : 0;
}

/** The last category and the first series of a surface meet at a corner: there names go below those of series. */
function pastSeries({ between, depthAxis, across }: Space, axis: ChartAxis): number {
  // Where categories fill slots, the last name stands half a slot away from the corner, so no
  // extra room is needed.
  const showsBoth = depthAxis && !depthAxis.deleted && depthAxis.labels !== 'none' && axis === across.axis;
  return !between && showsBoth ? 0.7 : 0;
}

const across = (one: Point, other: Point) => Math.abs(one.x - other.x);

/** Turned far, the edge with the names of the series is the one that runs from left to right in front. */
function depthRunsAcross({ project, depth, edges }: Space): boolean {
  const at = (x: number, z: number) => project({ x, y: 0, z });
  const { endX, frontZ } = edges;
  // Compares how far the two edges reach sideways on the page. On a tie the edge of the categories
  // counts as the one that runs across.
  return across(at(endX, 0), at(endX, depth)) > across(at(0, frontZ), at(1, frontZ));
}

/** The lines of a text, each as far as the chart has room for it beside that place. */
function fittingBeside(
  text: string,
  font: SceneFont,
  x: number,
  isRight: boolean,
  brush: PaintTools['brush'],
): string {
  const { clip } = brush.context;
  // Two units stay free at the border. In a chart from 0 to 400, a text that starts at 350 and
  // runs to the right has 48.
  const free = (isRight ? clip.x + clip.width - x : x - clip.x) - 2;
  const lines = text.split('\n').map(line => shortened(line, free, each => brush.widthOf(each, font)));
  return lines.join('\n');
}

/** The names of the series stand beside their rows. */
function paintDepth(axis: ChartAxis, space: Space, { brush, chart }: PaintTools): void {
  const { project, depth, rows, rowMiddle } = space;
  const edge = space.edges.endX;
  const at = (z: number) => project({ x: edge, y: 0, z });
  brush.line(at(0), at(depth), axis.line);
  if (axis.labels === 'none') return;
  const { font } = axis;
  // Compared at the same depth, so that perspective doesn't shift one point against the other.
  const isRight = at(depth / 2).x >= project({ x: 0.5, y: 0, z: depth / 2 }).x;
  const apart = Math.abs(at(0).y - at(depth).y) / rows;
  // Rows 4 apart on the page with a font of 10 need 11 / 4, so every third name is shown. The
  // lower limit of 0.5 avoids dividing by 0 when the edge lies level on the page.
  const step = Math.max(axis.labelStep ?? Math.ceil((font.size * 1.1) / Math.max(apart, 0.5)), 1);
  const series = chart.groups.find(group => group.isSolid || group.kind === 'surface')?.series ?? [];
  const isBelow = depthRunsAcross(space);
  // The step comes from the upright distance of the rows, which says nothing about names side by
  // side, so none is skipped there.
  for (let row = 0; row < rows; row += isBelow ? 1 : step) {
    // Here rowMiddle gets the place of the series in the group and turns the order itself on a
    // reversed axis, so a name stays with its own marks.
    const point = at(rowMiddle(row));
    const stated = series[row]?.name ?? '';
    if (isBelow) {
      const y = point.y + tickLength + font.size * 0.9;
      const { clip } = brush.context;
      // The name is centered on its point, so the nearer border limits both halves: at 350 in a
      // chart from 0 to 400 it may take 2 * 50, less 2.
      const free = 2 * Math.min(point.x - clip.x, clip.x + clip.width - point.x);
      const name = shortened(stated, free - 2, text => brush.widthOf(text, font));
      brush.text(name, font, { x: point.x, y });
      continue;
    }
    const align = isRight ? 'left' : 'right';
    const x = point.x + (isRight ? 1 : -1) * (tickLength + font.size * 0.3);
    // The larger of the two shifts counts, not their sum.
    const y = point.y + Math.max(pastNumbers(space, point, font.size), font.size * 0.4);
    brush.text(fittingBeside(stated, font, x, isRight, brush), font, { x, y, align });
  }
}

function paintTitle(axis: ChartAxis, upright: boolean, room: Box, { brush }: PaintTools): void {
  // The caller has checked that there is a title.
  const title = axis.title!;
  const block = axisTitleBlock(title, upright, room, brush);
  const rotation = titleTurn(title, upright);
  // The place for a title without one of its own: at the left of the room and halfway down for an
  // upright axis, otherwise centered at the bottom. Half the height of the block and 2 more keep
  // it inside the border.
  const automatic = upright
    ? { x: room.x + block.height / 2 + 2, y: room.y + room.height / 2 }
    : { x: room.x + room.width / 2, y: room.y + room.height - block.height / 2 - 2 };
  paintBlock(brush, block, title.look, {
    ...placedTitle(automatic, block, title, rotation, brush),
    rotation,
  });
}
