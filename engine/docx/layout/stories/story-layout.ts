// Lays out stories and tables, each of which may hold the other, and keeps the results by the records they come from.
import { isLongList } from '#core/lists/recent-lists.ts';
import type { ObjectIndex } from '#docx/layout/floats/object-index.ts';
import { KeptRows } from '#docx/layout/tables/kept-rows.ts';
import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { layoutTable } from '#docx/layout/tables/table-layout.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import { LeastWidths } from './least-widths.ts';
import { LongStories } from './long-stories.ts';
import type { Stack, StoryStack } from './story-pieces.ts';
import { type StoryTools, stackStory } from './story-stack.ts';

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
  readonly #compatibilityMode: number;
  readonly #stacks = new WeakMap<readonly WordBlock[], Kept<StoryStack>>();
  /** Those in cells hold tables of another kind. */
  readonly #longStories = new LongStories();
  readonly #longCells = new LongStories();
  readonly #leastWidths: LeastWidths;
  readonly #rows = new KeptRows();
  readonly #tables = new WeakMap<WordTable, Kept<TableBox>>();

  constructor(
    lines: ParagraphLines,
    { compatibilityMode = 12, doNotUseHTMLParagraphAutoSpacing = false }: StorySettings,
  ) {
    this.lines = lines;
    this.#leastWidths = new LeastWidths(lines);
    this.#compatibilityMode = compatibilityMode;
    this.addsSpaces = doNotUseHTMLParagraphAutoSpacing;
  }

  readonly stack: Stack = (...story) => this.#stack(this, this.#longStories, ...story);

  /** The same for what stands in a table's cell. */
  readonly #cellStack: Stack = (...story) => {
    const { lines, objects, stack, addsSpaces } = this;
    const table = (each: WordTable, width: number) => this.#table(each, width, true);
    return this.#stack({ lines, objects, stack, addsSpaces, table }, this.#longCells, ...story);
  };

  #stack(tools: StoryTools, long: LongStories, ...[blocks, width, from]: Parameters<Stack>): StoryStack {
    if (from) return stackStory(blocks, width, tools, from);
    const make = () =>
      isLongList(blocks) ? long.stack(blocks, width, tools) : stackStory(blocks, width, tools);
    return this.#keep(this.#stacks, blocks, width, make);
  }

  table(table: WordTable, width: number): TableBox {
    return this.#table(table, width, false);
  }

  #table(table: WordTable, width: number, isInCell: boolean): TableBox {
    const stack = this.#cellStack;
    const { grid } = this.lines;
    const alignsBorders = isInCell || this.#compatibilityMode >= 15;
    const tools = {
      stack,
      leastWidth: (blocks: readonly WordBlock[]) => this.#leastWidths.of(blocks),
      rows: this.#rows,
      grid,
      alignsBorders,
    };
    const make = () => layoutTable(table, width, tools);
    return this.#keep(this.#tables, table, width, make);
  }

  /** A table as it was laid out before an edit, and as it stands now in the same room. */
  versions(before: WordTable, after: WordTable): readonly [TableBox, TableBox] | undefined {
    const known = this.#tables.get(before);
    return known && [known.value, this.table(after, known.width)];
  }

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
