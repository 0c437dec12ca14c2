// Where the cells of a table without borders end, for whoever writes in it.
import { isPaintedBorder } from '#docx/layout/borders/border-strokes.ts';
import type { LaidPage, PlacedItem, PlacedRow } from '#docx/layout/page.ts';
import { rowEdges } from '#docx/layout/tables/paint-row.ts';
import { cellSpacingOf } from '#docx/layout/tables/spaced-table.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';

/** A straight line of a page, in points. */
export interface GuideLine {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

/** The edges without a border in the tables around a paragraph. */
export const tableGuides = ({ items }: LaidPage, around: SourceRef): readonly GuideLine[] =>
  guidesIn(items, 0, 0, around);

function guidesIn(
  items: readonly PlacedItem[],
  x: number,
  y: number,
  around: SourceRef,
): readonly GuideLine[] {
  return items.flatMap(item => {
    const [left, top] = [x + item.x, y + item.y];
    if (item.kind === 'frame') return item.turn ? [] : guidesIn(item.items, left, top, around);
    if (item.kind !== 'row' || !holds(item, around)) return [];
    return (
      rowEdges(item)
        // A line across a cell is none of its edges.
        .filter(({ border, x1, y1, x2, y2 }) => !isPaintedBorder(border) && (x1 === x2 || y1 === y2))
        .map(({ x1, y1, x2, y2 }) => ({ x1: left + x1, y1: top + y1, x2: left + x2, y2: top + y2 }))
    );
  });
}

function holds({ table: { table, rows }, row }: PlacedRow, { part, address }: SourceRef): boolean {
  const { source } = table;
  return (
    source.part === part &&
    address.startsWith(`${source.address}/`) &&
    // Cells that stand apart have edges of their own.
    cellSpacingOf(table, rows[row]!.row) === 0
  );
}
