// Columns that fit their words: unless a table's widths are fixed, none is narrower than its longest word.
import type { RowBox } from './table-box.ts';

/**
 * Columns in which a word doesn't fit are made wider, at the cost of those that have room, and all are made narrower
 * where they are more than `most` together. Nothing where they are right as they are.
 */
export function refittedColumns(
  widths: readonly number[],
  rows: readonly RowBox[],
  most: number,
): readonly number[] | undefined {
  const least = widths.map(() => 0);
  for (const { cells } of rows) {
    for (const cell of cells)
      if (cell.span === 1) least[cell.column] = Math.max(least[cell.column]!, cell.least);
  }
  const isTight = widths.some((width, column) => least[column]! > width + 0.01);
  if (!isTight && widths.reduce((sum, width) => sum + width, 0) <= most + 0.5) return undefined;
  const wide = widths.map((width, column) => Math.max(width, least[column]!));
  return shrinkToAvailable(wide, least, most);
}

/** Widths that are too much together, each less by its share of the room that it has to spare. */
export function shrinkToAvailable(
  widths: readonly number[],
  least: readonly number[],
  available: number,
): readonly number[] {
  const total = widths.reduce((sum, width) => sum + width, 0);
  const spare = widths.map((width, column) => Math.max(0, width - (least[column] ?? 0)));
  const slack = spare.reduce((sum, each) => sum + each, 0);
  if (total <= available || slack <= 0) return widths;
  const excess = Math.min(total - available, slack);
  return widths.map((width, column) => width - (excess * spare[column]!) / slack);
}

/**
 * The same where even the words are too much together, in a table that is as wide as the page: the widest columns give
 * way, and break theirs.
 */
export function breakingWords(widths: readonly number[], available: number): readonly number[] {
  if (widths.reduce((sum, width) => sum + width, 0) <= available + 0.5) return widths;
  let room = available;
  let most = 0;
  for (const [at, width] of widths.toSorted((one, other) => one - other).entries()) {
    most = room / (widths.length - at);
    if (width >= most) break;
    room -= width;
  }
  return widths.map(width => Math.min(width, most));
}
