// The width below which text that was laid out before would have to break a word: the widest of its blocks tells.
import { type EarlierList, isLongList, RecentLists } from '#core/lists/recent-lists.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import type { WordBlock } from '#docx/model/document.ts';

interface WidestBlock {
  readonly at: number;
  readonly width: number;
}

export class LeastWidths {
  readonly #lines: ParagraphLines;
  readonly #recent = new RecentLists<WordBlock, WidestBlock>();

  constructor(lines: ParagraphLines) {
    this.#lines = lines;
  }

  of(blocks: readonly WordBlock[]): number {
    if (!isLongList(blocks)) return this.#widest(blocks).width;
    const last = this.#recent.earlier(blocks);
    const changed = this.#widest(blocks, last?.from, last?.to);
    const isWidest = !last || changed.width >= last.value.width;
    const widest = isWidest ? changed : (stillThere(last) ?? this.#widest(blocks));
    this.#recent.keep(blocks, widest);
    return widest.width;
  }

  #widest(blocks: readonly WordBlock[], from = 0, to = blocks.length): WidestBlock {
    let widest = { at: from, width: 0 };
    for (let at = from; at < to; at++) {
      const block = blocks[at]!;
      const width = block.kind === 'paragraph' ? this.#lines.leastWidth(block) : 0;
      if (width > widest.width) widest = { at, width };
    }
    return widest;
  }
}

/** The block that was the widest before, unless it has changed. */
function stillThere({ value, from, oldTo, to }: EarlierList<WidestBlock>): WidestBlock | undefined {
  if (value.at < from) return value;
  return value.at < oldTo ? undefined : { ...value, at: value.at + to - oldTo };
}
