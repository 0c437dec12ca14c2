// The numbers of a sparkline: where they stand along it, and between which limits.
import { namedCells } from '#xlsx/calculation/readers/referenced-areas.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { type Sheet, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { SparklineGroup } from './sparkline-group.ts';

export interface SparklinePoint {
  /** Nothing leaves a gap. */
  readonly value: number | undefined;
  /** From 0 to 1. */
  readonly place: number;
}

type Values = readonly (number | undefined)[];

/** In reading order. Only whole rows and columns are cut to what the sheet uses: months to come keep their room. */
function valuesOf(book: Workbook, home: Sheet, reference: string, showsHidden: boolean): Values {
  // A reference that leads to no cells gives an empty list, so the sparkline is not drawn.
  const found = namedCells(book, home, reference);
  if (!found) return [];
  const { sheet, range } = found;
  const area = usedPart(sheet, range);
  const width = area.right - area.left + 1;
  // One slot for each cell, row by row, all empty at first. In B2:D3 the width is 3, so C3 goes to
  // slot 1 × 3 + 1 = 4.
  const values: (number | undefined)[] = new Array((area.bottom - area.top + 1) * width).fill(undefined);
  sheet.cells.forEachValue(area, (row, column, value) => {
    // Text and other values that aren't numbers leave their slot undefined, just like empty cells.
    if (typeof value === 'number') values[(row - area.top) * width + column - area.left] = value;
  });
  if (showsHidden) return values;
  // Slots of hidden cells are removed and not just emptied, so they leave no gap. The slot's index
  // is turned back into row and column for that, which works only while the list is complete.
  return values.filter((_, at) => {
    const [row, column] = [area.top + Math.floor(at / width), area.left + (at % width)];
    return !sheetRowHidden(sheet, row) && !sheet.hiddenColumns.has(column);
  });
}

/**
 * With three rows in use, A1:A1048576 ends at row 3, while A1:A11 keeps all its eleven. The lower
 * bound by the range's own start keeps at least one row and one column where the used cells end
 * before it.
 */
function usedPart(sheet: Sheet, range: Range): Range {
  const [isTall, isWide] = [range.bottom === lastRow, range.right === lastColumn];
  if (!isTall && !isWide) return range;
  const { rows, columns } = sheet.cells.usedBounds();
  return {
    ...range,
    ...(isTall && { bottom: Math.max(rows, range.top) }),
    ...(isWide && { right: Math.max(columns, range.left) }),
  };
}

/** From left to right; none where no cell holds a number. */
export function sparklinePoints(
  book: Workbook,
  home: Sheet,
  group: SparklineGroup,
  source: string,
): readonly SparklinePoint[] {
  const { emptyCells, showsHidden, rightToLeft, dates } = group;
  const read = valuesOf(book, home, source, showsHidden);
  // Must come before empty cells turn into zeros, or a source without numbers would show as a flat
  // line.
  if (read.every(value => value === undefined)) return [];
  const values = emptyCells === 'zero' ? read.map(value => value ?? 0) : read;
  // Dates are matched to numbers by index, so both lists are read in the same order and with the
  // same rule for hidden cells.
  const days = dates ? valuesOf(book, home, dates, showsHidden) : undefined;
  const placed = days ? byDate(values, days) : evenly(values);
  // Empty points go only after all have their places, so the others stay where they are and the
  // line crosses the missing stretch.
  const joined = emptyCells === 'span' ? placed.filter(({ value }) => value !== undefined) : placed;
  if (!rightToLeft) return joined;
  // Mirrored places run from right to left, so the list is turned around too: `bars` sets columns
  // by index when there are no dates.
  return joined.map(({ value, place }) => ({ value, place: 1 - place })).reverse();
}

/**
 * The third of eleven values stands at 2 / 10 = 0.2; a single value stands in the middle.
 */
const evenly = (values: Values): readonly SparklinePoint[] =>
  values.map((value, at) => ({ value, place: values.length > 1 ? at / (values.length - 1) : 0.5 }));

/** Numbers without a date don't show. */
function byDate(values: Values, days: Values): readonly SparklinePoint[] {
  const dated = values.flatMap((value, at) => (days[at] === undefined ? [] : [{ value, day: days[at]! }]));
  dated.sort((one, other) => one.day - other.day);
  // After sorting, the ends of the list are the earliest and the latest day. Days 10, 12 and 20
  // get the places 0, 0.2 and 1; if all days are the same, each point stands in the middle.
  const [first = 0, last = 0] = [dated[0]?.day, dated.at(-1)?.day];
  return dated.map(({ value, day }) => ({
    value,
    place: last > first ? (day - first) / (last - first) : 0.5,
  }));
}

export interface Limits {
  readonly least: number;
  readonly most: number;
}

/** The least and the largest number. */
export const limitsOf = (points: readonly SparklinePoint[]): Limits => {
  // Without any number these stay as they are, with `least` above `most`.
  let [least, most] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const { value } of points) {
    if (value === undefined) continue;
    least = Math.min(least, value);
    most = Math.max(most, value);
  }
  return { least, most };
};

/** Between which numbers a sparkline is drawn; `all` are the points of its whole group. */
export function axisOf(
  group: SparklineGroup,
  points: readonly SparklinePoint[],
  all: () => readonly (readonly SparklinePoint[])[],
): Limits {
  const own = limitsOf(points);
  // The points of the group are asked for and flattened only if one of the ends needs them.
  const common = [group.least, group.most].includes('group') ? limitsOf(all().flat()) : own;
  const least = { individual: own.least, group: common.least, custom: group.ownLeast }[group.least];
  const most = { individual: own.most, group: common.most, custom: group.ownMost }[group.most];
  // The two ends are chosen apart and can cross: a custom least of 10 over numbers up to 5 gives
  // 10 and 10, which the drawing code handles as equal limits.
  return { least, most: Math.max(most, least) };
}
