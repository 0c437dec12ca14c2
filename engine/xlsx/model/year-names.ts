// Years that stand side by side name the columns or rows of their numbers, and aren't among these.
import type { Sheet } from './sheet.ts';

/** Whether the cell holds one of several years that follow each other along its row, or its column. */
export function isYearName({ cells }: Sheet, row: number, column: number, along: 'row' | 'column'): boolean {
  const year = cells.valueAt(row, column);
  if (typeof year !== 'number' || !Number.isInteger(year) || year < 1900 || year > 2100) return false;
  return [-1, 1].some(by => {
    const [r, c] = along === 'row' ? [row, column + by] : [row + by, column];
    return r > 0 && c > 0 && Math.abs(Number(cells.valueAt(r, c) ?? 0) - year) === 1;
  });
}
