// How wide a table's columns are.
import type { Stack, StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';
import { displayRevision } from '#painting/fonts/display-families.ts';
import { cellBlocks } from './cell-blocks.ts';

/** A width that no text needs. */
export const UNBOUNDED = 5000;

/** The widths that the file gives, or those that the cells' text asks for; together never wider than they may be. */
export function columnWidths(table: WordTable, available: number, stack: Stack): readonly number[] {
  const { columns, rows, width } = table;
  const wanted = wantedWidth(table, available);
  if (followsGrid(table)) {
    const total = columns.reduce((sum, each) => sum + each, 0);
    return width?.type === 'pct' && wanted ? columns.map(each => (each * wanted) / total) : columns;
  }
  let count = columns.length;
  for (const row of rows) {
    count = Math.max(
      count,
      row.cells.reduce((sum, cell) => sum + cell.span, row.gridBefore ?? 0),
    );
  }
  return fittedColumns(table, count, wanted ?? available, stack);
}

/** The first column that a cell takes. */
export function columnOf(row: WordTableRow, cell: number): number {
  let column = row.gridBefore ?? 0;
  for (let at = 0; at < cell; at++) column += row.cells[at]!.span;
  return column;
}

/** Rows whose cells tell whether anybody gave the columns a width. */
const ASKED_ROWS = 5;

/** Whether the columns are as wide as the file says; else their text decides, which any edit may change. */
export function followsGrid({ columns, fixedLayout, width, rows }: WordTable): boolean {
  if (columns.length === 0 || !columns.every(each => each > 0)) return false;
  if (fixedLayout || (width && width.value > 0)) return true;
  return rows
    .slice(0, ASKED_ROWS)
    .some(row => row.cells.some(cell => cell.width > 0 && /^(dxa|pct)$/.test(cell.widthType)));
}

/** The width that somebody gave the table. */
export function wantedWidth({ width }: WordTable, available: number): number | undefined {
  if (width?.type === 'pct' && width.value > 0) return width.value * available;
  return width?.type === 'dxa' && width.value > 0 ? width.value : undefined;
}

/**
 * Columns without widths take what their own text needs on one line. A cell over several of them makes them wider, in
 * proportion, only where they are too narrow together. What is too much is taken away later, from those with room.
 */
function fittedColumns(table: WordTable, count: number, available: number, stack: Stack): readonly number[] {
  const widths = Array<number>(count).fill(0);
  const cells = table.rows.flatMap(row =>
    row.cells.map((cell, at) => ({
      cell,
      from: columnOf(row, at),
      to: Math.min(count, columnOf(row, at) + cell.span),
    })),
  );
  for (const { cell, from, to } of cells.toSorted((a, b) => a.cell.span - b.cell.span)) {
    const { left, right } = cell.margins;
    const asked = cell.widthType === 'dxa' && cell.width > 0 ? cell.width : 0;
    const width = asked || naturalWidth(cell, stack) + left + right;
    const total = widths.slice(from, to).reduce((sum, each) => sum + each, 0);
    if (total >= width) continue;
    for (let at = from; at < to; at++)
      widths[at] = total > 0 ? (widths[at]! * width) / total : width / (to - from);
  }
  return widths.some(width => width > 0) ? widths : widths.fill(available / count);
}

const naturalWidths = new WeakMap<WordTableCell, { readonly width: number; readonly revision: number }>();

/** The width at which none of the cell's paragraphs would break. */
function naturalWidth(cell: WordTableCell, stack: Stack): number {
  const known = naturalWidths.get(cell);
  const revision = displayRevision();
  if (known?.revision === revision) return known.width;
  const width = inkWidth(stack(cellBlocks(cell), UNBOUNDED));
  naturalWidths.set(cell, { width, revision });
  return width;
}

/** The width of the longest line, wherever it is aligned to. */
export function inkWidth({ items }: StoryStack): number {
  let width = 0;
  for (const item of items) {
    if (item.kind === 'line') {
      const { left, right, firstLine } = item.paragraph.style;
      width = Math.max(width, left + (item.first ? firstLine : 0) + item.line.width + right);
    } else if (item.kind === 'frame') width = Math.max(width, item.x + item.width);
  }
  return Math.min(width + 0.1, UNBOUNDED);
}
