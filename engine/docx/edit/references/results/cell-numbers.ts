// The numbers in a table's cells, as its formulas ask for them: `ABOVE`, `B2`, `A1:C3`.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { cellText } from '#docx/edit/tables/grid/cell-text.ts';
import { columnNamed } from '#docx/edit/tables/grid/column-letters.ts';
import { type TableLocation, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import type { GridCell } from '#docx/edit/tables/grid/table-grid.ts';
import { isMarkedDeleted } from '#docx/edit/tables/tracking/tracked-parts.ts';

/** For a formula in a paragraph; nothing where that stands in no table. */
export function cellNumbers(
  document: WordEditingDocument,
  paragraph: number,
  read: NumberOf,
): ((range: string) => readonly number[] | undefined) | undefined {
  const location = tableAt(document, paragraph);
  return location && numbersAround(location, read);
}

/** The same for a formula in a cell of any table. */
export const numbersAround =
  (place: CellPlace, read: NumberOf) =>
  (range: string): readonly number[] | undefined =>
    numbersIn(place, range, read);

type CellPlace = Pick<TableLocation, 'grid' | 'cell'>;

/** The number that a text holds. */
type NumberOf = (text: string) => number | undefined;

function numbersIn(
  { grid, cell }: CellPlace,
  range: string,
  numberOf: NumberOf,
): readonly number[] | undefined {
  const row = grid[cell.rowIndex]!;
  const column = grid.map(each => each.find(({ start, end }) => start <= cell.start && end > cell.start));
  switch (range) {
    case 'ABOVE':
      return untilBlank(column.slice(0, cell.rowIndex).toReversed(), numberOf);
    case 'BELOW':
      return untilBlank(column.slice(cell.rowIndex + 1), numberOf);
    case 'LEFT':
      return untilBlank(row.slice(0, cell.index).toReversed(), numberOf);
    case 'RIGHT':
      return untilBlank(row.slice(cell.index + 1), numberOf);
  }
  const whole = wholeRange(range);
  if (whole) {
    const { rows, columns } = whole;
    const isMeant = (row: number, at: number) =>
      isBetween(row, rows) && isBetween(at, columns) && !(row === cell.rowIndex && at === cell.index);
    return grid.flatMap((cells, row) =>
      cells.filter((_, at) => isMeant(row, at)).flatMap(each => numberOf(cellText(each.cell)) ?? []),
    );
  }
  const [from, to = from] = range.split(':').map(placeOf);
  if (!from || !to) return undefined;
  const cells = grid
    .slice(Math.min(from.row, to.row), Math.max(from.row, to.row) + 1)
    .flatMap(each => each.slice(Math.min(from.cell, to.cell), Math.max(from.cell, to.cell) + 1));
  return cells.flatMap(each => numberOf(cellText(each.cell)) ?? []);
}

type Bounds = readonly [from: number, to: number] | undefined;

const isBetween = (at: number, bounds: Bounds) =>
  !bounds || (at >= Math.min(...bounds) && at <= Math.max(...bounds));

/** Whole columns, `A:B`, or rows, `1:2`; the formula's own cell doesn't count in them. */
function wholeRange(range: string): { readonly rows?: Bounds; readonly columns?: Bounds } | undefined {
  const columns = /^([A-Z]{1,2}):([A-Z]{1,2})$/.exec(range);
  if (columns) return { columns: [columnNamed(columns[1]!), columnNamed(columns[2]!)] };
  const rows = /^(\d+):(\d+)$/.exec(range);
  return rows ? { rows: [Number(rows[1]) - 1, Number(rows[2]) - 1] } : undefined;
}

/** An empty cell ends a column of numbers; a heading counts as nothing, and so does a row that a reviewer deleted. */
function untilBlank(cells: readonly (GridCell | undefined)[], numberOf: NumberOf): readonly number[] {
  const standing = cells.filter(each => !each || ![each.row, each.cell].some(isMarkedDeleted));
  const texts = standing.map(each => (each ? cellText(each.cell) : ''));
  const blank = texts.indexOf('');
  return texts.slice(0, blank < 0 ? undefined : blank).flatMap(text => numberOf(text) ?? []);
}

/** Columns count by the cells of their row. */
function placeOf(name: string): { readonly row: number; readonly cell: number } | undefined {
  const [, letters, digits] = /^([A-Z]{1,2})(\d+)$/.exec(name) ?? [];
  if (!letters) return undefined;
  return { row: Number(digits) - 1, cell: columnNamed(letters) };
}
