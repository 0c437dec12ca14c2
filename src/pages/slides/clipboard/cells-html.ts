// Cells of a slide's table as other programs take them: with the fills, lines and letters that its style gives them.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { SlideTable, SlideTableCell } from '#pptx/deck-model/table.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import { type CellSide, type CellStyle, resolveTableCellStyle } from '#viewer/tables/cell-style.ts';
import { cellText } from '#viewer/tables/cell-text.ts';
import { lineOfSide } from '#viewer/tables/table-borders.ts';
import { htmlOfLines } from './html-text.ts';

const sides: readonly CellSide[] = ['top', 'right', 'bottom', 'left'];
/**
 * Other dash styles than these become 'dashed' below.
 */
const dashes: Readonly<Record<string, string>> = { dot: 'dotted', sysDot: 'dotted' };

/**
 * Builds one HTML table from the cells of the area, with all looks written into `style`
 * attributes, since the deck's theme and table styles don't travel along.
 */
export function htmlOfCells(table: SlideTable, area: CellArea, theme: SlideTheme): string {
  const colorOf = (color: string) => resolveColorText(color, theme.colors);
  const cssOf = (cell: SlideTableCell, style: CellStyle): string => {
    // The nearest fill wins as a whole: the cell's own, then that of the table style, then the
    // table's. A cell that states a fill of another type than 'solid' therefore gets no
    // background, even if the style has a colour.
    const { type, color } = cell.fill ?? style.fill ?? table.fill ?? {};
    const fill = type === 'solid' && color && colorOf(color);
    const lines = sides.flatMap(side => {
      const line = lineOfSide(cell, style, side);
      // A side without a line is left out instead of being written as an empty border.
      if (!line) return [];
      // No dash style counts as solid, "sysDot" gives dotted, and a style that `dashes` doesn't
      // know gives dashed.
      const kind =
        line.dashStyle && line.dashStyle !== 'solid' ? (dashes[line.dashStyle] ?? 'dashed') : 'solid';
      // A line that states neither width nor colour is drawn 1pt wide and black.
      return [`border-${side}:${line.widthPt ?? 1}pt ${kind} ${colorOf(line.color ?? '#000000')}`];
    });
    // The cell has one alignment in HTML, so that of its first paragraph stands for all.
    const align = cell.paragraphs[0]?.align;
    return [
      ...(fill ? [`background:${fill}`] : []),
      ...lines,
      ...(align && align !== 'left' ? [`text-align:${align}`] : []),
      `vertical-align:${cell.verticalAlign ?? 'top'}`,
    ].join(';');
  };
  const cellHtml = (row: number, column: number): string => {
    const cell = table.rowData[row]?.cells[column];
    // A cell covered by a merged one gets no `td`: the spans of the covering cell already fill its
    // place, and one more would push the rest of the row to the right.
    if (!cell || cell.isMerged) return '';
    const { rowspan, colspan } = cell;
    const [rowCount, columnCount] = [table.rowData.length, table.columnWidths.length];
    // The style depends on where the cell stands in the whole table, so row, column and counts are
    // those of the table and not of the copied area.
    const style = resolveTableCellStyle(table, { row, column, rowspan, colspan, rowCount, columnCount });
    const spans = `${colspan > 1 ? ` colspan="${colspan}"` : ''}${rowspan > 1 ? ` rowspan="${rowspan}"` : ''}`;
    const lines = (cellText(cell, style, { theme }).textLines ?? []).map(line => ({
      ...line,
      runs: line.runs.map(run => ({ fontSize: usualSize, ...run })),
    }));
    const text = htmlOfLines(lines, colorOf);
    return `<td${spans} style="${cssOf(cell, style)}">${text}</td>`;
  };
  // The places from a start on: `span(2, 3)` gives 2, 3, 4.
  const span = (from: number, count: number) => Array.from({ length: count }, (_, index) => from + index);
  const columns = span(area.column, area.columns);
  const rows = span(area.row, area.rows).map(
    row => `<tr>${columns.map(column => cellHtml(row, column)).join('')}</tr>`,
  );
  // Column widths are points. The `width` attribute counts pixels of 0.75 points, so 60 points
  // give 80, and the style repeats the width in points.
  const widths = columns.map(column => {
    const points = table.columnWidths[column]!;
    return `<col width="${Math.round(points / 0.75)}" style="width:${points}pt">`;
  });
  return `<table style="border-collapse:collapse"><colgroup>${widths.join('')}</colgroup>${rows.join('')}</table>`;
}
