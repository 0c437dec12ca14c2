// A copied table as HTML, with the lines, fills and merged cells that it shows.
import { resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { type BorderEdge, isPaintedBorder } from '#docx/layout/borders/border-strokes.ts';
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

interface PlacedCell {
  readonly cell: WordTableCell;
  readonly column: number;
}

/**
 * A cell's grid column is the sum of the spans before it in its row, counted from `gridBefore`.
 * With `gridBefore` 1 and spans 2 and 1, the cells stand in columns 1 and 3.
 */
const placedCells = ({ cells, gridBefore = 0 }: WordTableRow): readonly PlacedCell[] => {
  let next = gridBefore;
  return cells.map(cell => {
    const column = next;
    next += cell.span;
    return { cell, column };
  });
};

export function tableHtml(table: WordTable, contentOf: (cell: WordTableCell) => string): string {
  const grid = table.rows.map(placedCells);
  // Looks down from the cell for the first row without a continuing cell in the same grid column.
  // With none, the merge reaches the last row: begun in row 1 of 4 and continued in rows 2 and 3,
  // it spans 4 - 1 = 3 rows.
  const rowsOf = ({ cell, column }: PlacedCell, from: number): number => {
    if (cell.verticalMerge !== 'restart') return 1;
    const goesOn = (row: readonly PlacedCell[]) =>
      row.some(each => each.column === column && each.cell.verticalMerge === 'continue');
    const end = grid.findIndex((row, at) => at > from && !goesOn(row));
    return (end < 0 ? grid.length : end) - from;
  };
  const cellHtml = (placed: PlacedCell, row: number): string => {
    const { cell, column } = placed;
    // The `rowspan` of the cell that began the merge covers this place; a `td` here would push the
    // rest of the row to the right.
    if (cell.verticalMerge === 'continue') return '';
    const rows = rowsOf(placed, row);
    // A merged cell counts as being at the bottom when its last row is the table's last, wherever
    // it begins.
    const isOuter: Readonly<Record<BorderEdge, boolean>> = {
      top: row === 0,
      bottom: row + rows === grid.length,
      left: column === 0,
      right: column + cell.span >= table.columns.length,
    };
    const lines = edges.flatMap(edge => {
      const line = resolveTableCellBorder(table, cell, edge, isOuter[edge]);
      return isPaintedBorder(line) ? [`border-${edge}:${line.width}pt solid ${line.color}`] : [];
    });
    const { top, right, bottom, left } = cell.margins;
    const style = [
      ...lines,
      `padding:${top}pt ${right}pt ${bottom}pt ${left}pt`,
      `vertical-align:${cell.verticalAlign === 'center' ? 'middle' : (cell.verticalAlign ?? 'top')}`,
      ...(cell.fill ? [`background:${cell.fill}`] : []),
    ].join(';');
    const spans = `${cell.span > 1 ? ` colspan="${cell.span}"` : ''}${rows > 1 ? ` rowspan="${rows}"` : ''}`;
    return `<td${spans} style="${style}">${contentOf(cell)}</td>`;
  };
  const rows = grid.map((row, at) => `<tr>${row.map(cell => cellHtml(cell, at)).join('')}</tr>`);
  const columns = table.columns.map(width => `<col style="width:${width}pt">`);
  return `<table style="border-collapse:collapse"><colgroup>${columns.join('')}</colgroup>${rows.join('')}</table>`;
}

/**
 * Stands below `tableHtml`, which reads it only when called, after the module has loaded.
 */
const edges: readonly BorderEdge[] = ['top', 'right', 'bottom', 'left'];
