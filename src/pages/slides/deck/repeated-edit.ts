// What F4 does: the last edit once more, on what is selected now.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { isRepeatable, repeatedStep } from '#pptx/edit/batch/repeated-step.ts';

/** Gives the operations for what is selected then; nothing where they don't mean the same on other shapes or slides. */
export function repeatedEdit(
  view: SlideEditor,
  operations: readonly DeckOperation[],
): (() => readonly DeckOperation[]) | undefined {
  if (!isRepeatable(operations)) return undefined;
  return () =>
    repeatedStep(operations, {
      slides: view.slideSelection,
      shapes: view.selected.map(({ id }) => String(id)),
      front: view.current,
    });
}
