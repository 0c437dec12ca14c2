// Places and rectangles of cells in a table.

/** A cell's place, counted from 0; cells that a merged one covers count too. */
export interface CellPosition {
  readonly row: number;
  readonly column: number;
}

/** A rectangle of cells. */
export interface CellArea extends CellPosition {
  readonly rows: number;
  readonly columns: number;
}

export const holdsCell = ({ row, column, rows, columns }: CellArea, cell: CellPosition): boolean =>
  cell.row >= row && cell.row < row + rows && cell.column >= column && cell.column < column + columns;

export const overlaps = (one: CellArea, other: CellArea): boolean =>
  one.row < other.row + other.rows &&
  other.row < one.row + one.rows &&
  one.column < other.column + other.columns &&
  other.column < one.column + one.columns;
