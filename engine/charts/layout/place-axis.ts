// One axis in a plot of a given size: its scale, its ticks, and the texts beside it.
import type { ChartAxis } from '#charts/model/axis.ts';
import { type ChartBrush, lineStep } from '#charts/paint/brush.ts';
import { type DateScale, dateScale } from '#charts/scales/date-scale.ts';
import type { FormatValue } from '#charts/scales/number-text.ts';
import { axisScale, fractionOf, ticksOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import type { AxisFacts, Categories } from './axis-facts.ts';
import { type CategoryLabels, categoryLabels, runsUpright } from './category-labels.ts';
import { type CategoryGroup, categoryGroups } from './category-levels.ts';

export interface MeasuredAxis extends AxisFacts {
  /** Where its lowest value or first category lies, and its highest or last one; along the page. */
  readonly from: number;
  readonly to: number;
  readonly scale?: ValueScale;
  readonly ticks: readonly number[];
  /** The texts of the ticks. */
  readonly labels: readonly string[];
  /** The width of the longest one. */
  readonly widest: number;
  readonly names?: CategoryLabels;
  readonly groups?: readonly (readonly CategoryGroup[])[];
  readonly dates?: DateScale;
}

export interface AxisRoom {
  /** Of the marks alone. */
  readonly box: Box;
  /** Of the whole chart. */
  readonly whole: Box;
  readonly date1904: boolean;
  /** The marks stay where they are, however long the labels beside them are. */
  readonly isFixed?: boolean;
}

export function measuredAxis(
  facts: AxisFacts,
  { box, whole, date1904, isFixed }: AxisRoom,
  brush: ChartBrush,
  format: FormatValue,
): MeasuredAxis {
  const { axis, upright, range, categories } = facts;
  const length = upright ? box.height : box.width;
  const [start, end] = upright ? [box.y + box.height, box.y] : [box.x, box.x + box.width];
  const [from, to] = axis.reversed ? [end, start] : [start, end];
  const placed = { ...facts, from, to, ticks: [], labels: [], widest: 0 };
  if (categories) {
    const across = upright ? whole.width : whole.height;
    return {
      ...placed,
      ...named(
        facts,
        categories,
        { length, across, date1904, ...(isFixed && { before: box.x - whole.x }) },
        brush,
        format,
      ),
    };
  }
  if (!range) return placed;
  return { ...placed, ...scaled(facts, range, { length, whole }, brush, format) };
}

/** The scale of an axis with numbers, with as many ticks as have room. */
function scaled(
  facts: AxisFacts,
  range: readonly [number, number],
  { length, whole }: { readonly length: number; readonly whole: Box },
  brush: ChartBrush,
  format: FormatValue,
) {
  const { axis, upright, isShare } = facts;
  const { font, displayUnit = 1 } = axis;
  const code = axis.format ?? (isShare ? '0%' : facts.format);
  const labeled = (spacing: number) => {
    const scale = isShare
      ? shareScale(range[0], axis, length / spacing)
      : axisScale(axis, range, length, spacing);
    const ticks = ticksOf(scale);
    const labels = ticks.map(tick => format(tick / displayUnit, code));
    const widest = labels.reduce((most, text) => Math.max(most, brush.widthOf(text, font)), 0);
    return { scale, ticks, labels, widest };
  };
  // A format may show fewer digits than the ticks have: then fewer ticks tell more.
  const told = (spacing: number) => {
    let found = labeled(spacing);
    for (let wider = 1; wider < 6 && !axis.majorUnit && hasRepeated(found.labels); wider++)
      found = labeled(spacing * 1.5 ** wider);
    return found;
  };
  // What stands around the plot may leave it little of the chart: numbers never touch each other.
  if (upright) {
    const spacing = Math.max(length / mostUprightIntervals(whole.height, font.size), lineStep * font.size);
    const found = told(spacing);
    return runsUpright(axis.labelRotation ?? 0)
      ? told(Math.max(spacing, found.widest + font.size / 2))
      : found;
  }
  const apart = 2 * font.size;
  let room = brush.widthOf('0', font) + apart;
  let found = told(room);
  // Which ticks have room depends on their texts, and these on the ticks.
  for (let round = 0; round < 3 && found.widest + apart > room; round++) {
    room = found.widest + apart;
    found = told(room);
  }
  return found;
}

const hasRepeated = (labels: readonly string[]): boolean =>
  labels.some((text, at) => text !== '' && text === labels[at - 1]);

/** How many intervals an upright axis may have in a chart of this height, so that its numbers stand apart. */
function mostUprightIntervals(height: number, size: number): number {
  const room = Math.max(size, 0.94 * height - 3.75 * size);
  return Math.min(Math.max(Math.ceil(room / (1.5 * size)), 2), 10);
}

/** With as many ticks as there is room for. */
function shareScale(low: number, { min, max, majorUnit }: ChartAxis, mostIntervals: number): ValueScale {
  const span = low < 0 ? 2 : 1;
  const usual = [0.1, 0.2, 0.5].find(unit => span / unit <= Math.min(mostIntervals, 10)) ?? 1;
  return { min: min ?? (low < 0 ? -1 : 0), max: max ?? 1, majorUnit: majorUnit ?? usual };
}

interface CategoryRoom {
  readonly length: number;
  /** Of the chart, across the axis. */
  readonly across: number;
  readonly date1904: boolean;
  /** To the left of the axis, where the marks can't give way. */
  readonly before?: number;
}

/** Names may take this share of the chart. */
const deepestShare = 0.35;

function named(
  { axis, upright }: AxisFacts,
  categories: Categories,
  { length, across, date1904, before: left }: CategoryRoom,
  brush: ChartBrush,
  format: FormatValue,
): Partial<MeasuredAxis> {
  const { font, labelRotation: rotation } = axis;
  const rules = {
    font,
    upright,
    deepest: across * deepestShare,
    isAtEnd: !categories.between,
    ...(rotation !== undefined && { rotation }),
    ...(left !== undefined && { before: left }),
  };
  const labelRoom = length / Math.max(9, 1.4 * font.size);
  const dates = categories.dates && dateScale(axis, categories.dates, labelRoom, date1904 ? 1904 : 1900);
  if (dates) {
    const { ticks, count } = dates;
    // Months differ in their days.
    const apart = ticks.slice(1).map((tick, at) => tick.slot - ticks[at]!.slot);
    const slot = Math.min(count, ...apart) * (length / count);
    const nameOf = (index: number) => format(ticks[index]!.serial, categories.format ?? 'd-mmm-yy');
    const names = categoryLabels(
      { ...rules, count: ticks.length, slot, nameOf, step: 1, isWhole: true },
      brush,
    );
    const shown = names.shown.map(({ index, text }) => ({ index: ticks[index]!.slot, text }));
    return { dates, names: { ...names, shown } };
  }
  const { count, nameOf, outer, before, after } = categories;
  const step = axis.labelStep;
  const slot = length / (count + before + after);
  const names = categoryLabels({ ...rules, count, slot, nameOf, ...(step && { step }) }, brush);
  return { names, ...(outer.length > 0 && { groups: categoryGroups(outer, count) }) };
}

/** Of an axis from its names, as a share of the usual one. */
export const distanceOf = ({ labelDistance }: ChartAxis): number => Math.min(labelDistance, 1000) / 100;

/** From an axis to the numbers or names beside it. */
export const labelGap = ({ axis, upright, categories }: AxisFacts) =>
  (upright ? 0.83 * axis.font.size + 0.94 : 0.7 * axis.font.size) * (categories ? distanceOf(axis) : 1);

/** What each outer level of names takes. */
export const levelDepth = ({ axis }: AxisFacts) => axis.font.size * lineStep + 4;

/** From the axis to the far end of its labels. */
export function labelDepth(placed: MeasuredAxis): number {
  const { axis, upright, labels, names, groups = [], widest } = placed;
  if (axis.deleted || axis.labels === 'none') return 0;
  if (names) return names.depth + labelGap(placed) + groups.length * levelDepth(placed);
  if (labels.length === 0) return 0;
  const angle = ((axis.labelRotation ?? 0) * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [along, across] = upright ? [cos, sin] : [sin, cos];
  return along * widest + across * axis.font.size * lineStep + labelGap(placed);
}

/** Where a value lies on the page; at the end of the axis for one beyond it. */
export function valueAt({ from, to, scale }: MeasuredAxis, value: number): number {
  return from + Math.min(Math.max(fractionOf(value, scale!), 0), 1) * (to - from);
}

/** So many lengths of the axis away, a line is as steep as if it went on for ever. */
const farthest = 100;

/** Where a value lies on the page, also beyond the ends of the axis: what leads there is cut at the edge of the plot. */
export function reachOf({ from, to, scale }: MeasuredAxis, value: number): number {
  return from + Math.min(Math.max(fractionOf(value, scale!), -farthest), farthest) * (to - from);
}

/** How many slots an axis with categories has, with the room for forecasts. */
function bandsOf({ categories, dates }: MeasuredAxis): number {
  const { count = 1, before = 0, after = 0 } = categories ?? {};
  return dates ? dates.count : count + before + after;
}

/** How wide the room of one category is. */
export function slotWidth(placed: MeasuredAxis): number {
  const bands = bandsOf(placed);
  const slots = placed.categories?.between === false ? Math.max(bands - 1, 1) : bands;
  return Math.abs(placed.to - placed.from) / slots;
}

/** The middle of a slot, counted from the first category; fractions lie between. */
export function slotAt(placed: MeasuredAxis, slot: number): number {
  const { from, to, categories, dates } = placed;
  const bands = bandsOf(placed);
  const before = dates ? 0 : (categories?.before ?? 0);
  const fraction =
    categories?.between === false
      ? bands > 1
        ? (before + slot) / (bands - 1)
        : 0.5
      : (before + slot + 0.5) / bands;
  return from + fraction * (to - from);
}

/** The middle of a category; no number for one without a date among dates. */
export function categoryAt(placed: MeasuredAxis, index: number): number {
  const slot = placed.dates ? placed.dates.slots[index] : index;
  return slot === undefined ? Number.NaN : slotAt(placed, slot);
}
