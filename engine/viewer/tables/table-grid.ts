// Where the cells of a slide's table lie: columns as wide as stored, rows at least as high as their text.
import type { SlideTable, SlideTableCell } from '#pptx/deck-model/table.ts';
import type { Box } from '#types/scene.ts';
import type { CellPlace } from './cell-style.ts';

export interface GridCell {
  readonly cell: SlideTableCell;
  readonly place: CellPlace;
}

export interface TableGrid {
  /** Left edges of the columns and the right edge of the last one, in points. */
  readonly columns: readonly number[];
  /** Top edges of the rows and the bottom edge of the last one. */
  readonly rows: readonly number[];
  readonly cells: readonly GridCell[];
}

/** The cells that show, each with the rows and columns that it covers. */
function cellsOf(table: SlideTable): GridCell[] {
  const rowCount = table.rowData.length;
  const columnCount = Math.max(table.columnWidths.length, ...table.rowData.map(row => row.cells.length));
  return table.rowData.flatMap(({ cells }, row) =>
    cells.flatMap((cell, column) => {
      if (cell.isMerged) return [];
      const rowspan = Math.max(1, Math.min(cell.rowspan, rowCount - row));
      const colspan = Math.max(1, Math.min(cell.colspan, columnCount - column));
      return [{ cell, place: { row, column, rowspan, colspan, rowCount, columnCount } }];
    }),
  );
}

/** Where pieces of these lengths begin and end, one behind the other. */
function edges(lengths: readonly number[]): number[] {
  const places = [0];
  for (const length of lengths) places.push(places.at(-1)! + length);
  return places;
}

/**
 * `needed` tells how high a cell must be at a width for its text. Rows grow for it and never shrink below what
 * the file gives them.
 */
export function tableGrid(
  table: SlideTable,
  frameWidth: number,
  needed: (cell: GridCell, width: number) => number,
): TableGrid {
  const cells = cellsOf(table);
  const columnCount = cells[0]?.place.columnCount ?? 0;
  const stored = Array.from({ length: columnCount }, (_, column) => table.columnWidths[column] ?? 0);
  const hasWidths = stored.some(width => width > 0);
  const columns = edges(hasWidths ? stored : stored.map(() => frameWidth / columnCount));
  const heights = table.rowData.map(row => row.height);
  const byRows = [...cells].sort((one, other) => one.place.rowspan - other.place.rowspan);
  for (const each of byRows) {
    const { row, column, rowspan, colspan } = each.place;
    const width = columns[column + colspan]! - columns[column]!;
    const height = heights.slice(row, row + rowspan).reduce((sum, one) => sum + one, 0);
    const missing = needed(each, width) - height;
    // The last of several rows makes room for a cell that spans them.
    if (missing > 0.01) heights[row + rowspan - 1]! += missing;
  }
  return { columns, rows: edges(heights), cells };
}

/** The cell's box, mirrored in tables that run from right to left. */
export function cellBox({ columns, rows }: TableGrid, { place }: GridCell, rtl: boolean): Box {
  const { row, column, rowspan, colspan } = place;
  const [left, right] = [columns[column]!, columns[column + colspan]!];
  const [top, bottom] = [rows[row]!, rows[row + rowspan]!];
  return { x: rtl ? columns.at(-1)! - right : left, y: top, width: right - left, height: bottom - top };
}
