// The blocks of a reply while it grows: what stands further up is read once, however long the reply gets.
import { type Block, linesOf, type PlacedBlock, placedBlocks } from './blocks.ts';

/** A new last line may change the block in which it stands, or turn out to go on with the one before. */
const unsettled = 2;

export class GrowingBlocks {
  #text = '';
  #blocks: readonly PlacedBlock[] = [];

  /** Settled blocks are the same records as the last time. */
  of(text: string): readonly Block[] {
    const settled = text.startsWith(this.#text) ? this.#blocks.slice(0, -unsettled) : [];
    const from = settled.length > 0 ? this.#blocks[settled.length]!.line : 0;
    this.#blocks = [...settled, ...placedBlocks(linesOf(text), from)];
    this.#text = text;
    return this.#blocks.map(({ block }) => block);
  }
}
