// Where a single linked cell is now: the words in its row and at the head of its column tell, since its own number changes.
import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** How far from its old place a cell is looked for. */
const farthest = { rows: 1000, columns: 20 };

/** Between several words of one label. */
const separator = ' | ';

/** The words before the cell, and what heads its column. */
export const labelsBeside = (sheet: Sheet, row: number, column: number): RangeLabels => ({
  first: '',
  last: wordsBefore(sheet, row, column).join(separator),
  end: [...new Set(headsOf(sheet, row, column, 1))].join(separator),
});

/** The nearest cell with these words beside it; nothing where there is none. */
export function cellWithLabels(sheet: Sheet, range: Range, { last, end }: RangeLabels): Range | undefined {
  const { top, left } = range;
  const words = last.split(separator);
  const heads = end.split(separator);
  const hasAll = (wanted: readonly string[], found: readonly string[]) =>
    wanted.every(each => each === '' || found.includes(each));
  const isHeaded = (row: number, column: number) => hasAll(heads, headsOf(sheet, row, column, 3));
  const nearest = (isFound: (row: number, column: number) => boolean): Range | undefined => {
    for (const { rows, columns } of movesFrom(range)) {
      const [row, column] = [top + rows, left + columns];
      const isThere = (rows === 0 && columns === 0) || sheet.cells.valueAt(row, column) !== null;
      if (isThere && isFound(row, column)) return { top: row, bottom: row, left: column, right: column };
    }
    return undefined;
  };
  if (last === '') return range;
  const hasWords = (row: number, column: number) => hasAll(words, wordsBefore(sheet, row, column));
  return (
    nearest((row, column) => hasWords(row, column) && isHeaded(row, column)) ??
    // Beside the name of a line, others may tell how far it is; and columns are called otherwise from year to year.
    nearest((row, column) => wordsBefore(sheet, row, column)[0] === words[0] && isHeaded(row, column)) ??
    nearest((row, column) => column === left && hasWords(row, column))
  );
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

function wordsBefore({ cells }: Sheet, row: number, column: number): readonly string[] {
  const words: string[] = [];
  for (let at = 1; at < column; at++) {
    const value = cells.valueAt(row, at);
    if (typeof value === 'string' && value.trim()) words.push(value.trim());
  }
  return words;
}

/** So many of the nearest words above the cell, and of the values at the top of its column, where years may stand. */
function headsOf({ cells }: Sheet, row: number, column: number, count: number): readonly string[] {
  const textAt = (at: number) => String(cells.valueAt(at, column) ?? '').trim();
  const heads: string[] = [];
  for (let at = 1; at < row && heads.length < count; at++) if (textAt(at)) heads.push(textAt(at));
  const words: string[] = [];
  for (let at = row - 1; at > 0 && words.length < count; at--)
    if (typeof cells.valueAt(at, column) === 'string' && textAt(at)) words.push(textAt(at));
  return [...heads, ...words];
}
