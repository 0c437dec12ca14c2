// Which slides a deck has once operations are through, long before the deck's thread answers: whoever goes on editing then
// means the right slide by its place.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

/** A slide of which nothing is known yet. */
const coming = (): Slide => ({
  index: 0,
  partPath: `coming:${crypto.randomUUID()}`,
  hidden: false,
  shapes: [],
  stub: true,
});

function slidesAfter(slides: readonly Slide[], operation: DeckOperation): readonly Slide[] {
  switch (operation.type) {
    case 'deck.insertSlide':
      return slides.toSpliced(operation.insertIndex, 0, coming());
    case 'deck.duplicateSlide': {
      const { slideIndex, insertIndex = slideIndex + 1 } = operation;
      const source = slides[slideIndex];
      return source ? slides.toSpliced(insertIndex, 0, { ...source, partPath: coming().partPath }) : slides;
    }
    case 'deck.deleteSlides':
      return slides.filter((_, index) => !operation.deletedSlideIndexes.includes(index));
    case 'deck.reorderSlides':
      return operation.order.flatMap(index => slides[index] ?? []);
    case 'deck.reuseSlides':
      return slides.toSpliced(
        operation.insertIndex ?? slides.length,
        0,
        ...operation.slideIndexes.map(coming),
      );
    default:
      return slides;
  }
}

/** The same deck when the operations leave its slides where they are. */
export function withForeseenSlides(deck: DeckModel, operations: readonly DeckOperation[]): DeckModel {
  const slides = operations.reduce(slidesAfter, deck.slides);
  if (slides === deck.slides) return deck;
  return {
    ...deck,
    slides: slides.map((slide, index) => (slide.index === index ? slide : { ...slide, index })),
  };
}
