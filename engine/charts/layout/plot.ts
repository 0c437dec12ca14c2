// Where the marks of a chart stand: the plot between the labels of its axes, and the scales of these.
import type { ChartAxis } from '#charts/model/axis.ts';
import type { Chart } from '#charts/model/chart.ts';
import { type ChartBrush, lineStep } from '#charts/paint/brush.ts';
import { axisScale, fractionOf, ticksOf, type ValueScale } from '#charts/scales/value-scale.ts';
import type { Box } from '#types/scene.ts';
import { type AxisFacts, axisFacts } from './axis-facts.ts';
import { type CategoryLabels, categoryLabels } from './category-labels.ts';

export interface PlacedAxis extends AxisFacts {
  /** Where its lowest value or first category lies, and its highest or last one; along the page. */
  readonly from: number;
  readonly to: number;
  readonly scale?: ValueScale;
  readonly ticks: readonly number[];
  readonly labels: readonly string[];
  readonly categoryLabels?: CategoryLabels;
  /** The width of the longest number beside it. */
  readonly widest?: number;
  /** Where the axis itself stands across its length: from the left or top edge of the plot. */
  readonly line: number;
  readonly side: 'low' | 'high' | 'inside';
}

export interface Plot {
  readonly box: Box;
  readonly axes: readonly PlacedAxis[];
}

export type FormatValue = (value: number, format: string | undefined) => string;

/** From an axis to the numbers or names beside it. */
export const labelGap = ({ axis, upright }: AxisFacts) => (upright ? 0.83 * axis.font.size + 0.94 : 5);

/** `room` is what title and legend leave of the chart. */
export function layoutPlot(
  chart: Chart,
  room: Box,
  whole: Box,
  brush: ChartBrush,
  format: FormatValue,
): Plot {
  const facts = axisFacts(chart);
  const { plotPlace } = chart;
  const stated = plotPlace?.w && plotPlace.h && !plotPlace.isOffset ? plotPlace : undefined;
  const outer = stated
    ? {
        x: whole.x + (stated.x ?? 0) * whole.width,
        y: whole.y + (stated.y ?? 0) * whole.height,
        width: stated.w! * whole.width,
        height: stated.h! * whole.height,
      }
    : room;
  let box = outer;
  // The labels depend on the plot's size, and that on the labels.
  for (let round = 0; round < 3 && !stated?.isInner; round++) {
    box = within(outer, bandsOf(placeAxes(facts, { box, whole }, brush, format)));
  }
  return { box, axes: placeAxes(facts, { box, whole }, brush, format) };
}

interface Bands {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

function within({ x, y, width, height }: Box, { left, top, right, bottom }: Bands): Box {
  return {
    x: x + left,
    y: y + top,
    width: Math.max(width - left - right, width / 5),
    height: Math.max(height - top - bottom, height / 5),
  };
}

/** What labels and titles take on each side. */
function bandsOf(axes: readonly PlacedAxis[]): Bands {
  const bands = { left: 4, top: 6, right: 8, bottom: 4 };
  for (const placed of axes) {
    const { upright, side, axis } = placed;
    const near = upright ? 'left' : 'bottom';
    const far = upright ? 'right' : 'top';
    if (side !== 'inside') bands[side === 'low' ? near : far] += labelDepth(placed);
    // The last number stands halfway beyond the end of its axis.
    if (!upright && labelDepth(placed) > 0) bands.right = Math.max(bands.right, (placed.widest ?? 0) / 2 + 2);
    if (axis.title) bands[titleSide(axis)] += titleDepth(axis);
  }
  bands.left = Math.max(bands.left, ...axes.map(({ categoryLabels }) => categoryLabels?.overhang ?? 0));
  return bands;
}

export const titleSide = ({ position }: ChartAxis) =>
  (({ l: 'left', r: 'right', t: 'top', b: 'bottom' }) as const)[position];

export const titleDepth = ({ title }: ChartAxis): number =>
  title && !title.overlay ? title.text.split('\n').length * title.font.size * lineStep + 4 : 0;

/** From the axis to the far end of its labels. */
export function labelDepth(placed: PlacedAxis): number {
  const { axis, upright, labels, categoryLabels, widest } = placed;
  if (axis.deleted || axis.labels === 'none' || labels.length === 0) return 0;
  if (categoryLabels) return categoryLabels.depth + labelGap(placed);
  return (upright ? (widest ?? 0) : axis.font.size * lineStep) + labelGap(placed);
}

interface PlotBoxes {
  /** Of the marks alone. */
  readonly box: Box;
  /** Of the whole chart. */
  readonly whole: Box;
}

function placeAxes(
  facts: readonly AxisFacts[],
  boxes: PlotBoxes,
  brush: ChartBrush,
  format: FormatValue,
): PlacedAxis[] {
  const { box } = boxes;
  const scaled = facts.map(each => ({ ...each, ...measured(each, boxes, brush, format) }));
  return scaled.map(each => {
    const crossed = scaled.find(({ axis }) => axis.id === each.axis.crossAxisId);
    const fraction = crossed ? crossing(each.axis, crossed) : 0;
    const edge = fraction < 1e-6 ? 'low' : fraction > 1 - 1e-6 ? 'high' : 'inside';
    const side = each.axis.labels === 'low' || each.axis.labels === 'high' ? each.axis.labels : edge;
    const line = each.upright ? box.x + fraction * box.width : box.y + (1 - fraction) * box.height;
    return { ...each, line, side };
  });
}

/** Scale and labels for a plot of this size. */
function measured(facts: AxisFacts, { box, whole }: PlotBoxes, brush: ChartBrush, format: FormatValue) {
  const { axis, upright, range, isShare, count, categories } = facts;
  const length = upright ? box.height : box.width;
  const [start, end] = upright ? [box.y + box.height, box.y] : [box.x, box.x + box.width];
  const [from, to] = axis.reversed ? [end, start] : [start, end];
  const { font } = axis;
  if (!range) {
    const texts = Array.from(
      { length: count },
      (_, index) => categories[index] ?? (categories.length ? '' : String(index + 1)),
    );
    const rules = {
      font,
      upright,
      slot: length / count,
      ...(axis.labelStep && { step: axis.labelStep }),
      ...(axis.labelRotation !== undefined && { rotation: axis.labelRotation }),
    };
    return { from, to, ticks: [], labels: texts, categoryLabels: categoryLabels(texts, rules, brush) };
  }
  const shown = axis.format ?? (isShare ? '0%' : facts.format);
  const labeled = (spacing: number) => {
    const scale = isShare
      ? shareScale(range[0], axis, length / spacing)
      : axisScale(axis, range, length, spacing);
    const ticks = ticksOf(scale);
    const labels = ticks.map(tick => format(tick, shown));
    return { scale, ticks, labels, widest: Math.max(...labels.map(text => brush.widthOf(text, font)), 0) };
  };
  if (upright) return { from, to, ...labeled(length / mostUprightIntervals(whole.height, font.size)) };
  const spacing = brush.widthOf(format(range[1], shown), font) + font.size;
  const first = labeled(spacing);
  // Ticks between whole numbers have longer labels than the data let expect.
  const needed = first.widest + font.size;
  return { from, to, ...(needed > spacing ? labeled(needed) : first) };
}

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

/** How far from the left or lower edge an axis stands on the one that it crosses. */
function crossing(
  { crosses }: ChartAxis,
  { axis, scale, count, between }: AxisFacts & { scale?: ValueScale },
): number {
  const along = () => {
    if (crosses === 'min') return 0;
    if (crosses === 'max') return 1;
    if (!scale) return crosses === 'autoZero' ? 0 : (crosses - 1) / Math.max(between ? count : count - 1, 1);
    const value = crosses === 'autoZero' ? (scale.logBase ? scale.min : 0) : crosses;
    return fractionOf(Math.min(Math.max(value, scale.min), scale.max), scale);
  };
  const fraction = Math.min(Math.max(along(), 0), 1);
  return axis.reversed ? 1 - fraction : fraction;
}

/** Where a value lies on the page; at the end of the axis for one beyond it. */
export function valueAt({ from, to, scale }: PlacedAxis, value: number): number {
  return from + Math.min(Math.max(fractionOf(value, scale!), 0), 1) * (to - from);
}

/** The middle of a category. */
export function categoryAt({ from, to, count, between }: PlacedAxis, index: number): number {
  return from + (between ? (index + 0.5) / count : index / Math.max(count - 1, 1)) * (to - from);
}
