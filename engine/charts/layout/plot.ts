// Where the marks of a chart stand: the plot between the labels of its axes, and the scales of these.
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart } from '#charts/model/chart.ts';
import type { ChartTitle } from '#charts/model/looks.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import { type TextBlock, textBlock } from '#charts/paint/text-block.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { fractionOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import { axisFacts } from './axis-facts.ts';
import { type TableSize, tableSize } from './data-table.ts';
import { labelReach } from './label-reach.ts';
import { type AxisRoom, labelDepth, type MeasuredAxis, measuredAxis } from './place-axis.ts';

export interface PlacedAxis extends MeasuredAxis {
  /** Where the axis itself stands across its length: from the left or top edge of the plot. */
  readonly line: number;
  readonly side: 'low' | 'high' | 'inside';
  /** Whether its labels lie above it or to the right of it. */
  readonly isFar: boolean;
  /** What its title and its unit take beyond the labels. */
  readonly titleDepth: number;
  readonly unitDepth: number;
}

export interface Plot {
  readonly box: Box;
  readonly axes: readonly PlacedAxis[];
  readonly table?: TableSize;
}

/** `room` is what title and legend leave of the chart. */
export function layoutPlot(
  chart: Chart,
  room: Box,
  whole: Box,
  brush: ChartBrush,
  format: FormatValue,
): Plot {
  const date1904 = chart.date1904 ?? false;
  const stated = statedBox(chart, whole);
  const outer = stated ?? room;
  const facts = axisFacts(chart, format, outer);
  const table = facts.length > 0 ? tableSize(chart, brush) : undefined;
  const isFixed = stated !== undefined && chart.plotPlace?.isInner === true;
  const placedIn = (box: Box) => placeAxes(facts, { box, whole, date1904, isFixed }, brush, format);
  if (isFixed) {
    const box = besideLabels(outer, placedIn(outer), { whole, table, brush });
    return { box, axes: placedIn(box), ...(table && { table }) };
  }
  let bands = bandsOf(placedIn(outer), table, brush);
  let axes: readonly PlacedAxis[] = [];
  // The labels depend on the plot's size, and that on the labels.
  for (let round = 0; round < 5; round++) {
    axes = placedIn(within(outer, bands));
    const needed = bandsOf(axes, table, brush);
    if (round > 1 && fits(needed, bands)) break;
    // Names that turn with every round get the room for either way.
    bands = round > 1 ? widest(needed, bands) : needed;
  }
  return { box: within(outer, bands), axes, ...(table && { table }) };
}

/** Where the person put the plot. */
export function statedBox({ plotPlace }: Chart, whole: Box): Box | undefined {
  if (!plotPlace?.w || !plotPlace.h || plotPlace.isOffset) return undefined;
  return {
    x: whole.x + (plotPlace.x ?? 0) * whole.width,
    y: whole.y + (plotPlace.y ?? 0) * whole.height,
    width: plotPlace.w * whole.width,
    height: plotPlace.h * whole.height,
  };
}

interface LabelRoom {
  /** The chart. */
  readonly whole: Box;
  readonly table: TableSize | undefined;
  readonly brush: ChartBrush;
}

/** A plot that a person placed gives way to labels which would run out of the chart; half of it stays. */
function besideLabels(box: Box, axes: readonly PlacedAxis[], { whole, table, brush }: LabelRoom): Box {
  const bands = { left: 0, top: 0, right: 0, bottom: 0 };
  const widen = (side: keyof Bands, by: number) => (bands[side] = Math.max(bands[side], by));
  for (const placed of axes) {
    const depth = labelDepth(placed);
    if (depth === 0 || isInTable(placed, table)) continue;
    const { upright, side } = placed;
    if (side !== 'inside') widen(labelSide(upright, side), depth);
    if (upright) continue;
    const { left, right } = labelReach(placed, brush);
    widen('left', left);
    widen('right', right);
  }
  const x = Math.max(box.x, Math.min(whole.x + bands.left, box.x + box.width / 4));
  const y = Math.max(box.y, Math.min(whole.y + bands.top, box.y + box.height / 4));
  const right = Math.min(
    box.x + box.width,
    Math.max(whole.x + whole.width - bands.right, box.x + 0.75 * box.width),
  );
  const bottom = Math.min(
    box.y + box.height,
    Math.max(whole.y + whole.height - bands.bottom, box.y + 0.75 * box.height),
  );
  return { x, y, width: right - x, height: bottom - y };
}

const labelSide = (upright: boolean, side: 'low' | 'high'): keyof Bands =>
  upright ? (side === 'low' ? 'left' : 'right') : side === 'low' ? 'bottom' : 'top';

interface Bands {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

const sides = ['left', 'top', 'right', 'bottom'] as const;

const fits = (needed: Bands, bands: Bands) => sides.every(side => needed[side] <= bands[side] + 0.5);

const widest = (one: Bands, other: Bands): Bands => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.max(one.right, other.right),
  bottom: Math.max(one.bottom, other.bottom),
});

function within({ x, y, width, height }: Box, { left, top, right, bottom }: Bands): Box {
  return {
    x: x + left,
    y: y + top,
    width: Math.max(width - left - right, width / 5),
    height: Math.max(height - top - bottom, height / 5),
  };
}

/** What labels and titles take on each side. */
function bandsOf(axes: readonly PlacedAxis[], table: TableSize | undefined, brush: ChartBrush): Bands {
  // Above the plot half of the highest number has room; pies have none.
  const bands = { left: 4, top: axes.length > 0 ? 11 : 3, right: 8, bottom: 1 };
  for (const placed of axes) {
    const { upright, side, axis } = placed;
    const depth = isInTable(placed, table) ? 0 : labelDepth(placed);
    if (side !== 'inside') bands[labelSide(upright, side)] += depth + placed.unitDepth;
    bands[titleSide(axis)] += placed.titleDepth;
  }
  for (const placed of axes) {
    if (placed.upright || labelDepth(placed) === 0 || isInTable(placed, table)) continue;
    const { left, right } = labelReach(placed, brush);
    bands.left = Math.max(bands.left, left + 2);
    bands.right = Math.max(bands.right, right + 2);
  }
  if (table) {
    bands.left = Math.max(bands.left, table.nameWidth + 2);
    bands.bottom += table.height;
  }
  return bands;
}

/** The head of a data table names the categories, so their axis doesn't; dates stand at their true distances. */
export const isInTable = (placed: MeasuredAxis, table: TableSize | undefined): boolean =>
  table !== undefined && placed.categories !== undefined && !placed.upright && !placed.dates;

export const titleSide = ({ position }: ChartAxis) =>
  (({ l: 'left', r: 'right', t: 'top', b: 'bottom' }) as const)[position];

/** Degrees; titles run along their axes unless they say otherwise. */
export const titleTurn = (title: ChartTitle, upright: boolean): number =>
  title.rotation ?? (upright && !title.isStacked ? -90 : 0);

/** Broken into lines that are little longer than the axis. */
export function axisTitleBlock(
  title: ChartTitle,
  upright: boolean,
  { width, height }: Pick<Box, 'width' | 'height'>,
  brush: ChartBrush,
): TextBlock {
  const isTurned = Math.abs(titleTurn(title, upright)) > 45;
  return textBlock(title, brush, 1.1 * (isTurned ? height : upright ? width / 4 : width));
}

/** What a title takes across its axis. */
function depthOfTitle(title: ChartTitle | undefined, upright: boolean, box: Box, brush: ChartBrush): number {
  if (!title || title.overlay) return 0;
  const { width, height } = axisTitleBlock(title, upright, box, brush);
  const angle = (titleTurn(title, upright) * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  return (upright ? width * cos + height * sin : width * sin + height * cos) + 4;
}

function placeAxes(
  facts: ReturnType<typeof axisFacts>,
  room: AxisRoom,
  brush: ChartBrush,
  format: FormatValue,
): PlacedAxis[] {
  const { box } = room;
  const measured = facts.map(each => measuredAxis(each, room, brush, format));
  return measured.map(each => {
    const { axis, upright } = each;
    const crossed = measured.find(other => other.axis.id === axis.crossAxisId);
    const fraction = crossed ? crossing(axis, crossed) : 0;
    const edge = fraction < 1e-6 ? 'low' : fraction > 1 - 1e-6 ? 'high' : 'inside';
    const isSent = axis.labels === 'low' || axis.labels === 'high';
    // They go to the lower or higher numbers of the other axis, wherever these lie.
    const isTurned = crossed?.axis.reversed === true;
    const side = isSent ? ((axis.labels === 'low') === isTurned ? 'high' : 'low') : edge;
    // Within the plot names lie towards the lower values, where no marks begin.
    const isFar = side === 'high' || (side === 'inside' && isTurned);
    const line = upright ? box.x + fraction * box.width : box.y + (1 - fraction) * box.height;
    return {
      ...each,
      line,
      side,
      isFar,
      titleDepth: depthOfTitle(axis.title, upright, box, brush),
      unitDepth: axis.deleted ? 0 : depthOfTitle(axis.unitTitle, upright, box, brush),
    };
  });
}

/** The number at which an axis crosses that of values: bars and areas rise and fall from there. */
export function crossedAt(crosses: ChartAxis['crosses'], scale: ValueScale): number {
  if (crosses === 'min') return scale.min;
  if (crosses === 'max') return scale.max;
  const value = crosses === 'autoZero' ? (scale.logBase ? scale.min : 0) : crosses;
  return Math.min(Math.max(value, scale.min), scale.max);
}

/** How far from the left or lower edge an axis stands on the one that it crosses. */
function crossing({ crosses }: ChartAxis, { axis, scale, categories, dates }: MeasuredAxis): number {
  const along = () => {
    if (crosses === 'min') return 0;
    if (crosses === 'max') return 1;
    if (!scale) {
      const { count = 1, between = true } = categories ?? {};
      const slots = dates?.count ?? count;
      return crosses === 'autoZero' ? 0 : (crosses - 1) / Math.max(between ? slots : slots - 1, 1);
    }
    return fractionOf(crossedAt(crosses, scale), scale);
  };
  const fraction = Math.min(Math.max(along(), 0), 1);
  return axis.reversed ? 1 - fraction : fraction;
}
