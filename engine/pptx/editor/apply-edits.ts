// From the file of a presentation and a batch of edits to the file with the edits in it.

import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type BatchOptions, runBatch } from '#pptx/edit/batch/run-batch.ts';
import { cacheDeckSlideNumbers } from '#pptx/edit/slides/slide-numbers.ts';
import { type ChangedDeck, changeDeck, type SavedDeck } from '#pptx/saving/save-deck.ts';
import type { DeckStamp } from '#pptx/saving/stamp-deck.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';

export interface ApplyOptions extends BatchOptions {
  /** Who saves the presentation, and when. */
  readonly stamp: DeckStamp;
}

interface Applied {
  /** The operations that were left out, each with its reason. */
  readonly leftOut: readonly string[];
}

/** Applies the operations in order. Fails as `runBatch` does, and then nothing was changed. */
export async function applyPptxEdits(
  file: Uint8Array,
  operations: readonly (DeckOperation | PptxEditOperation)[],
  options: ApplyOptions,
): Promise<SavedDeck & Applied> {
  const { parts, ...applied } = await changeByEdits(file, operations, options);
  return { bytes: writePackage(parts), ...applied };
}

/** As `applyPptxEdits`, for who writes the parts himself. */
export async function changeByEdits(
  file: Uint8Array,
  operations: readonly (DeckOperation | PptxEditOperation)[],
  { stamp, ...options }: ApplyOptions,
): Promise<ChangedDeck & Applied> {
  let leftOut: readonly string[] = [];
  const changed = await changeDeck(
    file,
    builder => {
      const order = builder.getSlidePartPaths();
      leftOut = runBatch(builder, operations, options);
      const next = builder.getSlidePartPaths();
      if (next.some((slide, index) => slide !== order[index])) cacheDeckSlideNumbers(builder);
    },
    stamp,
  );
  return { ...changed, leftOut };
}
