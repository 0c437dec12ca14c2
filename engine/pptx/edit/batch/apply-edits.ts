// From the file of a presentation and a batch of edits to the file with the edits in it.
import { cacheDeckSlideNumbers } from '#pptx/edit/slides/slide-numbers.ts';
import { type SavedDeck, saveDeck } from '#pptx/saving/save-deck.ts';
import type { DeckStamp } from '#pptx/saving/stamp-deck.ts';
import type { PptxEditOperation } from './operation.ts';
import { type BatchOptions, runBatch } from './run-batch.ts';

export interface ApplyOptions extends BatchOptions {
  /** Who saves the presentation, and when. */
  readonly stamp: DeckStamp;
}

export interface AppliedDeck extends SavedDeck {
  /** The operations that were left out, each with its reason. */
  readonly leftOut: readonly string[];
}

/** Applies the operations in order. Fails as `runBatch` does, and then nothing was changed. */
export async function applyPptxEdits(
  file: Uint8Array,
  operations: readonly PptxEditOperation[],
  { stamp, ...options }: ApplyOptions,
): Promise<AppliedDeck> {
  let leftOut: readonly string[] = [];
  const saved = await saveDeck(
    file,
    builder => {
      const order = builder.getSlidePartPaths();
      leftOut = runBatch(builder, operations, options);
      const next = builder.getSlidePartPaths();
      if (next.some((slide, index) => slide !== order[index])) cacheDeckSlideNumbers(builder);
    },
    stamp,
  );
  return { ...saved, leftOut };
}
