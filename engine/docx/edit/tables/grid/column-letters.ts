// Formulas of a table name its columns by letters, as worksheets do.

/** Of a column that is counted from 0. */
export const columnLetters = (column: number): string =>
  (column < 26 ? '' : String.fromCharCode(64 + Math.floor(column / 26))) +
  String.fromCharCode(65 + (column % 26));

/** The column of such letters, counted from 0. */
export const columnNamed = (letters: string): number =>
  [...letters.toUpperCase()].reduce((sum, each) => sum * 26 + each.charCodeAt(0) - 64, 0) - 1;
