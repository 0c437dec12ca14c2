// Where tables stand on the pages: their rows, and the edges that can be pulled.
import { remembered } from '#core/lists/remembered.ts';
import { gridWidths } from '#docx/edit/tables/grid/column-widths.ts';
import type { SelectedCells, TableLocation } from '#docx/edit/tables/grid/table-at.ts';
import type { LaidPage, PlacedItem, PlacedRow } from '#docx/layout/page.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { cellContent, type WordTable } from '#docx/model/table.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import type { Box } from '#types/scene.ts';

/** A row of a table, or a part of it, on its page. */
export interface RowPlace {
  readonly row: PlacedRow;
  readonly x: number;
  readonly y: number;
}

/** The rows of all tables of a page, those in cells and headers included; turned text is left out. */
export const rowPlaces = remembered((page: LaidPage): readonly RowPlace[] => [...rowsOf(page.items, 0, 0)]);

function* rowsOf(items: readonly PlacedItem[], x: number, y: number): Generator<RowPlace> {
  for (const item of items) {
    if (item.kind === 'row') yield { row: item, x: x + item.x, y: y + item.y };
    if (item.kind === 'frame' && !item.turn && !item.repeated)
      yield* rowsOf(item.items, x + item.x, y + item.y);
  }
}

/** All rows of one table that a page shows, and the box around them. */
export interface TablePart {
  readonly rows: readonly RowPlace[];
  readonly box: Box;
}

/** How far beside a table the mouse still belongs to it. */
const around = 16;

/** The table at a point; the inner one where two stand within each other. */
export function tablePartAt(page: LaidPage, x: number, y: number): TablePart | undefined {
  const tables = Map.groupBy(rowPlaces(page), ({ row }) => row.table);
  const parts = [...tables.values()].map((rows): TablePart => {
    const [first, last] = [rows[0]!, rows.at(-1)!];
    const height = last.y + last.row.height - first.y;
    return { rows, box: { x: first.x, y: first.y, width: first.row.table.width, height } };
  });
  const isNear = ({ box }: TablePart) =>
    x > box.x - around &&
    x < box.x + box.width + around &&
    y > box.y - around &&
    y < box.y + box.height + around;
  return parts.findLast(isNear);
}

/** The first paragraph of a row's first cell with text: what tells the editor which table is meant. */
export function paragraphOfRow({ table, row }: PlacedRow): SourceRef | undefined {
  const cells = table.rows[row]!.row.cells;
  return cells.flatMap(cell => cellContent(cell)).find(block => block.kind === 'paragraph')?.source;
}

/** What can be pulled at a point: the edge behind a column, or below a row. */
export interface TableEdge {
  readonly kind: 'column' | 'row';
  readonly index: number;
  readonly place: RowPlace;
  /** Where the edge lies on the page. */
  readonly at: number;
}

/** How near the pointer has to come, in points. */
const reach = 3;

export function edgeAt(page: LaidPage, x: number, y: number): TableEdge | undefined {
  for (const place of rowPlaces(page).toReversed()) {
    const { table, height, row } = place.row;
    const isNear =
      x >= place.x - reach &&
      x <= place.x + table.width + reach &&
      y >= place.y - reach &&
      y <= place.y + height + reach;
    if (!isNear) continue;
    const column = table.edges.findIndex((edge, at) => at > 0 && Math.abs(place.x + edge - x) <= reach);
    const isDrawn = table.rows[row]!.cells.some(cell => cell.column + cell.span === column);
    const bottom = place.y + height;
    // Columns that run from right to left are numbered from the other side.
    if (isDrawn && !table.table.bidi && y >= place.y && y <= bottom)
      return { kind: 'column', index: column - 1, place, at: place.x + table.edges[column]! };
    if (Math.abs(bottom - y) <= reach) return { kind: 'row', index: row, place, at: bottom };
  }
  return undefined;
}

/** The heights of a table's rows as the page shows them, in points. */
export function heightsOfRows(view: WordEditor, { grid, paragraph }: TableLocation): readonly number[] {
  const { pages } = view.pages;
  const heights = grid.map(() => 0);
  for (let page = Math.max(0, view.caretPage - 1); page < Math.min(pages.count, view.caretPage + 3); page++) {
    for (const { row } of rowPlaces(pages.page(page))) {
      if (!isTableOf(view, row, grid.length, paragraph)) continue;
      heights[row.row] = row.table.rows[row.row]!.height;
    }
  }
  return heights;
}

function isTableOf(view: WordEditor, row: PlacedRow, rows: number, paragraph: number): boolean {
  if (row.table.rows.length !== rows) return false;
  const { id } = view.session.document.paragraph(paragraph)!;
  return id.startsWith(`${row.table.table.source.address}/`);
}

/** The widths of a table's columns as the page shows them, in points; nothing while its page isn't laid out. */
export function shownColumns(view: WordEditor, location: TableLocation): readonly number[] | undefined {
  return shownRow(view, location)
    ?.table.edges.slice(1)
    .map((edge, at, edges) => edge - (edges[at - 1] ?? 0));
}

/** Of the first selected column, in points: columns that fit their text are seldom as wide as the file says. */
export function shownWidthAt(view: WordEditor, cells: SelectedCells): number {
  const column = cells.range.columnStart;
  const stored = (gridWidths(cells.table)[column] ?? 0) / 20;
  const shown = shownColumns(view, cells)?.[column] ?? stored;
  return Math.abs(shown - stored) < 0.5 ? stored : shown;
}

export function rowHeightAt(view: WordEditor, cells: SelectedCells): number {
  const row = cells.range.rowStart;
  const shown = heightsOfRows(view, cells)[row] ?? 0;
  const set = shownTable(view, cells)?.rows[row]?.minHeight ?? 0;
  // Its lines make a row a little higher than was asked.
  return Math.abs(shown - set) < 2 ? set : shown;
}

/** The read table as the page shows it; nothing while its page isn't laid out. */
export const shownTable = (view: WordEditor, location: TableLocation): WordTable | undefined =>
  shownRow(view, location)?.table.table;

function shownRow(view: WordEditor, { grid, paragraph }: TableLocation): PlacedRow | undefined {
  const { pages } = view.pages;
  for (const page of [view.caretPage, view.caretPage + 1, view.caretPage - 1]) {
    if (page < 0 || page >= pages.count) continue;
    const found = rowPlaces(pages.page(page)).find(({ row }) => isTableOf(view, row, grid.length, paragraph));
    if (found) return found.row;
  }
  return undefined;
}
