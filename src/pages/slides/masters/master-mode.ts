// Whether the window shows masters and layouts in the place of the slides, and what that means for decks and edits.
import type { EditOptions } from '#pages/slides/deck/deck-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { masterDeck, onMaster, withMasterEdits } from './master-deck.ts';

export class MasterMode {
  isOn = false;
  /** The slide that was in front before. */
  slideBefore = 0;

  /** The deck as the window shows it. */
  shown(deck: DeckModel): DeckModel {
    return this.isOn ? masterDeck(deck) : deck;
  }

  /** An edit of what is shown as one of the deck itself. */
  edit(
    deck: DeckModel,
    operations: readonly DeckOperation[],
    options: EditOptions,
  ): readonly [operations: readonly DeckOperation[], options: EditOptions] {
    if (!this.isOn) return [operations, options];
    const { foreseen } = options;
    return [
      operations.map(operation => onMaster(masterDeck(deck), operation)),
      foreseen ? { ...options, foreseen: withMasterEdits(deck, foreseen) } : options,
    ];
  }
}

/** Whether a slide stands on this master or layout. */
export function isUsedBySlides({ slides, layouts }: DeckModel, partPath: string): boolean {
  const used = new Set(slides.map(({ layoutId }) => layoutId));
  return layouts.some(layout => used.has(layout.id) && [layout.partPath, layout.masterId].includes(partPath));
}
