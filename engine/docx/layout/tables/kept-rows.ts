// Rows that an edit left alone keep their sizes: a letter typed into a table of thousands costs its own row.
import { sameContent } from '#docx/equality/content-equality.ts';
import type { TableBorders } from '#docx/model/borders.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { WordTable, WordTableRow } from '#docx/model/table.ts';
import type { RowBox } from './table-box.ts';

/** What all rows of a table depend on. Equal ones are the same record. */
export interface RowSurroundings {
  readonly edges: readonly number[];
  readonly borders: TableBorders;
  readonly cellSpacing: number | undefined;
  readonly grid: LineGrid | undefined;
}

interface KeptRow {
  readonly around: RowSurroundings;
  readonly above: WordTableRow | undefined;
  readonly box: RowBox;
}

/** Each table in a cell may have its own. */
const MOST_SURROUNDINGS = 2000;
const MOST_ALIKE = 20;

export class KeptRows {
  /** Two for each row: as wide as the file has its columns, and as wide as its longest words ask. */
  readonly #rows = new WeakMap<WordTableRow, readonly KeptRow[]>();
  /** By the columns; those that were asked for last stand behind. */
  readonly #around = new Map<string, readonly RowSurroundings[]>();

  surroundings(
    { borders, cellSpacing }: WordTable,
    edges: readonly number[],
    grid: LineGrid | undefined,
  ): RowSurroundings {
    const asked = { edges, borders, cellSpacing, grid };
    const key = edges.join(' ');
    const alike = this.#around.get(key) ?? [];
    const known = alike.find(each => sameContent(each, asked));
    this.#around.delete(key);
    this.#around.set(key, known ? alike : [asked, ...alike.slice(0, MOST_ALIKE)]);
    if (this.#around.size > MOST_SURROUNDINGS) this.#around.delete(this.#around.keys().next().value!);
    return known ?? asked;
  }

  /** The row's box at a place of the table; nothing when it stood elsewhere, or in another table's measures. */
  find(
    row: WordTableRow,
    above: WordTableRow | undefined,
    around: RowSurroundings,
    top: number,
  ): RowBox | undefined {
    const kept = this.#rows.get(row)?.find(each => each.around === around && each.above === above);
    if (!kept || kept.box.top === top) return kept?.box;
    const box = { ...kept.box, top };
    this.#put(row, { around, above, box });
    return box;
  }

  #put(row: WordTableRow, kept: KeptRow): void {
    const other = this.#rows.get(row)?.find(each => each.around !== kept.around);
    this.#rows.set(row, other ? [kept, other] : [kept]);
  }

  /** Rows whose cells belong together with others are worked out anew each time. */
  keep(box: RowBox, above: WordTableRow | undefined, around: RowSurroundings): void {
    const isAlone = box.cells.every(({ cell, turn }) => !cell.verticalMerge && !turn);
    if (isAlone) this.#put(box.row, { around, above, box });
  }
}
