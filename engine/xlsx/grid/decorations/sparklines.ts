// Small charts inside cells.
import { attr, booleanAttr, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import { commonRange, lastColumn, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';
import { splitSheet } from '#xlsx/read/sheet-shell.ts';
import { readColor, usualPalette } from '#xlsx/read/styles/colors.ts';

/**
 * One entry per referenced cell, in order; undefined is a gap that keeps its place, so later
 * points don't move up.
 */
type Values = readonly (number | undefined)[];

interface SparklineGroup {
  readonly kind: 'line' | 'column' | 'stacked';
  readonly weight: number;
  readonly colors: Readonly<
    Record<'series' | 'negative' | 'markers' | 'high' | 'low' | 'first' | 'last', string>
  >;
  /** Which points are set off. */
  readonly shown: Readonly<Record<'negative' | 'markers' | 'high' | 'low' | 'first' | 'last', boolean>>;
  readonly axis: boolean;
}

interface Sparkline {
  readonly group: SparklineGroup;
  readonly values: Values;
}

/** Nothing for a sheet without sparklines. */
export function sparklines(book: Workbook, sheet: Sheet): Decorator | undefined {
  // The groups are read from the sheet's raw XML, so a sheet without a part in the package has
  // none.
  const source = book.package;
  if (!source.has(sheet.part)) return undefined;
  const { shell } = splitSheet(source.partPeek(sheet.part));
  const groups = children(child(shell, 'extLst'), 'ext').flatMap(ext =>
    children(child(ext, 'sparklineGroups'), 'sparklineGroup'),
  );
  // Keyed by "row,column" of the cell that shows the chart, the same key the decorator looks up. A
  // later sparkline for the same cell replaces an earlier one.
  const places = new Map<string, Sparkline>();
  for (const node of groups) {
    const group = readGroup(node, book);
    for (const each of children(child(node, 'sparklines'), 'sparkline')) {
      // Of several ranges the first counts, and of that its top left cell.
      const [place] = rangesIn(textContent(child(each, 'sqref')));
      const values = referenceValues(book, sheet, textContent(child(each, 'f')));
      // An unresolved reference gives an empty list and is dropped here. A range without numbers
      // still gets in, as a list of gaps, and draw then returns nothing for it.
      if (place && values.length > 0) places.set(`${place.top},${place.left}`, { group, values });
    }
  }
  if (places.size === 0) return undefined;
  return ({ scale }, row, column, box) => {
    const found = places.get(`${row},${column}`);
    return found ? draw(found, box, scale) : [];
  };
}

function readGroup(node: XmlNode, { theme }: Workbook): SparklineGroup {
  // A colour that is missing or can't be read falls back to the given one.
  const color = (name: string, usual: string) =>
    readColor(child(node, name), { theme, palette: usualPalette }) ?? usual;
  const kind = attr(node, 'type', 'line');
  const flag = (name: string) => booleanAttr(node, name) ?? false;
  // Read before the others because most of them fall back to it; negative points have a red of
  // their own.
  const series = color('colorSeries', '#376092');
  return {
    kind: kind === 'column' || kind === 'stacked' ? kind : 'line',
    weight: numberAttr(node, 'lineWeight', 0.75),
    colors: {
      series,
      negative: color('colorNegative', '#D00000'),
      markers: color('colorMarkers', series),
      high: color('colorHigh', series),
      low: color('colorLow', series),
      first: color('colorFirst', series),
      last: color('colorLast', series),
    },
    shown: {
      negative: flag('negative'),
      markers: flag('markers'),
      high: flag('high'),
      low: flag('low'),
      first: flag('first'),
      last: flag('last'),
    },
    axis: flag('displayXAxis'),
  };
}

/** In reading order; what is no number leaves a gap. Whole rows and columns are cut to what the sheet uses. */
function referenceValues(book: Workbook, sheet: Sheet, reference: string): Values {
  const found = referencedRange(book, sheet, reference);
  if (!found) return [];
  const { sheet: home, range } = found;
  // Without this cut a reference to a whole column would make an array with an entry for every row
  // a sheet can have.
  const used: Range = { top: 1, left: 1, bottom: home.cells.rowsEnd, right: lastColumn };
  const area = commonRange(range, used);
  if (!area) return [];
  const width = area.right - area.left + 1;
  const values: (number | undefined)[] = new Array((area.bottom - area.top + 1) * width).fill(undefined);
  home.cells.forEachValue(area, (row, column, value) => {
    // Row by row from the area's corner: in B2:D3 the width is 3, so C3 lands at (3 - 2) * 3 + 3 -
    // 2 = 4.
    if (typeof value === 'number') values[(row - area.top) * width + column - area.left] = value;
  });
  return values;
}

function draw({ group, values }: Sparkline, { x, y, width, height }: Box, scale: number): Primitive[] {
  const numbers = values.filter(value => value !== undefined);
  // Past this point there is at least one number; the minimum and maximum of none would be
  // infinite.
  if (numbers.length === 0) return [];
  // Room on all four sides, so a cell no wider or higher than 6 pixels at scale 1 shows nothing.
  const inset = 3 * scale;
  const box = { x: x + inset, y: y + inset, width: width - 2 * inset, height: height - 2 * inset };
  if (box.width <= 0 || box.height <= 0) return [];
  return group.kind === 'line'
    ? line(group, values, numbers, box, scale)
    : bars(group, values, numbers, box, scale);
}

function line(
  { weight, colors, shown, axis }: SparklineGroup,
  values: Values,
  numbers: readonly number[],
  box: Box,
  scale: number,
): Primitive[] {
  const [least, most] = [Math.min(...numbers), Math.max(...numbers)];
  // The first point lies on the left edge and the last on the right, so n points have n - 1 steps.
  // A single point stays at the left.
  const step = values.length > 1 ? box.width / (values.length - 1) : 0;
  // Measured down from the top of the box: of 2, 4 and 6 in a height of 20, 4 lies at 10 and 6 at
  // 0. Equal values would divide by zero and run through the middle instead.
  const heightOf = (value: number) =>
    most === least ? box.height / 2 : box.height * (1 - (value - least) / (most - least));
  const commands: PathCommand[] = [];
  let begins = true;
  for (const [index, value] of values.entries()) {
    // A gap breaks the line: the next number starts with a move, so 1, gap, 3, 4 gives M, M, L.
    if (value === undefined) begins = true;
    else {
      commands.push([begins ? 'M' : 'L', index * step, heightOf(value)]);
      begins = false;
    }
  }
  // Path commands count from the box's corner, but dots are primitives of their own and need the
  // box's position added.
  const dots = values.flatMap((value, index): Primitive[] => {
    if (value === undefined) return [];
    const color = pointColor(value, index, values.length, least, most, colors, shown);
    return color ? [diamond(box.x + index * step, box.y + heightOf(value), 2.2 * scale, color)] : [];
  });
  // The axis needs values on both sides of zero; otherwise zero would lie outside the box or on
  // its edge.
  const zero = axis && least < 0 && most > 0 ? [level(box, heightOf(0), scale)] : [];
  return [
    ...zero,
    {
      kind: 'path',
      ...box,
      commands,
      stroke: colors.series,
      strokeWidth: (weight * scale * 4) / 3,
      lineJoin: 'round',
      lineCap: 'round',
    },
    ...dots,
  ];
}

/** The last of the points' kinds that is shown decides. */
function pointColor(
  value: number,
  index: number,
  count: number,
  least: number,
  most: number,
  colors: SparklineGroup['colors'],
  shown: SparklineGroup['shown'],
): string | undefined {
  // The first match wins, so the order of these lines is the precedence: a first point that is
  // also the highest takes the colour for high. All points that share the highest or lowest value
  // are marked.
  if (shown.high && value === most) return colors.high;
  if (shown.low && value === least) return colors.low;
  if (shown.first && index === 0) return colors.first;
  if (shown.last && index === count - 1) return colors.last;
  if (shown.negative && value < 0) return colors.negative;
  return shown.markers ? colors.markers : undefined;
}

function bars(
  { kind, colors, shown, axis }: SparklineGroup,
  values: Values,
  numbers: readonly number[],
  box: Box,
  scale: number,
): Primitive[] {
  const isStacked = kind === 'stacked';
  // Zero is part of the range so that bars can grow from it. Stacked bars show just the sign, so
  // their range is fixed and zero lies in the middle.
  const [least, most] = isStacked ? [-1, 1] : [Math.min(0, ...numbers), Math.max(0, ...numbers)];
  // If all values are zero the span would be 0, and the divisions below would fail.
  const span = most - least || 1;
  // For -2 and 6 in a height of 40 the span is 8 and zero lies at 30: the bar of 6 reaches from 0
  // to 30, that of -2 from 30 to 40.
  const zero = box.height * (most / span);
  // Each value has a slot of its own, gaps and zeros included; the bar takes the middle 80 % of
  // it.
  const step = box.width / values.length;
  const columns = values.flatMap((value, index): Primitive[] => {
    if (value === undefined || value === 0) return [];
    const size = (Math.abs(isStacked ? Math.sign(value) : value) / span) * box.height;
    // Highest and lowest come from the numbers themselves, since least and most include zero or
    // are fixed at -1 and 1. Markers are turned off, or they would colour every bar that has no
    // other mark.
    const color =
      pointColor(value, index, values.length, Math.min(...numbers), Math.max(...numbers), colors, {
        ...shown,
        markers: false,
      }) ?? colors.series;
    return [
      {
        kind: 'rect',
        x: box.x + index * step + step * 0.1,
        y: box.y + (value > 0 ? zero - size : zero),
        width: step * 0.8,
        height: Math.max(size, scale),
        fill: color,
      },
    ];
  });
  // Stacked bars get no axis, even where the group asks for one.
  return axis && !isStacked ? [...columns, level(box, zero, scale)] : columns;
}

/**
 * A line one pixel high at scale 1; its position counts from the top of the box.
 */
const level = (box: Box, at: number, scale: number): Primitive => ({
  kind: 'rect',
  x: box.x,
  y: box.y + at,
  width: box.width,
  height: scale,
  fill: '#000000',
});

/**
 * Takes the centre in scene coordinates; the commands count from the corner of the square around
 * it.
 */
const diamond = (cx: number, cy: number, radius: number, fill: string): Primitive => ({
  kind: 'path',
  x: cx - radius,
  y: cy - radius,
  width: 2 * radius,
  height: 2 * radius,
  commands: [['M', radius, 0], ['L', 2 * radius, radius], ['L', radius, 2 * radius], ['L', 0, radius], ['Z']],
  fill,
});
