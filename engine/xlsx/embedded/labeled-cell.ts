// Where a single linked cell is now: the words before it and above it tell, since its own number changes.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** How far from its old place a cell is looked for. */
const farthest = { rows: 1000, columns: 20 };

/** The nearest words before the cell, and those above it. */
export const labelsBeside = (sheet: Sheet, row: number, column: number): RangeLabels => ({
  first: '',
  last: wordsBefore(sheet, row, column),
  end: wordsAbove(sheet, row, column),
});

/** The nearest cell with these words beside it; the same one where there is none. */
export function cellWithLabels(sheet: Sheet, range: Range, { last, end }: RangeLabels): Range {
  const { top, left } = range;
  const isFound = (row: number, column: number) =>
    wordsBefore(sheet, row, column) === last && wordsAbove(sheet, row, column) === end;
  if (last === '' || isFound(top, left)) return range;
  for (const { rows, columns } of movesFrom(range)) {
    const [row, column] = [top + rows, left + columns];
    if (isFound(row, column) && sheet.cells.valueAt(row, column) !== null)
      return { top: row, bottom: row, left: column, right: column };
  }
  // Another header stands above it now.
  for (const { rows, columns } of movesFrom(range)) {
    if (columns === 0 && wordsBefore(sheet, top + rows, left) === last)
      return { ...range, top: top + rows, bottom: top + rows };
  }
  return range;
}

/** How far cells may have moved, the nearest places first. */
export function* movesFrom({
  top,
  left,
}: Range): Iterable<{ readonly rows: number; readonly columns: number }> {
  for (const columns of outward(left, farthest.columns))
    for (const rows of outward(top, farthest.rows)) yield { rows, columns };
}

/** 0, 1, -1, 2 and so on, and never before the first line. */
function* outward(from: number, most: number): Iterable<number> {
  yield 0;
  for (let by = 1; by <= most; by++) {
    yield by;
    if (from > by) yield -by;
  }
}

const wordsBefore = ({ cells }: Sheet, row: number, column: number): string =>
  nearestWords(column, at => cells.valueAt(row, at));

const wordsAbove = ({ cells }: Sheet, row: number, column: number): string =>
  nearestWords(row, at => cells.valueAt(at, column));

function nearestWords(line: number, valueAt: (line: number) => unknown): string {
  for (let at = line - 1; at > 0; at--) {
    const value = valueAt(at);
    if (typeof value === 'string' && value.trim()) return value.trim();
  }
  return '';
}
