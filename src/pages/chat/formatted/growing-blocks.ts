// The blocks of a reply while it grows: what stands further up is read once, however long the reply gets.
import type { MarkdownBlock } from '#core/markdown/markdown.ts';
import { type PlacedBlock, placedBlocks } from '#core/markdown/read-markdown.ts';

/** A new last line may change the block in which it stands, or turn out to go on with one before a blank line. */
const unsettled = 3;

export class GrowingBlocks {
  #text = '';
  #blocks: readonly PlacedBlock[] = [];

  /** Settled blocks are the same records as the last time. */
  of(text: string): readonly MarkdownBlock[] {
    const settled = text.startsWith(this.#text) ? this.#blocks.slice(0, -unsettled) : [];
    const from = settled.length > 0 ? this.#blocks[settled.length]!.line : 0;
    const rest = text.replaceAll('\r\n', '\n').split('\n').slice(from).join('\n');
    const later = placedBlocks(rest).map(({ block, line }) => ({ block, line: line + from }));
    this.#blocks = [...settled, ...later];
    this.#text = text;
    return this.#blocks.map(({ block }) => block);
  }
}
