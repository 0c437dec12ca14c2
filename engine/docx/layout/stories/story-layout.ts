// Lays out stories and tables, each of which may hold the other, and keeps the results by the records they come from.
import { sameValues } from '#docx/equality/content-equality.ts';
import type { ObjectIndex } from '#docx/layout/floats/object-index.ts';
import { KeptRows } from '#docx/layout/tables/kept-rows.ts';
import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { layoutTable } from '#docx/layout/tables/table-layout.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import { KeptPlaces } from './kept-places.ts';
import type { Stack, StoryStack } from './story-pieces.ts';
import { stackStory } from './story-stack.ts';

interface Kept<T> {
  readonly width: number;
  readonly grid: LineGrid | undefined;
  readonly value: T;
}

type StorySettings = Pick<WordDocumentModel, 'compatibilityMode' | 'doNotUseHTMLParagraphAutoSpacing'>;

export class StoryLayout {
  readonly lines: ParagraphLines;
  /** The drawings of the document that is being laid out. */
  objects: ObjectIndex | undefined;
  readonly addsSpaces: boolean;
  readonly places = new KeptPlaces();
  readonly #compatibilityMode: number;
  readonly #stacks = new WeakMap<readonly WordBlock[], Kept<StoryStack>>();
  readonly #rows = new KeptRows();
  readonly #tables = new WeakMap<WordTable, Kept<TableBox>>();

  constructor(
    lines: ParagraphLines,
    { compatibilityMode = 12, doNotUseHTMLParagraphAutoSpacing = false }: StorySettings,
  ) {
    this.lines = lines;
    this.#compatibilityMode = compatibilityMode;
    this.addsSpaces = doNotUseHTMLParagraphAutoSpacing;
  }

  readonly stack: Stack = (blocks, width, from) =>
    from
      ? stackStory(blocks, width, this, from)
      : this.#keep(this.#stacks, blocks, width, () => stackStory(blocks, width, this));

  /** The same for what stands in a table's cell. */
  readonly #cellStack: Stack = (blocks, width, from) => {
    const { lines, objects, stack, addsSpaces, places } = this;
    const table = (each: WordTable, width: number) => this.#table(each, width, true);
    const make = () => stackStory(blocks, width, { lines, objects, stack, addsSpaces, places, table }, from);
    return from ? make() : this.#keep(this.#stacks, blocks, width, make);
  };

  table(table: WordTable, width: number): TableBox {
    return this.#table(table, width, false);
  }

  #table(table: WordTable, width: number, isInCell: boolean): TableBox {
    const stack = this.#cellStack;
    const { grid } = this.lines;
    const alignsBorders = isInCell || this.#compatibilityMode >= 15;
    const tools = { stack, leastWidth: this.#leastWidth, rows: this.#rows, grid, alignsBorders };
    const make = () => layoutTable(table, width, tools);
    return this.#keep(this.#tables, table, width, make);
  }

  /** Whether an edited table still has the columns of the one that was laid out before it. */
  hasSameColumns(before: WordTable, after: WordTable): boolean {
    const known = this.#tables.get(before);
    return known !== undefined && sameValues(known.value.edges, this.table(after, known.width).edges);
  }

  readonly #leastWidth = (blocks: readonly WordBlock[]): number => {
    let least = 0;
    for (const block of blocks) {
      if (block.kind === 'paragraph') least = Math.max(least, this.lines.leastWidth(block));
    }
    return least;
  };

  /** Only what was asked for last is kept: a page's columns seldom change their width. */
  #keep<K extends object, T>(all: WeakMap<K, Kept<T>>, key: K, width: number, make: () => T): T {
    const { grid } = this.lines;
    const known = all.get(key);
    if (known?.width === width && known.grid === grid) return known.value;
    const value = make();
    all.set(key, { width, grid, value });
    return value;
  }
}
