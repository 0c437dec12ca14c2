// Boxes with whiskers: half of the numbers of a category in a box, a line in their middle, and the rest beside it.
import { categoryAt, slotWidth, valueAt } from '#charts/layout/place-axis.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import type { GroupFrame, GroupPainter, PaintTools } from '#charts/marks/group-painter.ts';
import { pointName } from '#charts/marks/group-painter.ts';
import { circle, paintMarker } from '#charts/marks/markers.ts';
import type { BoxForm, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { type Spread, spreadOf } from './quartiles.ts';

const line = { color: '#595959', widthPt: 0.75 } as const;
const pointRadius = 2;

/**
 * Series share the slot of a category side by side. Within a series the boxes come first and the
 * line through the means last, so that it lies over them.
 */
export const paintBoxes: GroupPainter = (group, frame, tools) => {
  const { across } = frame;
  const count = group.series.length;
  // The gap counts in percent of a box's width: two series with a gap of 100 divide the slot by 3.
  const width = slotWidth(across) / (count + group.gapWidth / 100);
  for (const [place, series] of group.series.entries()) {
    // Centers the row of series on the category: of two, the first lies half a width to the left
    // and the second half a width to the right.
    const middleOf = (index: number) => categoryAt(across, index) + (place - (count - 1) / 2) * width;
    const spreads = (series.samples ?? []).map(sample => spreadOf(sample, group.boxes!.isExclusive));
    for (const [index, spread] of spreads.entries()) {
      // A category without a spread is skipped but keeps its slot, since the index goes on
      // counting.
      if (!spread) continue;
      // A tenth of the width stays free between neighbors.
      const box = { middle: middleOf(index), width: width * 0.9 };
      tools.brush.within(pointName(series, index), () =>
        paintBox(group, series, index, spread, box, frame, tools),
      );
      paintLabels(group, series, index, spread, box, frame, tools);
    }
    if (group.boxes!.meanLine) paintMeans(spreads, middleOf, frame, tools);
  }
};

/** Beside the box, as far as they don't touch each other: its middle first, then its ends and those of the whiskers. */
function paintLabels(
  group: ChartGroup,
  series: ChartSeries,
  index: number,
  spread: Spread,
  { middle, width }: BoxPlace,
  { values }: GroupFrame,
  tools: PaintTools,
): void {
  const { meanMarker, outliers } = group.boxes!;
  // The order is the priority: a value further down the list loses its label when it comes too
  // close to one placed before.
  const told = [
    spread.middle,
    ...(meanMarker ? [spread.mean] : []),
    ...[spread.upper, spread.lower, spread.high, spread.low],
    ...(outliers ? spread.outliers : []),
  ];
  const taken: number[] = [];
  for (const value of told) {
    // A mean may have endless digits.
    const label = labelOf(group, series, { index, value: Number(value.toPrecision(10)) }, tools);
    // A value without a label ends the work for the whole box, not just for itself.
    if (!label) return;
    const y = valueAt(values, value);
    // Labels may overlap by a tenth of their height: with 10 high, they must lie at least 9 apart.
    if (taken.some(other => Math.abs(other - y) < label.block.height * 0.9)) continue;
    taken.push(y);
    // The place is the label's center, so half its width is added to a gap of 3 from the box's
    // right edge.
    const x = middle + width / 2 + 3 + label.block.width / 2;
    tools.later(() => paintDataLabel(tools, label, { x, y, anchor: { x, y } }));
  }
}

/**
 * Level measures of one box, shared by its drawing and its labels; the width already leaves out
 * the space to its neighbors.
 */
interface BoxPlace {
  readonly middle: number;
  readonly width: number;
}

function paintBox(
  group: ChartGroup,
  series: ChartSeries,
  index: number,
  spread: Spread,
  { middle, width }: BoxPlace,
  { values }: GroupFrame,
  { brush, looks }: PaintTools,
): void {
  const at = (value: number) => valueAt(values, value);
  const [left, right] = [middle - width / 2, middle + width / 2];
  const level = (value: number, reach: number) =>
    brush.line({ x: middle - reach, y: at(value) }, { x: middle + reach, y: at(value) }, line);
  // Whiskers start at the box's edge, not at its middle, so they don't run through a box whose
  // fill lets them show. The strokes at their ends are half as wide as the box.
  for (const [end, edge] of [
    [spread.high, spread.upper],
    [spread.low, spread.lower],
  ] as const) {
    brush.line({ x: middle, y: at(edge) }, { x: middle, y: at(end) }, line);
    level(end, width / 4);
  }
  const box = {
    x: left,
    y: at(spread.upper),
    width: right - left,
    height: at(spread.lower) - at(spread.upper),
  };
  // The look comes after the default line and replaces it where it has a line of its own.
  brush.rect(box, { line, ...looks.filled(group, series, index) });
  // Drawn after the box, whose fill would cover it otherwise.
  level(spread.middle, width / 2);
  paintPoints(group.boxes!, spread, middle, at, { brush, looks }, group, series);
}

function paintPoints(
  { meanMarker, outliers, innerPoints }: BoxForm,
  spread: Spread,
  x: number,
  at: (value: number) => number,
  { brush, looks }: Pick<PaintTools, 'brush' | 'looks'>,
  group: ChartGroup,
  series: ChartSeries,
): void {
  // Two switches of the group decide independently which single numbers get a dot; with both off
  // the list is empty.
  const shown = [...(outliers ? spread.outliers : []), ...(innerPoints ? spread.inner : [])];
  for (const value of shown)
    brush.path(circle({ x, y: at(value) }, pointRadius), looks.filled(group, series));
  // The mean comes last, so that its cross lies over the box and the dots.
  if (meanMarker) paintMarker(brush, { symbol: 'x', size: 5, look: {} }, { line }, { x, y: at(spread.mean) });
}

/** From mean to mean. */
function paintMeans(
  spreads: readonly (Spread | undefined)[],
  middleOf: (index: number) => number,
  { values }: GroupFrame,
  { brush }: PaintTools,
): void {
  // Categories without a spread drop out here, so the line leads straight from the mean before the
  // hole to the one after it.
  const points = spreads.flatMap((spread, index) =>
    spread ? [{ x: middleOf(index), y: valueAt(values, spread.mean) }] : [],
  );
  // The slice moves the list by one, so the same index in the full list is the point before this
  // end. A single mean draws nothing.
  for (const [index, end] of points.slice(1).entries()) brush.line(points[index]!, end, line);
}
