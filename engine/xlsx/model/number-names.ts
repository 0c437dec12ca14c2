// Numbers that name the columns or rows of others, and aren't among these: years, and 1, 2, 3 above or before results.
import type { Sheet } from './sheet.ts';

/** Whether the cell holds one of the numbers by which the cells along its row, or its column, name what they head. */
export const isNumberName = (sheet: Sheet, row: number, column: number, along: 'row' | 'column'): boolean =>
  isYearName(sheet, row, column, along) || isCountingName(sheet, row, column, along);

type Along = 'row' | 'column';

/** One of several years that follow each other. */
function isYearName({ cells }: Sheet, row: number, column: number, along: Along): boolean {
  const year = cells.valueAt(row, column);
  if (typeof year !== 'number' || !Number.isInteger(year) || year < 1900 || year > 2100) return false;
  return [-1, 1].some(by => {
    const [r, c] = along === 'row' ? [row, column + by] : [row + by, column];
    return r > 0 && c > 0 && Math.abs(Number(cells.valueAt(r, c) ?? 0) - year) === 1;
  });
}

/** One of at least three typed numbers that count up by one, where all that they head is calculated. */
function isCountingName({ cells }: Sheet, row: number, column: number, along: Along): boolean {
  const [down, right] = along === 'row' ? [0, 1] : [1, 0];
  const number = (by: number) => {
    const [r, c] = [row + by * down, column + by * right];
    if (r < 1 || c < 1) return undefined;
    const cell = cells.at(r, c);
    const isTyped = typeof cell?.value === 'number' && cell.formula === undefined;
    return isTyped && cells.at(r + right, c + down)?.formula !== undefined ? cell.value : undefined;
  };
  const first = number(0);
  if (first === undefined || !Number.isInteger(first)) return false;
  const follows = (by: number) => number(by) === first + by;
  return [-2, -1, 0].some(from => [0, 1, 2].every(each => follows(from + each)));
}
