// What F4 does: the last edit once more, on what is selected now.
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { isRepeatable, repeatedStep } from '#pptx/edit/batch/repeated-step.ts';

export interface RepeatedEdit {
  readonly name: string;
  readonly again: () => void;
}

/** The edit made again, where its operations mean the same on other shapes or slides. */
export function repeatedEdit(
  view: SlidesView,
  name: string,
  operations: readonly DeckOperation[],
): RepeatedEdit | undefined {
  if (!isRepeatable(operations)) return;
  const again = () => {
    const targets = {
      slides: view.slideSelection,
      shapes: view.selected.map(({ id }) => String(id)),
      front: view.current,
    };
    void view.edit(repeatedStep(operations, targets), { name });
  };
  return { name, again };
}
