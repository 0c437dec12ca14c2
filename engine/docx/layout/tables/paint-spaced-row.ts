// What a row of a table with room between its cells draws around its text: the shading of the gaps, a box for each
// cell, and the table's own border.
import { resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { type BorderEdge, borderExtent, tableBorderLines } from '#docx/layout/borders/border-strokes.ts';
import type { PlacedRow } from '#docx/layout/page.ts';
import type { Margins, WordTable } from '#docx/model/table.ts';
import type { Box, LinePrimitive, Primitive, RectPrimitive } from '#types/scene.ts';
import { onPrintGrid, rulesOnPrintGrid } from './print-grid.ts';
import { cellSpacingInsets, cellSpacingOf } from './spaced-table.ts';

const edges = ['top', 'right', 'bottom', 'left'] as const;

/** The row with its top left corner at a place of the page, and with a `grid` as it is printed on that. */
export function paintSpacedRow(
  { table: { table, rows, width }, row: index, height }: PlacedRow,
  x: number,
  y: number,
  grid?: number,
): Primitive[] {
  const { row, cells } = rows[index]!;
  const { source, spacingFill, spacingFillPattern } = row;
  const [top, bottom] = [index === 0, index === rows.length - 1];
  const area = {
    left: x,
    right: x + width,
    top: onPrintGrid(y, grid),
    bottom: onPrintGrid(y + height, grid),
  };
  const rects: RectPrimitive[] = [];
  const lines: LinePrimitive[] = [];
  const inner = spacedTableInnerBox(table, area, top, bottom, grid);
  const gaps = filled(inner, spacingFill, spacingFillPattern);
  if (gaps) rects.push({ ...gaps, source, printAfterRules: true });
  const outer = {
    top: top ? borderExtent(table.borders.top) : 0,
    bottom: bottom ? borderExtent(table.borders.bottom) : 0,
  };
  for (const [at, { cell, x: from, width }] of cells.entries()) {
    const sides = { top, bottom, left: at === 0, right: at === cells.length - 1 };
    const insets = cellSpacingInsets(cellSpacingOf(table, row), sides);
    const slot = { x: x + from, y: area.top, width, height: area.bottom - area.top };
    const box = spacedCellBox(slot, insets, outer, grid);
    const fill = filled(box, cell.fill, cell.fillPattern);
    if (fill) rects.push({ ...fill, source: cell.source });
    for (const edge of edges) {
      const border = resolveTableCellBorder(table, cell, edge, false);
      lines.push(...tableBorderLines(border, { ...alongEdge(edge, box), source: cell.source }, edge));
    }
  }
  for (const edge of edges) {
    if ((edge === 'top' && !top) || (edge === 'bottom' && !bottom)) continue;
    lines.push(...tableBorderLines(table.borders[edge], { ...alongEdge(edge, area), source }, edge));
  }
  return [...rects, ...rulesOnPrintGrid(lines, grid)];
}

/** The box that a cell's borders stand in. One without room for its insets has no width or height. */
export function spacedCellBox(
  slot: Box,
  insets: Margins,
  outer: Pick<Margins, 'top' | 'bottom'> = { top: 0, bottom: 0 },
  grid?: number,
): Margins {
  const onGrid = (value: number) => onPrintGrid(value, grid);
  const top = slot.y + onGrid(insets.top) + onGrid(outer.top);
  const left = onGrid(slot.x + insets.left);
  return {
    top,
    left,
    right: Math.max(left, onGrid(slot.x + slot.width - insets.right)),
    bottom: Math.max(top, slot.y + slot.height - onGrid(insets.bottom) - onGrid(outer.bottom)),
  };
}

/** The area of a row that the gaps between its cells are shaded in: it ends at the table's own border. */
function spacedTableInnerBox(
  { borders }: WordTable,
  { left, right, top, bottom }: Margins,
  first: boolean,
  last: boolean,
  grid: number | undefined,
): Margins {
  return {
    left: onPrintGrid(left + borderExtent(borders.left) / 2, grid),
    right: onPrintGrid(right - borderExtent(borders.right) / 2, grid),
    top: top + (first ? onPrintGrid(borderExtent(borders.top), grid) : 0),
    bottom: bottom - (last ? onPrintGrid(borderExtent(borders.bottom), grid) : 0),
  };
}

function filled(
  { left, right, top, bottom }: Margins,
  fill: string | undefined,
  pattern: RectPrimitive['pattern'],
): RectPrimitive | undefined {
  if (!fill && !pattern) return undefined;
  const box = { x: left, y: top, width: right - left, height: bottom - top };
  return { kind: 'rect', ...box, ...(fill && { fill }), ...(pattern && { pattern }) };
}

function alongEdge(edge: BorderEdge, { left, right, top, bottom }: Margins) {
  if (edge === 'top' || edge === 'bottom') {
    const y = edge === 'top' ? top : bottom;
    return { x1: left, y1: y, x2: right, y2: y };
  }
  const x = edge === 'left' ? left : right;
  return { x1: x, y1: top, x2: x, y2: bottom };
}
