// What a table's row draws around its text: the fill of its cells and the borders between them.
import { resolveSharedCellBorder, resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { borderExtent, tableBorderLines } from '#docx/layout/borders/border-strokes.ts';
import { alignedTableLines } from '#docx/layout/borders/page-alignment.ts';
import type { PlacedRow } from '#docx/layout/page.ts';
import type { WordBorder } from '#docx/model/borders.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import type { Primitive } from '#types/scene.ts';
import { paintSpacedRow } from './paint-spaced-row.ts';
import { cellSpacingOf } from './spaced-table.ts';
import type { CellBox, TableBox } from './table-box.ts';

/** The row with its top left corner at a place of the page; `grid` is that of printed pages. */
export function paintRow(placed: PlacedRow, x: number, y: number, grid?: number): Primitive[] {
  const { table, rows } = placed.table;
  if (cellSpacingOf(table, rows[placed.row]!.row) > 0) return paintSpacedRow(placed, x, y, grid);
  return paintJoinedCells(placed).map(each => translateWithClip(each, x, y));
}

function paintJoinedCells(placed: PlacedRow): Primitive[] {
  const { table: box, row: index, height, aligned } = placed;
  const row = box.rows[index]!;
  const fills: Primitive[] = [];
  for (const own of row.cells) {
    const { x, width } = own;
    const { fill, fillPattern } = (ownerOf(box, index, own) ?? own).cell;
    if (fill || fillPattern) {
      const paint = { ...(fill && { fill }), ...(fillPattern && { pattern: fillPattern }) };
      fills.push({ kind: 'rect', x, y: 0, width, height, source: own.cell.source, ...paint });
    }
  }
  const { source } = row.row;
  const lines = rowEdges(placed).flatMap(({ border, ...edge }) =>
    tableBorderLines(border, { ...edge, source }, edge.y1 === edge.y2 ? 'top' : undefined),
  );
  return [...fills, ...(aligned ? alignedTableLines(lines, aligned, box.width) : lines)];
}

/** An edge of a cell, or a line across one, with its border if there is any. */
export interface RowEdge {
  readonly border: WordBorder | undefined;
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

/**
 * The edges of a row whose cells touch each other, from its top left corner. Its own top edge is part of it; the edge
 * below belongs to the next row unless the row closes the page.
 */
export function rowEdges({ table: box, row: index, height, opens, closes }: PlacedRow): readonly RowEdge[] {
  const { table } = box;
  const row = box.rows[index]!;
  const edges: RowEdge[] = [];
  const put = (border: WordBorder | undefined, x1: number, y1: number, x2: number, y2: number) =>
    edges.push({ border, x1, y1, x2, y2 });
  const closing = closes ? closingEdges(box, index) : [];
  const bottom = height + Math.max(0, ...closing.map(edge => borderExtent(edge.border)));
  for (const [at, own] of row.cells.entries()) {
    const { cell, x, width } = own;
    const next = row.cells[at + 1];
    if (at === 0) put(resolveTableCellBorder(table, cell, 'left', own.column === 0), x, 0, x, bottom);
    const isLast = own.column + own.span >= table.columns.length;
    const right = next
      ? resolveSharedCellBorder(table, cell, next.cell, 'vertical')
      : resolveTableCellBorder(table, cell, 'right', isLast || table.columns.length === 0);
    put(right, x + width, 0, x + width, bottom);
    put(cell.borders.tl2br, x, 0, x + width, height);
    put(cell.borders.tr2bl, x + width, 0, x, height);
  }
  for (const { border, x1, x2 } of opens ? openingEdges(box, index) : []) put(border, x1, 0, x2, 0);
  for (const { border, x1, x2 } of closes ? closing : looseEdges(box, index, index + 1, 'bottom'))
    put(border, x1, height, x2, height);
  return edges;
}

interface Edge {
  readonly border: WordBorder | undefined;
  readonly x1: number;
  readonly x2: number;
}

function openingEdges(box: TableBox, index: number): Edge[] {
  const row = box.rows[index]!;
  if (index > 0) return edgesBetween(box, index - 1, index, 'below');
  return row.cells.map(({ cell, x, width }) => ({
    border: resolveTableCellBorder(box.table, cell, 'top', true),
    x1: x,
    x2: x + width,
  }));
}

function closingEdges(box: TableBox, index: number): Edge[] {
  if (index < box.rows.length - 1) return edgesBetween(box, index, index + 1, 'above');
  return box.rows[index]!.cells.map(({ cell, x, width }) => ({
    border: resolveTableCellBorder(box.table, cell, 'bottom', true),
    x1: x,
    x2: x + width,
  }));
}

/** The shared edges of two rows, and those of the one row where the other has no cell. */
function edgesBetween(box: TableBox, above: number, below: number, only: 'above' | 'below'): Edge[] {
  const { table, rows } = box;
  const [upper, lower] = [rows[above]!.cells, rows[below]!.cells];
  const isAligned =
    upper.length === lower.length &&
    upper.every((one, at) => one.x === lower[at]!.x && one.width === lower[at]!.width);
  if (isAligned) {
    return lower.flatMap(({ cell, x, width }, at) =>
      cell.verticalMerge === 'continue'
        ? []
        : [
            {
              border: resolveSharedCellBorder(table, upper[at]!.cell, cell, 'horizontal'),
              x1: x,
              x2: x + width,
            },
          ],
    );
  }
  const edges: Edge[] = [];
  for (const one of upper) {
    for (const other of lower) {
      const x1 = Math.max(one.x, other.x);
      const x2 = Math.min(one.x + one.width, other.x + other.width);
      if (x2 - x1 <= 0.01 || other.cell.verticalMerge === 'continue') continue;
      edges.push({ border: resolveSharedCellBorder(table, one.cell, other.cell, 'horizontal'), x1, x2 });
    }
  }
  const loose =
    only === 'above' ? looseEdges(box, above, below, 'bottom') : looseEdges(box, below, above, 'top');
  return [...edges, ...loose];
}

/** Where a row has cells and the one beside it has none. */
function looseEdges(
  { table, rows }: TableBox,
  index: number,
  beside: number,
  edge: 'top' | 'bottom',
): Edge[] {
  const others = rows[beside]?.cells;
  if (!others) return [];
  return rows[index]!.cells.flatMap(own => {
    if (edge === 'top' && own.cell.verticalMerge === 'continue') return [];
    const border = resolveTableCellBorder(table, own.cell, edge, false);
    return uncovered(own, others).map(([x1, x2]) => ({ border, x1, x2 }));
  });
}

function uncovered({ x, width }: CellBox, others: readonly CellBox[]): [number, number][] {
  let free: [number, number][] = [[x, x + width]];
  for (const other of others) {
    free = free.flatMap(([from, to]): [number, number][] => [
      [from, Math.min(to, other.x)],
      [Math.max(from, other.x + other.width), to],
    ]);
    free = free.filter(([from, to]) => to - from > 0.01);
  }
  return free;
}

/** The cell further up that a merged cell belongs to. */
function ownerOf({ rows }: TableBox, index: number, { cell, column }: CellBox): CellBox | undefined {
  if (cell.verticalMerge !== 'continue') return undefined;
  for (let at = index - 1; at >= 0; at--) {
    const above = rows[at]!.cells.find(box => box.column === column);
    if (above?.cell.verticalMerge !== 'continue') return above;
  }
  return undefined;
}
