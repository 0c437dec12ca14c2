// A table whose columns and rows have their sizes. Lengths count from the table's top left corner.
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';

export interface TableBox {
  /** The table as it is drawn: one that runs from right to left is mirrored. */
  readonly table: WordTable;
  /** From the text column's left edge to the table's. */
  readonly x: number;
  readonly width: number;
  readonly height: number;
  /** The room of the border that closes it, below its last row. */
  readonly closing: number;
  /** Where its columns begin, and where the last one ends. */
  readonly edges: readonly number[];
  readonly rows: readonly RowBox[];
  /** How many rows at the top are shown again on each page. */
  readonly headerRows: number;
}

export interface RowBox {
  readonly row: WordTableRow;
  readonly top: number;
  readonly height: number;
  readonly cells: readonly CellBox[];
}

export interface CellBox {
  readonly cell: WordTableCell;
  readonly x: number;
  readonly width: number;
  /** Grid columns. */
  readonly column: number;
  readonly span: number;
  /** From the row's top to the text: the border's room and the margin. */
  readonly inset: number;
  /** Nothing for cells that continue the one above. */
  readonly stack?: StoryStack;
  /** The width below which the cell would have to break a word. */
  readonly least: number;
  /** Its row has an exact height: what stands lower isn't shown. */
  readonly clips?: boolean;
  /** Rows that the cell spans. */
  readonly rows: number;
  /** Degrees by which its text is turned, and how long it is on one line. */
  readonly turn?: number;
  readonly length?: number;
}

/** Where a table goes on: a row, and for each of its cells how many pieces earlier pages hold. */
export interface TablePlace {
  readonly row: number;
  readonly taken?: readonly number[];
  /** Cells that began in rows above and have text left. */
  readonly merged?: readonly MergedRest[];
}

export interface MergedRest {
  /** How many rows above the one where the table goes on it begins, and its index among that row's cells. */
  readonly above: number;
  readonly cell: number;
  /** The pieces of its text that earlier pages hold. */
  readonly taken: number;
}
