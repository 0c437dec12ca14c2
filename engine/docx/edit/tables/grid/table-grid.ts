// The rows and cells of a stored table, and the columns and merges that they make up.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { cellEntries, losslessTree, rowEntries } from '#docx/model/addresses.ts';

export interface GridCell {
  readonly cell: LosslessNode;
  readonly row: LosslessNode;
  readonly rowIndex: number;
  /** Among the row's cells. */
  readonly index: number;
  /** The first logical column that the cell covers, and the one behind its last. */
  readonly start: number;
  readonly end: number;
  /** The last row of the merge that the cell owns, or its own row. */
  bottom: number;
  /** The first column behind the merge that the cell owns: some programs leave merged cells where they were. */
  right: number;
  /** The uppermost and first cell of its merge; itself outside any. */
  readonly owner: GridCell;
}

/** Rows and logical columns, both ends included. */
export interface CellRange {
  readonly rowStart: number;
  readonly rowEnd: number;
  readonly columnStart: number;
  readonly columnEnd: number;
}

/** The rows in document order, those in content controls included; pages and addresses number them so too. */
export const tableRows = (table: LosslessNode): LosslessNode[] =>
  rowEntries(losslessTree, table).map(({ element }) => element);

export const rowCells = (row: LosslessNode): LosslessNode[] =>
  cellEntries(losslessTree, row).map(({ element }) => element);

export const cellSpan = (cell: LosslessNode): number =>
  Math.max(1, Number(attribute(first(first(cell, 'tcPr'), 'gridSpan'), 'val')) || 1);

/** How the cell takes part in a vertical merge. */
export function cellMerge(cell: LosslessNode): 'restart' | 'continue' | undefined {
  const merge = first(first(cell, 'tcPr'), 'vMerge');
  if (!merge) return undefined;
  return attribute(merge, 'val') === 'restart' ? 'restart' : 'continue';
}

/** Whether a merge covers the cell: nothing in it shows. */
export const isCovered = (cell: LosslessNode): boolean => cellMerge(cell) === 'continue' || joinsBefore(cell);

/** Whether the cell is part of the one before it, and still stands there. */
export function joinsBefore(cell: LosslessNode): boolean {
  const merge = first(first(cell, 'tcPr'), 'hMerge');
  return merge !== undefined && attribute(merge, 'val') !== 'restart';
}

/** Columns that a row leaves free before its first cell. */
export const gridBefore = (row: LosslessNode): number =>
  Number(attribute(first(first(row, 'trPr'), 'gridBefore'), 'val')) || 0;

/** Columns that a row leaves free behind its last cell. */
export const gridAfter = (row: LosslessNode): number =>
  Number(attribute(first(first(row, 'trPr'), 'gridAfter'), 'val')) || 0;

/** A list of cells for each row. */
export function tableGrid(table: LosslessNode): GridCell[][] {
  const grid: GridCell[][] = [];
  for (const [rowIndex, row] of tableRows(table).entries()) {
    const above = grid.at(-1);
    let column = gridBefore(row);
    const cells: GridCell[] = [];
    for (const [index, cell] of rowCells(row).entries()) {
      const start = column;
      column += cellSpan(cell);
      const end = column;
      const merged =
        cellMerge(cell) === 'continue'
          ? above?.find(each => each.start === start && each.end === end && cellMerge(each.cell))
          : undefined;
      const before = joinsBefore(cell) ? cells.at(-1) : undefined;
      const owner = before?.owner ?? merged?.owner;
      const own = { cell, row, rowIndex, index, start, end, bottom: rowIndex, right: end };
      if (owner) {
        owner.bottom = rowIndex;
        owner.right = Math.max(owner.right, end);
      }
      cells.push(owner ? { ...own, owner } : ownerOfItself(own));
    }
    grid.push(cells);
  }
  return grid;
}

function ownerOfItself(own: Omit<GridCell, 'owner'>): GridCell {
  const cell = own as GridCell & { owner: GridCell };
  cell.owner = cell;
  return cell;
}

export const columnCount = (grid: readonly (readonly GridCell[])[]): number =>
  Math.max(0, ...grid.map(row => row.at(-1)?.end ?? 0));

const meets = (cell: GridCell, range: CellRange): boolean =>
  cell.rowIndex >= range.rowStart &&
  cell.rowIndex <= range.rowEnd &&
  cell.end > range.columnStart &&
  cell.start <= range.columnEnd;

/** The smallest range around this one that cuts no merged cell. Fails for a range outside the table. */
export function expandTableRange(grid: readonly (readonly GridCell[])[], range: CellRange): CellRange {
  const { rowStart, rowEnd, columnStart, columnEnd } = range;
  const isInside =
    Object.values(range).every(Number.isInteger) &&
    rowStart >= 0 &&
    rowStart <= rowEnd &&
    rowEnd < grid.length &&
    columnStart >= 0 &&
    columnStart <= columnEnd &&
    columnEnd < columnCount(grid);
  if (!isInside) throw new Error('Invalid table selection');
  for (let now = range; ; ) {
    const next = cellsIn(grid, now).reduce((wide, cell) => around(wide, rangeOf(cell)), now);
    if (sameRange(next, now)) return now;
    now = next;
  }
}

/** The smallest range around two. */
export const around = (a: CellRange, b: CellRange): CellRange => ({
  rowStart: Math.min(a.rowStart, b.rowStart),
  rowEnd: Math.max(a.rowEnd, b.rowEnd),
  columnStart: Math.min(a.columnStart, b.columnStart),
  columnEnd: Math.max(a.columnEnd, b.columnEnd),
});

const sameRange = (a: CellRange, b: CellRange): boolean =>
  a.rowStart === b.rowStart &&
  a.rowEnd === b.rowEnd &&
  a.columnStart === b.columnStart &&
  a.columnEnd === b.columnEnd;

/** The cells that have a part in the range, row by row. */
export function cellsIn(
  grid: readonly (readonly GridCell[])[],
  range: CellRange,
  isIn: (cell: GridCell, range: CellRange) => boolean = meets,
): GridCell[] {
  return grid.slice(range.rowStart, range.rowEnd + 1).flatMap(row => row.filter(cell => isIn(cell, range)));
}

/** What a cell covers, over all rows of its merge. */
export const rangeOf = ({ owner }: GridCell): CellRange => ({
  rowStart: owner.rowIndex,
  rowEnd: owner.bottom,
  columnStart: owner.start,
  columnEnd: owner.right - 1,
});
