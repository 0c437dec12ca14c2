// Gridlines, and the axes with their ticks, labels and titles.
import { runsUpright } from '#charts/layout/category-labels.ts';
import { labelDepth, labelGap, levelDepth, slotAt, valueAt } from '#charts/layout/place-axis.ts';
import {
  axisTitleBlock,
  isInTable,
  type PlacedAxis,
  type Plot,
  titleSide,
  titleTurn,
} from '#charts/layout/plot.ts';
import type { TickMark } from '#charts/model/axis.ts';
import { type ChartFont, type ChartTitle, type LineLook, lookOfLine } from '#charts/model/looks.ts';
import type { ChartPlace } from '#charts/model/places.ts';
import { type ChartBrush, lineStep, type Point, shortened } from '#charts/paint/brush.ts';
import { paintBlock } from '#charts/paint/text-block.ts';
import { numberColor } from '#charts/scales/number-text.ts';
import { minorTicksOf, shownScale } from '#charts/scales/value-scale.ts';
import type { PathCommand } from '#types/scene.ts';

/**
 * The reach on one side of the axis; a mark that is neither in, out nor none reaches both ways and
 * is 8 long.
 */
const tickLength = 4;
const minorTickLength = 2.5;

/** More lines than that are a surface. */
const mostLines = 2000;

/** The places of the ticks along the axis; of categories, those between them. */
function tickPlaces(placed: PlacedAxis): number[] {
  if (placed.scale) return placed.ticks.map(tick => valueAt(placed, tick));
  const { categories, dates, names, axis } = placed;
  if (!categories) return [];
  // With `between`, a category stands in the middle of its slot and the ticks at the slot's
  // borders, half a slot earlier.
  const half = categories.between ? 0.5 : 0;
  if (dates) return [...dates.ticks.map(({ slot }) => slotAt(placed, slot - half)), placed.to];
  // The second term thins the ticks of very long axes: up to 1000 categories it is 1, for 5000 it
  // is 5, which leaves 1000 places.
  const step = Math.max(axis.tickStep ?? names?.step ?? 1, Math.ceil((categories.count * 2) / mostLines));
  const places: number[] = [];
  for (let slot = 0; slot < categories.count; slot += step) places.push(slotAt(placed, slot - half));
  // The loop gives only the border before each slot, so the last one is closed here. Five
  // categories in steps of 2 give -0.5, 1.5 and 3.5, then 4.5, whatever the step.
  if (categories.between) places.push(slotAt(placed, categories.count - 0.5));
  return places;
}

/**
 * Values and dates bring minor ticks of their own; plain categories get one halfway between
 * neighboring major ones.
 */
function minorPlaces(placed: PlacedAxis): number[] {
  const { scale, axis, categories, dates } = placed;
  if (scale) return minorTicksOf(scale, axis.minorUnit).map(tick => valueAt(placed, tick));
  const half = categories?.between ? 0.5 : 0;
  if (dates) return dates.minorTicks.map(slot => slotAt(placed, slot - half));
  const major = tickPlaces(placed);
  // After the slice `index` points at the predecessor in `major`, so n major places give n - 1
  // minor ones, and none or one gives nothing.
  return major.slice(1).map((place, index) => (place + major[index]!) / 2);
}

export function paintGridlines(brush: ChartBrush, { box, axes }: Plot): void {
  for (const placed of axes) {
    const { gridlines, minorGridlines, deleted } = placed.axis;
    // Major gridlines outlive a deleted axis; minor ones do so only in their company.
    if (deleted && !gridlines) continue;
    const ends = (at: number) =>
      placed.upright
        ? ([
            { x: box.x, y: at },
            { x: box.x + box.width, y: at },
          ] as const)
        : ([
            { x: at, y: box.y },
            { x: at, y: box.y + box.height },
          ] as const);
    // Between them lies the plot: each line has a place of its own.
    const paint = (element: string, places: readonly number[], line: LineLook) => {
      const lines = places.map(ends);
      // A single line needs no joint path, as its gradient already runs over all there is.
      if (line.gradientStops && lines.length > 1) paintTogether(brush, element, lines, line);
      else
        for (const points of lines)
          brush.within(element, () => brush.line(...points, line), { points, isLine: true });
    };
    const name = `axis:${placed.index}`;
    // Minor lines come first, so that the major ones lie over them where both meet.
    if (minorGridlines) paint(`${name}/minorGridlines`, minorPlaces(placed), minorGridlines);
    if (gridlines) paint(`${name}/gridlines`, tickPlaces(placed), gridlines);
  }
}

/** A gradient runs over all lines, not along each. */
function paintTogether(
  brush: ChartBrush,
  element: string,
  lines: readonly (readonly [Point, Point])[],
  look: LineLook,
): void {
  // Each line is a separate move and draw within one path, so that the look applies to the whole
  // set at once.
  const commands = lines.flatMap(([from, to]): PathCommand[] => [
    ['M', from.x, from.y],
    ['L', to.x, to.y],
  ]);
  const [points, ...others] = lines;
  brush.within(element, () => brush.path(commands, lookOfLine(look)), { points: points!, isLine: true });
  for (const [from, to] of others)
    brush.reserve(element, {
      x: from.x - 1,
      y: from.y - 1,
      width: to.x - from.x + 2,
      height: to.y - from.y + 2,
    });
}

export function paintAxes(brush: ChartBrush, plot: Plot): void {
  for (const placed of plot.axes) {
    const name = `axis:${placed.index}`;
    const { deleted, title, unitTitle } = placed.axis;
    if (!deleted) {
      const paint = () => {
        paintLine(brush, placed);
        // An axis whose names stand in the data table keeps its line and ticks, which are painted
        // before this return.
        if (isInTable(placed, plot.table)) return;
        paintLabels(brush, placed, plot);
        paintLevels(brush, placed, plot);
      };
      brush.within(name, paint, undefined, scaleOf(placed));
      if (unitTitle) brush.within(`${name}/unit`, () => paintUnit(brush, unitTitle, placed, plot));
    }
    // Outside the check above: a deleted axis loses its unit but keeps its title.
    if (title) brush.within(`${name}/title`, () => paintTitle(brush, title, placed, plot));
  }
}

/** Names have none. */
function scaleOf({ scale, dates }: PlacedAxis): Pick<ChartPlace, 'scale'> {
  if (scale) return { scale: shownScale(scale) };
  return dates ? { scale: { min: dates.min, max: dates.max } } : {};
}

/** A point by its place along the axis and across it. */
const pointOf = ({ upright }: PlacedAxis, along: number, across: number): Point =>
  upright ? { x: across, y: along } : { x: along, y: across };

/** Away from the plot: right and down are more. */
const outwardsOf = ({ isFar, upright }: PlacedAxis) => (isFar === upright ? 1 : -1);

function paintLine(brush: ChartBrush, placed: PlacedAxis): void {
  const { axis, from, to, line } = placed;
  brush.line(pointOf(placed, from, line), pointOf(placed, to, line), axis.line);
  paintTicks(brush, placed, axis.ticks, tickLength, tickPlaces);
  paintTicks(brush, placed, axis.minorTicks, minorTickLength, minorPlaces);
}

function paintTicks(
  brush: ChartBrush,
  placed: PlacedAxis,
  mark: TickMark,
  length: number,
  placesOf: (placed: PlacedAxis) => readonly number[],
): void {
  if (mark === 'none') return;
  const outwards = outwardsOf(placed);
  // Both ends are factors of `length`, counted from the axis line. For a bottom axis outwards is
  // 1, so 'out' gives 0 and 1, from the line to 4 below it, and 'in' gives -1 and 0.
  const [inner, outer] = [mark === 'out' ? 0 : -outwards, mark === 'in' ? 0 : outwards];
  for (const at of placesOf(placed)) {
    const ends = [inner, outer].map(reach => pointOf(placed, at, placed.line + reach * length));
    brush.line(ends[0]!, ends[1]!, placed.axis.line);
  }
}

/** Where the labels begin: at the axis, or at the edge of the plot to which they were sent. */
function labelEdge({ axis, upright, isFar, line }: PlacedAxis, { box }: Plot): number {
  // An axis that crosses inside the plot has its line there, so labels that were sent away must
  // start from the border of the box instead.
  if (axis.labels === 'nextTo') return line;
  return upright ? box.x + (isFar ? box.width : 0) : box.y + (isFar ? 0 : box.height);
}

/** Number formats may color what lies below zero. */
function fontOfTick({ axis, format }: PlacedAxis, tick: number): ChartFont {
  const color = numberColor(tick, axis.format ?? format);
  return color ? { ...axis.font, color } : axis.font;
}

function paintLabels(brush: ChartBrush, placed: PlacedAxis, plot: Plot): void {
  const { axis, upright, isFar, labels, names, ticks } = placed;
  if (axis.labels === 'none') return;
  const edge = labelEdge(placed, plot);
  const { size } = axis.font;
  const gap = labelGap(placed);
  const rotation = names?.rotation ?? axis.labelRotation ?? 0;
  // Names carry the index of their slot, since not all need be shown; number labels have none and
  // rely on `labels` and `ticks` having the same order.
  const shown = names
    ? names.shown.map(({ index, text }) => ({ along: slotAt(placed, index), text, font: axis.font }))
    : labels.map((text, index) => {
        const tick = ticks[index]!;
        return { along: valueAt(placed, tick), text, font: fontOfTick(placed, tick) };
      });
  const half = names && !upright ? names.depth / 2 : size * 0.6;
  for (const { along, text, font } of shown) {
    if (upright) {
      const isAlong = runsUpright(rotation);
      // Text that runs along the axis is centered on its place and needs half its depth as well;
      // other text ends or begins at the gap, so the gap alone is enough.
      const away = gap + (isAlong ? (names?.depth ?? size * lineStep) / 2 : 0);
      const align = isAlong ? 'center' : isFar ? 'left' : 'right';
      const place = { x: edge + (isFar ? away : -away), y: along, align } as const;
      brush.text(text, font, rotation ? { ...place, rotation } : place);
    } else if (rotation) {
      // Turned text hangs by one end, not by its middle: with a negative angle it ends at the
      // tick, otherwise it begins there.
      const start = edge + (isFar ? -gap : gap) + size * 0.4;
      brush.text(text, font, { x: along, y: start, align: rotation < 0 ? 'right' : 'left', rotation });
    } else {
      // Names of fewer lines than others begin at the same height.
      const lines = text.split('\n').length * size * lineStep;
      // The text is placed by its middle, so half of its own height is added to the gap. Half of
      // the deepest name would push shorter names away from the axis.
      const from = names
        ? edge + (isFar ? -1 : 1) * (gap + lines / 2)
        : edge + (isFar ? -1 : 1) * (gap + half);
      brush.text(text, font, { x: along, y: from, align: 'center' });
    }
  }
}

/** Each outer level stands in a row of its own, with lines between its groups. */
function paintLevels(brush: ChartBrush, placed: PlacedAxis, plot: Plot): void {
  const { axis, upright, groups = [], names } = placed;
  if (axis.labels === 'none' || groups.length === 0 || !names) return;
  const outwards = outwardsOf(placed);
  const edge = labelEdge(placed, plot);
  const depth = levelDepth(placed);
  // The outer levels begin where the names end. With names 12 deep, a gap of 4 and levels of 14,
  // level 0 takes 16 to 30 and level 1 takes 30 to 44, with its text at 37.
  const inner = names.depth + labelGap(placed);
  for (const [level, row] of groups.entries()) {
    const start = inner + level * depth;
    const middle = edge + outwards * (start + depth / 2);
    for (const group of row) {
      // `end` is exclusive: a group from 0 to 3 covers slots 0 to 2 and reaches from -0.5 to 2.5.
      const [from, to] = [slotAt(placed, group.start - 0.5), slotAt(placed, group.end - 0.5)];
      // The places may run backwards along the axis, hence the absolute length; the 4 keeps the
      // text off the lines at both ends.
      const room = Math.abs(to - from) - 4;
      // Groups without room for a letter would be a fence of lines.
      if (room < axis.font.size) continue;
      const text = shortened(group.text, room, each => brush.widthOf(each, axis.font));
      const place = pointOf(placed, (from + to) / 2, middle);
      brush.text(text, axis.font, upright ? { ...place, rotation: -90 } : place);
      // The lines start at the label edge, not at the row, so they also part the names and the
      // levels further in.
      for (const end of [from, to]) {
        const far = edge + outwards * (start + depth);
        brush.line(pointOf(placed, end, edge), pointOf(placed, end, far), axis.line);
      }
    }
  }
}

/** Beside the labels, at the far end of the axis. */
function paintUnit(brush: ChartBrush, title: ChartTitle, placed: PlacedAxis, plot: Plot): void {
  const { upright, to, from, unitDepth } = placed;
  const block = axisTitleBlock(title, upright, plot.box, brush);
  const rotation = titleTurn(title, upright);
  const outwards = outwardsOf(placed);
  const across = labelEdge(placed, plot) + outwards * (labelDepth(placed) + unitDepth / 2);
  // True where the text runs in the direction of its axis: turned at an upright one, level at the
  // other. Then its width counts along the axis, otherwise its height.
  const isAlong = upright === Math.abs(rotation) > 45;
  const reach = (isAlong ? block.width : block.height) / 2;
  // Moves back from the end by half the block, whichever way the axis runs, so that the block
  // stops at the end: from 20 to 300 with a reach of 30 gives 270.
  const along = to + Math.sign(from - to) * reach;
  const automatic = pointOf(placed, along, across);
  paintBlock(brush, block, title.look, {
    ...placedTitle(automatic, block, title, rotation, brush),
    rotation,
  });
}

function paintTitle(brush: ChartBrush, title: ChartTitle, placed: PlacedAxis, { box, table }: Plot): void {
  const { axis, side, upright, titleDepth, unitDepth } = placed;
  const away = titleSide(axis);
  // Whether the title lies on the side of the labels; only then must it clear them and the unit.
  const isBeyond = (side === 'high') === (away === 'right' || away === 'top');
  const labels = isInTable(placed, table) ? 0 : labelDepth(placed);
  const below = away === 'bottom' && table ? table.height : 0;
  // `titleDepth` includes 4 of spacing, which is taken off before halving to find the block's
  // middle. With labels of 20, a title depth of 24, no unit and no table this gives 20 + 10 + 3 =
  // 33. An overlaid title has depth 0, so the difference is kept from going negative.
  const distance =
    (side !== 'inside' && isBeyond ? labels + unitDepth : 0) + below + Math.max(titleDepth - 4, 0) / 2 + 3;
  const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const automatic = {
    left: { ...middle, x: box.x - distance },
    right: { ...middle, x: box.x + box.width + distance },
    top: { ...middle, y: box.y - distance },
    bottom: { ...middle, y: box.y + box.height + distance },
  }[away];
  const rotation = titleTurn(title, upright);
  const block = axisTitleBlock(title, upright, box, brush);
  paintBlock(brush, block, title.look, {
    ...placedTitle(automatic, block, title, rotation, brush),
    rotation,
  });
}

/** Where the person put it, by its corner, as far as the chart holds it; else in its automatic place. */
export function placedTitle(
  automatic: Point,
  { width, height }: { readonly width: number; readonly height: number },
  { place }: ChartTitle,
  rotation: number,
  brush: ChartBrush,
): Point {
  const { clip: chart } = brush.context;
  if (!place || (place.x === undefined && place.y === undefined)) return automatic;
  const [right, down] = [(place.x ?? 0) * chart.width, (place.y ?? 0) * chart.height];
  // From about 45 degrees on, width and height change roles for the room that the block takes in
  // the chart.
  const isTurned = Math.abs(Math.sin((rotation * Math.PI) / 180)) > 0.7;
  const [across, high] = isTurned ? [height, width] : [width, height];
  // An offset moves the automatic middle; a stated place is a corner, so half the size is added.
  // In a chart 400 wide that starts at 0, an x of 0.1 with a block 60 across gives 40 + 30 = 70. A
  // direction without a stated place stays automatic.
  const middle = place.isOffset
    ? { x: automatic.x + right, y: automatic.y + down }
    : {
        x: place.x === undefined ? automatic.x : chart.x + right + across / 2,
        y: place.y === undefined ? automatic.y : chart.y + down + high / 2,
      };
  return {
    x: heldWithin(middle.x, across, chart.x, chart.width),
    y: heldWithin(middle.y, high, chart.y, chart.height),
  };
}

/** The middle of a length that does not reach over the ends of its room; a longer one starts where it starts. */
function heldWithin(middle: number, length: number, start: number, room: number): number {
  // The start is applied last and wins. In a room of 100 from 0, a length of 40 with its middle at
  // 90 moves to 80; a length of 120 gets 60, so it begins at 0 and runs over the far end.
  return Math.max(Math.min(middle, start + room - length / 2), start + length / 2);
}
