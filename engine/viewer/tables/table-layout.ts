// A table of a slide laid out: its grid, with each cell's look and text. Drawing, carets and clicks read the same one.
import type { SlideTable, SlideTableCell } from '#pptx/deck-model/table.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { layOutShapeText } from '#viewer/text/lay-out-text.ts';
import { type CellStyle, resolveTableCellStyle } from './cell-style.ts';
import { cellText } from './cell-text.ts';
import { type GridCell, type TableGrid, tableGrid } from './table-grid.ts';

export interface TableLayout {
  readonly grid: TableGrid;
  styleOf(cell: SlideTableCell): CellStyle;
  bodyOf(cell: SlideTableCell): TextBody;
}

/** All lengths are points. */
export function layOutTable(table: SlideTable, frameWidth: number, context: ShapeBuildContext): TableLayout {
  const styles = new Map<SlideTableCell, CellStyle>();
  const bodies = new Map<SlideTableCell, TextBody>();
  const needed = ({ cell, place }: GridCell, width: number): number => {
    const style = resolveTableCellStyle(table, place);
    const body = cellText(cell, style, context);
    styles.set(cell, style);
    bodies.set(cell, body);
    // Text on its side fills the row that there is.
    if (body.textDirection) return 0;
    const box = { x: 0, y: 0, width, height: 0 };
    return layOutShapeText(body, { width, height: 0, box }, context).height;
  };
  const grid = tableGrid(table, frameWidth, needed);
  return { grid, styleOf: cell => styles.get(cell)!, bodyOf: cell => bodies.get(cell)! };
}
