// How wide a table's columns are.

import type { StoryStack } from '#docx/layout/stories/story-stack.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordTable } from '#docx/model/table.ts';

import { cellBlocks } from './cell-blocks.ts';

type Stack = (blocks: readonly WordBlock[], width: number) => StoryStack;

/** A width that no text needs. */
export const UNBOUNDED = 5000;

/** The widths that the file gives, or those that the cells' text asks for; together never wider than they may be. */
export function columnWidths(table: WordTable, available: number, stack: Stack): readonly number[] {
  const count = Math.max(
    table.columns.length,
    ...table.rows.map(row => row.cells.reduce((sum, cell) => sum + cell.span, row.gridBefore ?? 0)),
  );
  const stored = Array.from({ length: count }, (_, index) => table.columns[index] ?? 0);
  const total = stored.reduce((sum, width) => sum + width, 0);
  const wanted = wantedWidth(table, available);
  if (stored.every(width => width > 0)) {
    const isShare = table.width?.type === 'pct';
    return isShare && wanted ? stored.map(width => (width * wanted) / total) : stored;
  }
  return fittedColumns(table, count, wanted ?? available, stack);
}

function wantedWidth({ width }: WordTable, available: number): number | undefined {
  if (width?.type === 'pct' && width.value > 0) return width.value * available;
  return width?.type === 'dxa' && width.value > 0 ? width.value : undefined;
}

/** Columns without widths take what their text needs on one line, and share what there is when that is too much. */
function fittedColumns(table: WordTable, count: number, available: number, stack: Stack): number[] {
  const widths = Array<number>(count).fill(0);
  for (const row of table.rows) {
    let column = row.gridBefore ?? 0;
    for (const cell of row.cells) {
      const { left, right } = cell.margins;
      const asked = cell.widthType === 'dxa' && cell.width > 0 ? cell.width : 0;
      const width = asked || inkWidth(stack(cellBlocks(cell), UNBOUNDED)) + left + right;
      for (let at = column; at < Math.min(count, column + cell.span); at++) {
        widths[at] = Math.max(widths[at]!, width / cell.span);
      }
      column += cell.span;
    }
  }
  const total = widths.reduce((sum, width) => sum + width, 0);
  if (!(total > 0)) return widths.fill(available / count);
  return total > available ? widths.map(width => (width * available) / total) : widths;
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
