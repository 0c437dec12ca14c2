// Tables with room between their cells: each cell is a box of its own, and the table has a border around them all.
import { remembered } from '#core/lists/remembered.ts';
import { resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { type BorderEdge, borderExtent } from '#docx/layout/borders/border-strokes.ts';
import type { Margins, WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

export const cellSpacingOf = (table: WordTable, row: WordTableRow): number =>
  row.exceptions?.cellSpacing ?? table.cellSpacing ?? 0;

type Sides = Readonly<Record<BorderEdge, boolean>>;

/** How far a cell's box stands in from its place in the grid, given which of its sides are the table's own edges. */
export const cellSpacingInsets = (spacing: number, { top, right, bottom, left }: Sides): Margins => ({
  top: spacing * (top ? 2 : 1),
  right: spacing * (right ? 2 : 1),
  bottom: spacing * (bottom ? 2 : 1),
  left: spacing * (left ? 2 : 1),
});

/**
 * The columns of a table with room between its cells: their widths are those of the boxes, and the room comes on top.
 * Tables whose rows aren't all alike keep the columns that they have.
 */
export function spacedTableColumns(table: WordTable, columns: readonly number[]): readonly number[] {
  const { rows, fixedLayout } = table;
  const spacing = rows[0] ? cellSpacingOf(table, rows[0]) : 0;
  const isPlain = (row: WordTableRow) =>
    cellSpacingOf(table, row) === spacing &&
    !row.gridBefore &&
    !row.gridAfter &&
    row.cells.length === columns.length &&
    row.cells.every(cell => cell.span === 1 && cell.widthType === 'dxa' && cell.width > 0);
  if (fixedLayout || columns.length < 2 || !(spacing > 0) || !rows.every(isPlain)) return columns;
  const wanted = columns.map((_, at) => Math.max(...rows.map(row => row.cells[at]!.width)));
  const sum = (widths: readonly number[]) => widths.reduce((total, width) => total + width, 0);
  const room = sum(columns) - 2 * spacing * (columns.length + 1);
  if (room <= 0) return columns;
  const isOuter = (at: number) => at === 0 || at === columns.length - 1;
  return wanted.map((width, at) => (room * width) / sum(wanted) + 2 * spacing + (isOuter(at) ? spacing : 0));
}

const spaced = remembered((table: WordTable): WordTable => {
  const last = table.rows.length - 1;
  const rows = table.rows.map((row, index) => spacedRow(table, row, index === 0, index === last));
  return { ...table, rows };
});

/** The table with cell margins that make room for the gaps and for each cell's own borders. */
export function withSpacedMargins(table: WordTable): WordTable {
  return table.rows.some(row => cellSpacingOf(table, row) > 0) ? spaced(table) : table;
}

function spacedRow(table: WordTable, row: WordTableRow, top: boolean, bottom: boolean): WordTableRow {
  const spacing = cellSpacingOf(table, row);
  if (!(spacing > 0)) return row;
  const cells = row.cells.map((cell, at): WordTableCell => {
    const sides = { top, bottom, left: at === 0, right: at === row.cells.length - 1 };
    const insets = cellSpacingInsets(spacing, sides);
    const grown = (edge: BorderEdge) => {
      const isAcross = edge === 'top' || edge === 'bottom';
      const outer = isAcross && sides[edge] ? borderExtent(table.borders[edge]) : 0;
      return (
        cell.margins[edge] +
        insets[edge] +
        borderExtent(resolveTableCellBorder(table, cell, edge, false)) +
        outer
      );
    };
    const margins = {
      top: grown('top'),
      right: grown('right'),
      bottom: grown('bottom'),
      left: grown('left'),
    };
    return { ...cell, margins };
  });
  return { ...row, cells };
}
