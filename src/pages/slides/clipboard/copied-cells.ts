// Some cells of a table on the clipboard: as texts that fill other cells, and as a table for other programs.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { ClipboardContent } from '#pages/shared/clipboard/clipboard.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { wholeText } from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { CellArea, CellPosition } from '#pptx/edit/tables/cell-area.ts';
import type { TableLine } from '#pptx/edit/tables/table-structure.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { htmlOfCells } from './cells-html.ts';
import { pastedLines } from './pasted-lines.ts';
import { statedLines, withPictures } from './stated-look.ts';

/** The paragraphs of each cell, row by row; null where a merged cell covers one. */
export type CellTexts = readonly (readonly (readonly SlideTextLine[] | null)[])[];

/** Nothing when another program put something else there. */
export function readCellTexts(bytes: Uint8Array | undefined): CellTexts | undefined {
  try {
    // Missing bytes leave `read` undefined, which is no array and so gives nothing.
    const read = bytes && JSON.parse(new TextDecoder().decode(bytes));
    // Only rows that are arrays pass: `[[null]]` is taken, `{"a":1}` and `[1]` are not.
    return Array.isArray(read) && read.every(Array.isArray) ? read : undefined;
  } catch {
    // Bytes that are no JSON make the parser throw, which is an expected case here and no error
    // for the user.
    return undefined;
  }
}

/**
 * `slice` stops at the table's end, so an area that reaches beyond it gives fewer cells, and a
 * shape without a table gives none.
 */
const cellsIn = ({ tableData }: SlideShape, { row, column, rows, columns }: CellArea) =>
  (tableData?.rowData ?? []).slice(row, row + rows).map(({ cells }) => cells.slice(column, column + columns));

/** All cells of a table; nothing for another shape. */
export const wholeTable = ({ tableData }: SlideShape): CellArea | undefined =>
  tableData && { row: 0, column: 0, rows: tableData.rowData.length, columns: tableData.columnWidths.length };

/**
 * Makes three forms of the same area: plain text, an HTML table, and the paragraphs with their
 * looks for pasting into cells. The shape has to hold a table.
 */
export async function copiedCells(
  view: SlideEditor,
  table: SlideShape,
  area: CellArea,
): Promise<Required<Pick<ClipboardContent, 'text' | 'html' | 'own'>>> {
  const rows = cellsIn(table, area);
  // `Promise.all` keeps the order, whichever picture is there first. Covered cells stay as null,
  // so that each text keeps its row and column.
  const texts = await Promise.all(
    rows.map(row =>
      Promise.all(
        row.map(({ isMerged, paragraphs }) =>
          isMerged ? null : withPictures(statedLines(paragraphs), key => view.session.pictureData(key)),
        ),
      ),
    ),
  );
  // In the plain text tabs part the cells and line breaks the rows. White space inside a cell is
  // therefore reduced to single blanks, or a cell with two paragraphs would look like two rows.
  return {
    text: rows.map(row => row.map(({ text }) => text.replace(/\s+/g, ' ')).join('\t')).join('\n'),
    html: htmlOfCells(table.tableData!, area, surroundingsOf(view.deck, view.slide!).theme),
    own: { 'slide-cells': new TextEncoder().encode(JSON.stringify(texts)) },
  };
}

/**
 * Names existing rows or columns by their places: `linesFrom(2, 3)` gives the sources 2, 3 and 4.
 * Those not named are dropped from the table, which is how `cutToCells` works.
 */
const linesFrom = (first: number, count: number): readonly TableLine[] =>
  Array.from({ length: count }, (_, index) => ({ source: first + index }));

/** Leaves nothing of a copied table but these cells. */
export const cutToCells = (slideIndex: number, frameId: string, area: CellArea): DeckOperation => ({
  type: 'table.structure',
  slideIndex,
  frameId,
  rows: linesFrom(area.row, area.rows),
  columns: linesFrom(area.column, area.columns),
});

/** Writes the texts into a table from a cell on; one that is too small gets more rows and columns. */
export function filledCells(
  slideIndex: number,
  shape: SlideShape,
  from: CellPosition,
  texts: CellTexts,
): readonly DeckOperation[] {
  const { tableData } = shape;
  const frameId = String(shape.id);
  const [rows, columns] = [tableData?.rowData.length ?? 0, tableData?.columnWidths.length ?? 0];
  // All present lines in their order, then new ones with null as source. Two rows where four are
  // needed give 0, 1, null, null; with enough rows nothing is added and none is lost.
  const more = (count: number, needed: number): readonly TableLine[] => [
    ...linesFrom(0, count),
    ...Array.from({ length: Math.max(0, needed - count) }, () => ({ source: null })),
  ];
  // Counted from the table's first cell: three rows of texts written from row 1 on need four rows.
  // The widest row of texts decides about the columns.
  const needed = {
    rows: from.row + texts.length,
    columns: from.column + Math.max(...texts.map(row => row.length)),
  };
  const grows = needed.rows > rows || needed.columns > columns;
  const cells = texts.flatMap((row, down) =>
    row.flatMap((lines, across) => {
      const place = { row: from.row + down, column: from.column + across };
      const cell = tableData?.rowData[place.row]?.cells[place.column];
      // Null stands for a cell that was covered where it was copied, and a merged target is
      // covered here. Both are passed over, and the texts after them keep their places.
      if (!lines || cell?.isMerged) return [];
      const before = linesOf({ shape, cell: place });
      // The range spans all that the cell holds, so the new lines replace its text instead of
      // being added to it.
      return [{ ...place, lines: pastedLines({ shape, lines: before, range: wholeText(before) }, lines) }];
    }),
  );
  // The table has to grow first, since the texts may go to rows and columns that only the first
  // operation adds. Without growth the texts are the only operation.
  return [
    ...(grows
      ? [
          {
            type: 'table.structure',
            slideIndex,
            frameId,
            rows: more(rows, needed.rows),
            columns: more(columns, needed.columns),
          } as const,
        ]
      : []),
    { type: 'table.cellText', slideIndex, frameId, cells },
  ];
}
