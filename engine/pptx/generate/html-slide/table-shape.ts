// Tables of a slide that is written as HTML.
import type { TableCellStyle } from '#pptx/edit/tables/cell-style.ts';
import type { ExcelCellFormat, TableInsert } from '#pptx/edit/tables/new-table.ts';
import { colorOf, pxToPptx, type StyleMap } from '#pptx/generate/css/declarations.ts';
import { textOf } from '#pptx/generate/css/html-tree.ts';
import { emuPerPixel } from '#types/units.ts';
import { fillOf } from './decoration.ts';
import type { PlacedShape } from './html-shapes.ts';
import { type Box, borderWidth } from './layout/box.ts';
import type { SlideLayout } from './layout/slide-layout.ts';
import { tableRows } from './layout/table.ts';
import { usualInk } from './text-shape.ts';

export interface StyledCell {
  readonly row: number;
  readonly column: number;
  readonly style: TableCellStyle;
}

export interface TableShape extends PlacedShape {
  readonly kind: 'table';
  readonly table: TableInsert;
  readonly cells: readonly StyledCell[];
}

/** A table that paints nothing by itself: the cells say what they look like. */
const plainStyle = '{2D5ABB26-0587-4C30-8999-92F81FD0307C}';

export function tableShapeOf(
  box: Box,
  place: PlacedShape,
  layout: Pick<SlideLayout, 'rules'>,
): TableShape | undefined {
  const rows = tableRows(box.element!, box.style, layout);
  if (rows.length === 0) return undefined;
  const count = Math.max(...rows.map(row => row.length));
  const cellBoxes = new Map(box.children.map(cell => [cell.element, cell]));
  const sizes = (along: 'width' | 'height', cells: readonly (Box | undefined)[], whole: number) =>
    cells.map(cell => pxToPptx(cell?.[along] ?? whole / cells.length));
  const longest = rows.find(row => row.length === count)!;
  const looks = rows.map(row =>
    Array.from({ length: count }, (_, column): ExcelCellFormat | null => {
      const look = row[column]?.style.look;
      return look
        ? {
            sizePt: pxToPptx(look.sizePx),
            fontName: look.family ?? null,
            color: (look.color ?? usualInk).slice(1, 7),
            bold: look.bold,
            italic: look.italic,
          }
        : null;
    }),
  );
  const { zIndex, ...frame } = place;
  return {
    kind: 'table',
    ...place,
    table: {
      ...frame,
      values: rows.map(row =>
        Array.from({ length: count }, (_, column) => (row[column] ? textOf(row[column].element!) : '')),
      ),
      firstRow: true,
      bandRow: true,
      tableStyleId: plainStyle,
      columnWidths: sizes(
        'width',
        longest.map(cell => cellBoxes.get(cell.element)),
        box.width,
      ),
      rowHeights: sizes(
        'height',
        rows.map(([cell]) => cellBoxes.get(cell?.element)),
        box.height,
      ),
      excelCells: looks,
    },
    cells: rows.flatMap((row, at) =>
      row.map((cell, column) => {
        const [above, before] = [rows[at - 1]?.[column], row[column - 1]];
        const own = cellBoxes.get(cell.element)!;
        return { row: at, column, style: cellStyle(own, above?.style.css, before?.style.css) };
      }),
    ),
  };
}

type Side = 'top' | 'right' | 'bottom' | 'left';

function lineOf(css: StyleMap | undefined, side: Side) {
  if (!css) return null;
  const width = borderWidth(css, side);
  const color = colorOf(
    css[`border-${side}-color`] ?? css[`border-${side}`] ?? css['border-color'] ?? css.border,
  );
  return width > 0 && color ? { color, widthPt: pxToPptx(width) } : null;
}

/** Two cells share the line between them, whichever of them has it. */
function cellStyle({ style: { css }, inset }: Box, above?: StyleMap, before?: StyleMap): TableCellStyle {
  const fill = fillOf(css);
  const emu = (pixels: number) => Math.round(pixels * emuPerPixel);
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
