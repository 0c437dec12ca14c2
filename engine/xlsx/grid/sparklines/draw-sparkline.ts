// Draws a sparkline into its cell.
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { PointKind, SparklineGroup } from './sparkline-group.ts';
import { type Limits, limitsOf, type SparklinePoint } from './sparkline-points.ts';

/**
 * Keeps a margin inside the cell and hands the rest to `line` or `bars`; both column kinds go to
 * `bars`. A cell too small for its margins gets no primitives.
 */
export function drawSparkline(
  group: SparklineGroup,
  points: readonly SparklinePoint[],
  axis: Limits,
  { x, y, width, height }: Box,
  scale: number,
): readonly Primitive[] {
  // At scale 1, a cell of 100 by 20 leaves a box of 94 by 14.
  const inset = 3 * scale;
  const box = { x: x + inset, y: y + inset, width: width - 2 * inset, height: height - 2 * inset };
  if (box.width <= 0 || box.height <= 0) return [];
  return group.kind === 'line'
    ? line(group, points, axis, box, scale)
    : bars(group, points, axis, box, scale);
}

function line(
  group: SparklineGroup,
  points: readonly SparklinePoint[],
  { least, most }: Limits,
  box: Box,
  scale: number,
): readonly Primitive[] {
  // Measured downwards from the top of the box. With limits 0 and 10 and a height of 20, the value
  // 2 lies at 20 × (1 − 0.2) = 16. Values beyond a limit are held at the edge, and equal limits
  // put the line in the middle, which also avoids dividing by zero.
  const heightOf = (value: number) => {
    const within = Math.min(Math.max(value, least), most);
    return most === least ? box.height / 2 : box.height * (1 - (within - least) / (most - least));
  };
  const commands: PathCommand[] = [];
  // A gap makes the next number start a new stretch with M instead of joining it with L. A single
  // number between two gaps therefore gives no segment.
  let begins = true;
  for (const { value, place } of points) {
    if (value !== undefined) commands.push([begins ? 'M' : 'L', place * box.width, heightOf(value)]);
    begins = value === undefined;
  }
  const colorOf = pointColors(group, points);
  // Marks are placed in the cell's coordinates, so the box's corner is added here, while the
  // commands of the line are relative to the box.
  const dots = points.flatMap(({ value, place }, at): readonly Primitive[] => {
    const color = value === undefined ? undefined : colorOf(at);
    return color ? [diamond(box.x + place * box.width, box.y + heightOf(value!), 2.2 * scale, color)] : [];
  });
  // The axis needs zero strictly between the limits; `heightOf` would otherwise draw it at an edge
  // where zero doesn't lie.
  const zero = group.showsAxis && least < 0 && most > 0 ? [level(group, box, heightOf(0), scale)] : [];
  // The weight is in points and 4/3 turns it into pixels: 0.75 points are 1 pixel at scale 1.
  const drawn: Primitive = {
    kind: 'path',
    ...box,
    commands,
    stroke: group.colors.series,
    strokeWidth: (group.weight * scale * 4) / 3,
    lineJoin: 'round',
    lineCap: 'round',
  };
  return [...zero, drawn, ...dots];
}

/**
 * Gains and losses are all as high as each other. Without a zero in sight, columns stand on the axis' end; equal ones
 * reach from zero.
 */
function bars(
  group: SparklineGroup,
  points: readonly SparklinePoint[],
  axis: Limits,
  box: Box,
  scale: number,
): readonly Primitive[] {
  const isStacked = group.kind === 'stacked';
  const isLevel = axis.least === axis.most;
  // Equal limits are stretched to take in zero: 5 and 5 become 0 and 5, so that the columns get a
  // height. Stacked ones ignore the axis altogether.
  const { least, most } = isStacked
    ? { least: -1, most: 1 }
    : isLevel
      ? { least: Math.min(axis.least, 0), most: Math.max(axis.most, 0) }
      : axis;
  // The span is still 0 when both limits are 0; 1 then keeps the division below defined.
  const span = most - least || 1;
  // Zero, or the limit nearest to it: limits 3 and 8 put the foot at 3, limits −8 and −3 put it at
  // −3.
  const foot = Math.min(Math.max(0, least), most);
  const heightOf = (value: number) => (box.height * (most - value)) / span;
  const colorOf = pointColors(group, points);
  const step = box.width / points.length;
  const columns = points.flatMap(({ value, place }, at): readonly Primitive[] => {
    // A zero or a gap draws nothing, yet it keeps its room, since `step` and `at` count all
    // points.
    if (value === undefined || value === 0) return [];
    const end = isStacked ? Math.sign(value) : Math.min(Math.max(value, least), most);
    const [top, bottom] = [heightOf(Math.max(end, foot)), heightOf(Math.min(end, foot))];
    // A value that ends at the foot would have no height, so it gets at least one device pixel.
    // Below, gains grow upwards from their bottom edge and losses downwards from their top.
    const size = Math.max(bottom - top, scale);
    // Places run from 0 to 1, so one step is held back to keep the last column inside: with a
    // width of 100 and 5 points, place 1 begins at 80. Without dates the columns stand side by
    // side by index.
    const left = group.dates ? place * (box.width - step) : at * step;
    return [
      {
        kind: 'rect',
        x: box.x + left + step * 0.1,
        y: box.y + (value > 0 ? bottom - size : top),
        width: step * 0.8,
        height: size,
        fill: colorOf(at) ?? group.colors.series,
      },
    ];
  });
  const showsAxis = group.showsAxis && least <= 0 && most >= 0;
  // Unlike in `line`, the axis comes after the data, and zero may also be one of the limits.
  return showsAxis ? [...columns, level(group, box, heightOf(0), scale)] : columns;
}

/** The first of these kinds that the point is, and that is set off, gives its color. */
function pointColors(
  { kind, colors, shown }: SparklineGroup,
  points: readonly SparklinePoint[],
): (at: number) => string | undefined {
  // These are the limits of the sparkline's own points and not those of its axis, so its highest
  // point is set off even when the axis serves a whole group or ends at a fixed number.
  const { least, most } = limitsOf(points);
  const [first, last] = [
    points.findIndex(({ value }) => value !== undefined),
    points.findLastIndex(({ value }) => value !== undefined),
  ];
  // The order is the precedence: a negative point that is also the lowest takes the color of `low`
  // if that is shown. All points that share the highest or lowest value are set off. `markers`
  // comes last because it fits each point of a line.
  const tests: readonly (readonly [PointKind, (value: number, at: number) => boolean])[] = [
    ['high', value => value === most],
    ['low', value => value === least],
    ['first', (_, at) => at === first],
    ['last', (_, at) => at === last],
    ['negative', value => value < 0],
    ['markers', () => kind === 'line'],
  ];
  return at => {
    const { value } = points[at]!;
    const found = value === undefined ? undefined : tests.find(([is, test]) => shown[is] && test(value, at));
    return found && colors[found[0]];
  };
}

const level = ({ colors }: SparklineGroup, box: Box, at: number, scale: number): Primitive => ({
  kind: 'rect',
  x: box.x,
  y: box.y + at,
  width: box.width,
  height: scale,
  fill: colors.axis,
});

const diamond = (cx: number, cy: number, radius: number, fill: string): Primitive => ({
  kind: 'path',
  x: cx - radius,
  y: cy - radius,
  width: 2 * radius,
  height: 2 * radius,
  commands: [['M', radius, 0], ['L', 2 * radius, radius], ['L', radius, 2 * radius], ['L', 0, radius], ['Z']],
  fill,
});
