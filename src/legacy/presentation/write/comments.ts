// Comments of old slides become discussions, as if somebody had begun them in the editor.
import { initialsOf } from '#core/document-properties/initials.ts';
import type { PptSlide } from '#legacy/presentation/read/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

/**
 * A slide is named by its place in the list, so the list has to be complete and in the order of
 * the new slides.
 */
export const commentOperations = (slides: readonly PptSlide[]): readonly DeckOperation[] =>
  slides.flatMap(({ comments }, slideIndex) =>
    comments.map(({ author, initials, text, created, pos }): DeckOperation => {
      // An author of nothing but spaces becomes 'Author', and initials that are blank are made
      // from this name.
      const name = author.trim() || 'Author';
      return {
        type: 'comment.add',
        slideIndex,
        text,
        author: { name, initials: initials.trim() || initialsOf(name) },
        unit: 'emu',
        place: { left: pos.x, top: pos.y },
        ...(created && { created }),
      };
    }),
  );
