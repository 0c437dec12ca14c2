// The parts beside the open story, as a command writes them.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { PartStore } from '#core/package/part-store.ts';
import { StagedParts } from '#core/package/staged-parts.ts';

/** The open story's part is written through the edit alone: of two trees of one part, one would be lost. */
export class OtherParts extends StagedParts {
  readonly #open: string;

  constructor(store: PartStore, open: string) {
    super(store);
    this.#open = open;
  }

  override write(part: string): LosslessNode {
    if (this.partName(part) === this.#open)
      throw new Error(`${part} is open: write it with the elements that the edit gives`);
    return super.write(part);
  }
}
