// The cells of a table from elsewhere, in a grid without gaps.
import type { WebCell, WebTable } from './web-content.ts';

export interface GridCell {
  readonly cell: WebCell;
  /** Of one over several rows, in each of them. */
  readonly merge?: 'begins' | 'goesOn';
}

export interface WebGrid {
  readonly grid: readonly (readonly GridCell[])[];
  readonly columns: number;
}

/** A cell over several rows stands in each of them; a row that is too short ends with empty cells. */
export function tableGrid(rows: WebTable['rows']): WebGrid {
  const grid = gridOf(rows);
  const columns = Math.max(1, ...grid.map(row => row.reduce((sum, { cell }) => sum + cell.columns, 0)));
  return { grid: grid.map(row => filled(row, columns)), columns };
}

function gridOf(rows: WebTable['rows']): readonly (readonly GridCell[])[] {
  const open: { readonly column: number; readonly cell: WebCell; left: number }[] = [];
  return rows.map(row => {
    const cells: GridCell[] = [];
    const left = [...row];
    let column = 0;
    const goesOn = () => open.find(each => each.left > 0 && each.column === column);
    while (left.length > 0 || goesOn()) {
      const above = goesOn();
      const cell = above?.cell ?? left.shift()!;
      if (above) above.left--;
      else if (cell.rows > 1) open.push({ column, cell, left: cell.rows - 1 });
      cells.push({ cell, ...(cell.rows > 1 && { merge: above ? 'goesOn' : 'begins' }) });
      column += cell.columns;
    }
    return cells;
  });
}

const emptyCell: GridCell = { cell: { blocks: [], columns: 1, rows: 1 } };

function filled(row: readonly GridCell[], columns: number): readonly GridCell[] {
  const missing = columns - row.reduce((sum, { cell }) => sum + cell.columns, 0);
  return [...row, ...Array.from({ length: missing }, () => emptyCell)];
}
