// Where cells are: rows and columns counted from 1, and the A1 texts that name them.

export const lastRow = 1_048_576;
export const lastColumn = 16_384;

export interface Position {
  readonly row: number;
  readonly column: number;
}

export const samePosition = (one: Position, other: Position): boolean =>
  one.row === other.row && one.column === other.column;

/** A rectangle of cells; all four sides belong to it. */
export interface Range {
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
}

const columnNames: string[] = [''];

/** The letters of a column: 1 is "A", 16384 is "XFD". */
export function columnName(column: number): string {
  for (let next = columnNames.length; next <= column; next++) {
    const before = Math.floor((next - 1) / 26);
    columnNames.push(columnNames[before] + String.fromCharCode(65 + ((next - 1) % 26)));
  }
  return columnNames[column];
}

/** The column that letters of any case name, or 0 when there is no such column. */
export function columnNumber(letters: string): number {
  if (letters.length === 0 || letters.length > 3) return 0;
  let column = 0;
  for (let at = 0; at < letters.length; at++) {
    const digit = (letters.charCodeAt(at) | 32) - 96;
    if (digit < 1 || digit > 26) return 0;
    column = column * 26 + digit;
  }
  return column <= lastColumn ? column : 0;
}

/** The A1 address without dollar signs. */
export function cellAddress(row: number, column: number): string {
  return columnName(column) + row;
}

/** The row and column that an A1 address names; dollar signs and small letters are allowed. Throws on other text. */
export function position(text: string): Position {
  const { top, left, bottom, right } = parseRange(text);
  if (top !== bottom || left !== right) throw new Error(`Invalid cell address: ${text}`);
  return { row: top, column: left };
}

/** The same, but nothing for other text. */
export function positionIn(text = ''): Position | undefined {
  try {
    return position(text);
  } catch {
    return undefined;
  }
}

const rangeForm = /^\$?([A-Za-z]{1,3})\$?([0-9]{1,7})(?::\$?([A-Za-z]{1,3})\$?([0-9]{1,7}))?$/;

/** The rectangle that an A1 cell or area names; dollar signs and small letters are allowed. Throws on other text. */
export function parseRange(text: string): Range {
  const found = rangeForm.exec(text);
  if (!found) throw new Error(`Invalid cell range: ${text}`);
  const left = columnNumber(found[1]);
  const top = Number(found[2]);
  const right = found[3] ? columnNumber(found[3]) : left;
  const bottom = found[4] ? Number(found[4]) : top;
  const inside = left > 0 && top > 0 && left <= right && top <= bottom && bottom <= lastRow;
  if (!inside) throw new Error(`Out-of-bounds cell range: ${text}`);
  return { top, left, bottom, right };
}

/** The A1 text of a rectangle: "B2" for one cell, else "B2:C9". */
export function rangeText({ top, left, bottom, right }: Range): string {
  const start = cellAddress(top, left);
  return top === bottom && left === right ? start : `${start}:${cellAddress(bottom, right)}`;
}

/** The same with dollar signs, as names and settings hold it: "$B$2:$C$9". */
export const absoluteText = (range: Range): string => rangeText(range).replace(/([A-Z]+)(\d+)/g, '$$$1$$$2');

export const isSingleCell = ({ top, left, bottom, right }: Range): boolean =>
  top === bottom && left === right;

export const cellCount = ({ top, left, bottom, right }: Range): number =>
  (bottom - top + 1) * (right - left + 1);

export function rangesMeet(one: Range, other: Range): boolean {
  return (
    one.left <= other.right && other.left <= one.right && one.top <= other.bottom && other.top <= one.bottom
  );
}

/** Whether any of the ranges meets the given one. */
export function rangesTouch(ranges: readonly Range[] | undefined, range: Range): boolean {
  return ranges?.some(each => rangesMeet(each, range)) ?? false;
}

export function rangeHolds(range: Range, row: number, column: number): boolean {
  return row >= range.top && row <= range.bottom && column >= range.left && column <= range.right;
}

/** Whether all cells of the inner one are among those of the outer one. */
export const isWithin = (inner: Range, outer: Range): boolean =>
  inner.top >= outer.top &&
  inner.left >= outer.left &&
  inner.bottom <= outer.bottom &&
  inner.right <= outer.right;

/** The range so many lines further down and to the right. */
export const movedBy = ({ top, left, bottom, right }: Range, rows: number, columns: number): Range => ({
  top: top + rows,
  left: left + columns,
  bottom: bottom + rows,
  right: right + columns,
});

/** The range as large, with its first cell there. */
export const movedTo = (range: Range, { row, column }: Position): Range =>
  movedBy(range, row - range.top, column - range.left);

/** The cells that both rectangles hold, or nothing. */
export function commonRange(one: Range, other: Range): Range | undefined {
  if (!rangesMeet(one, other)) return undefined;
  return {
    top: Math.max(one.top, other.top),
    left: Math.max(one.left, other.left),
    bottom: Math.min(one.bottom, other.bottom),
    right: Math.min(one.right, other.right),
  };
}
