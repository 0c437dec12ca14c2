// Slides of another presentation come into this one.

import { toBase64 } from '#core/bytes/base64.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { fitsTexts } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

export interface InsertedSlides {
  /** A presentation of nothing but these slides. */
  readonly file: Uint8Array;
  readonly count: number;
  /** They bring their design along. */
  readonly keepSourceFormatting: boolean;
  /** They were copied from this very presentation. */
  readonly isOwn?: boolean;
  /** What else belongs to the step, once the slides stand in the deck from `at` on. */
  readonly completedBy?: (after: DeckModel, at: number) => readonly DeckOperation[];
}

/** Puts them after the chosen slides, and chooses them. */
export async function insertSlides(
  view: SlideEditor,
  step: string,
  { file, count, keepSourceFormatting, isOwn = false, completedBy }: InsertedSlides,
): Promise<void> {
  if (view.showsMasters) return;
  const insertIndex = view.count === 0 ? 0 : Math.max(...view.slideSelection) + 1;
  const slideIndexes = Array.from({ length: count }, (_, index) => index);
  const before = view.count;
  const sourcePackage = toBase64(file);
  const fits = fitsTexts(view);
  // In another design their letters take another room.
  const fitted = (_: DeckModel, after: DeckModel) =>
    fits({ ...after, slides: after.slides.toSpliced(insertIndex, count) }, after);
  const completed = completedBy && ((_: DeckModel, after: DeckModel) => completedBy(after, insertIndex));
  const rest = keepSourceFormatting || isOwn ? completed : fitted;
  await view.edit(
    [
      {
        type: 'deck.reuseSlides',
        slideIndex: 0,
        sourcePackage,
        slideIndexes,
        insertIndex,
        keepSourceFormatting,
        ...(isOwn && { isOwn }),
      },
    ],
    { name: step, ...(rest && { completedBy: rest }) },
  );
  // What can't be read was taken back.
  if (view.count === before) return;
  view.selectSlides(
    slideIndexes.map(index => insertIndex + index),
    insertIndex,
  );
}
