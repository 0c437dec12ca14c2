// Tables of a slide that is written as HTML.

import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import type { TableCellStyle } from '#pptx/edit/tables/cell-style.ts';
import type { ExcelCellFormat, TableInsert } from '#pptx/edit/tables/new-table.ts';
import { colorOf } from '#pptx/generate/css/colors.ts';
import { pxToPptx, type StyleMap } from '#pptx/generate/css/declarations.ts';
import { textOf } from '#pptx/generate/css/html-tree.ts';
import { emuPerPixel } from '#types/units.ts';
import { fillOf } from './decoration.ts';
import { type Box, borderWidth } from './layout/box.ts';
import type { SlideLayout } from './layout/slide-layout.ts';
import { type TableCell, tableGrid } from './layout/table.ts';
import type { PlacedShape } from './placed-shape.ts';
import { alignOf, usualInk } from './text-shape.ts';

/**
 * Row and column count from 0, and name the place where the cell begins.
 */
export interface StyledCell {
  readonly row: number;
  readonly column: number;
  readonly style: TableCellStyle;
}

export interface TableShape extends PlacedShape {
  readonly kind: 'table';
  readonly table: TableInsert;
  readonly cells: readonly StyledCell[];
  /**
   * Only cells that cover more than one place are listed; one of a single row and column needs no
   * merge.
   */
  readonly merged: readonly CellArea[];
}

/** A table that paints nothing by itself: the cells say what they look like. */
const plainStyle = '{2D5ABB26-0587-4C30-8999-92F81FD0307C}';

/**
 * The box must have an element, from which the grid is read again; the sizes come from the boxes
 * already laid out. Gives nothing for a table without rows.
 */
export function tableShapeOf(
  box: Box,
  place: PlacedShape,
  layout: Pick<SlideLayout, 'rules'>,
): TableShape | undefined {
  const grid = tableGrid(box.element!, box.style, layout);
  if (grid.rows === 0) return undefined;
  // Grid cells and laid-out boxes meet through the element that both hold, so these have to be the
  // very same objects, not equal copies.
  const boxes = new Map(box.children.map(cell => [cell.element, cell]));
  /** Of columns or rows, by the cells that take one alone. */
  const sizes = (count: number, whole: number, sizeAt: (at: number) => number | undefined) =>
    Array.from({ length: count }, (_, at) => pxToPptx(sizeAt(at) ?? whole / count));
  // A cell is entered once, where it begins. The other places that it spans find nothing here, and
  // so get an empty value and no format. A cell at row 0, column 0 that spans two columns leaves
  // "0 1" without an entry.
  const byPlace = new Map(grid.cells.map(cell => [`${cell.row} ${cell.column}`, cell]));
  const cellAt = (row: number, column: number) => byPlace.get(`${row} ${column}`);
  const filled = <Value>(value: (cell: TableCell | undefined) => Value): Value[][] =>
    Array.from({ length: grid.rows }, (_, row) =>
      Array.from({ length: grid.columns }, (_each, column) => value(cellAt(row, column))),
    );
  const looks = filled((cell): ExcelCellFormat | null => {
    if (!cell) return null;
    // A colour can carry an alpha after its six digits, and the cut drops that along with the
    // leading sign: "#112233|alpha=50000" becomes "112233".
    const { look, css } = cell.style;
    // Only centre and right are written; left and justified text leave `align` out.
    const align = alignOf(css);
    return look
      ? {
          ...((align === 'center' || align === 'right') && { align }),
          sizePt: pxToPptx(look.sizePx),
          fontName: look.family ?? null,
          color: (look.color ?? usualInk).slice(1, 7),
          bold: look.bold,
          italic: look.italic,
        }
      : null;
  });
  // `zIndex` stays on the shape, where its order is told, and is kept out of the table to insert.
  const { zIndex, ...frame } = place;
  return {
    kind: 'table',
    ...place,
    table: {
      ...frame,
      values: filled(cell => (cell ? textOf(cell.element) : '')),
      firstRow: true,
      bandRow: true,
      tableStyleId: plainStyle,
      columnWidths: sizes(grid.columns, box.width, column => {
        // A cell across several columns can't tell how wide one of them is, so only the first that
        // takes this column alone counts. Without one, the column gets an equal part: 200 px of a
        // 600 px table with three columns.
        const alone = grid.cells.find(cell => cell.column === column && cell.columns === 1);
        return boxes.get(alone?.element)?.width;
      }),
      rowHeights: sizes(grid.rows, box.height, row => {
        const alone = grid.cells.find(cell => cell.row === row && cell.rows === 1);
        return boxes.get(alone?.element)?.height;
      }),
      excelCells: looks,
    },
    cells: grid.cells.map(({ element, row, column }) => ({
      row,
      column,
      style: cellStyle(
        boxes.get(element)!,
        cellAt(row - 1, column)?.style.css,
        cellAt(row, column - 1)?.style.css,
      ),
    })),
    merged: grid.cells
      .filter(({ rows, columns }) => rows * columns > 1)
      .map(({ row, column, rows, columns }) => ({ row, column, rows, columns })),
  };
}

type Side = 'top' | 'right' | 'bottom' | 'left';

/**
 * Nothing comes back for a missing neighbour, as beyond the first row or column, and for a line
 * without width or colour, so that the caller's `??` can try the other cell.
 */
function lineOf(css: StyleMap | undefined, side: Side) {
  if (!css) return null;
  const width = borderWidth(css, side);
  // The most particular declaration wins, from the side's own colour to the shorthand for all
  // sides; a later one is read only if those before it are absent.
  const color = colorOf(
    css[`border-${side}-color`] ?? css[`border-${side}`] ?? css['border-color'] ?? css.border,
  );
  return width > 0 && color ? { color, widthPt: pxToPptx(width) } : null;
}

/** Two cells share the line between them, whichever of them has it. */
function cellStyle({ style: { css }, inset }: Box, above?: StyleMap, before?: StyleMap): TableCellStyle {
  const fill = fillOf(css);
  const emu = (pixels: number) => Math.round(pixels * emuPerPixel);
  // Values other than top and bottom, and none at all, become the middle.
  const aligned = css['vertical-align'];
  return {
    ...(fill && fill.type !== 'picture' && { fill }),
    verticalAlign: aligned === 'top' || aligned === 'bottom' ? aligned : 'middle',
    marginLeftEmu: emu(inset.left),
    marginRightEmu: emu(inset.right),
    marginTopEmu: emu(inset.top),
    marginBottomEmu: emu(inset.bottom),
    borders: {
      top: lineOf(css, 'top') ?? lineOf(above, 'bottom'),
      right: lineOf(css, 'right'),
      bottom: lineOf(css, 'bottom'),
      left: lineOf(css, 'left') ?? lineOf(before, 'right'),
    },
  };
}
