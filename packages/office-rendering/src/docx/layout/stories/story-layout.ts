// Lays out stories and tables, each of which may hold the other, and keeps the results by the records they come from.

import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { layoutTable } from '#docx/layout/tables/table-layout.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordTable } from '#docx/model/table.ts';
import { type StoryStack, stackStory } from './story-stack.ts';

interface Kept<T> {
  readonly width: number;
  readonly value: T;
}

export class StoryLayout {
  readonly lines: ParagraphLines;
  readonly #compatibilityMode: number;
  readonly #stacks = new WeakMap<readonly WordBlock[], Kept<StoryStack>>();
  readonly #tables = new WeakMap<WordTable, Kept<TableBox>>();

  constructor(
    lines: ParagraphLines,
    { compatibilityMode = 12 }: Pick<WordDocumentModel, 'compatibilityMode'>,
  ) {
    this.lines = lines;
    this.#compatibilityMode = compatibilityMode;
  }

  stack(blocks: readonly WordBlock[], width: number): StoryStack {
    return kept(this.#stacks, blocks, width, () => stackStory(blocks, width, this));
  }

  table(table: WordTable, width: number): TableBox {
    return kept(this.#tables, table, width, () => {
      const stack = (blocks: readonly WordBlock[], inner: number) => this.stack(blocks, inner);
      return layoutTable(table, width, stack, this.#compatibilityMode >= 15);
    });
  }
}

/** Only the last width is kept: a page's columns seldom change theirs. */
function kept<K extends object, T>(all: WeakMap<K, Kept<T>>, key: K, width: number, make: () => T): T {
  const known = all.get(key);
  if (known?.width === width) return known.value;
  const value = make();
  all.set(key, { width, value });
  return value;
}
