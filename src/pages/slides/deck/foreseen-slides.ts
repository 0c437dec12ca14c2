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

/** The slides after an operation; those that stay are the same records. */
export function slidesAfter(slides: readonly Slide[], operation: DeckOperation): readonly Slide[] {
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

type Sections = NonNullable<DeckModel['sections']>;

/** Each slide stays in its section, and one that is new or went elsewhere joins the slide before it. */
function sectionsAfter(sections: Sections, before: readonly Slide[], after: readonly Slide[]): Sections {
  const own = new Map(
    sections.flatMap(({ slides }, at) => slides.map(index => [before[index], at] as const)),
  );
  const staying = after.filter(slide => own.has(slide));
  const left = before.filter(slide => staying.includes(slide));
  staying.forEach((slide, place) => {
    if (left[place] === slide) return;
    left.splice(place, 0, ...left.splice(left.indexOf(slide), 1));
    own.delete(slide);
  });
  const members: number[][] = sections.map(() => []);
  let current = 0;
  after.forEach((slide, index) => {
    current = Math.max(current, own.get(slide) ?? current);
    members[current]?.push(index);
  });
  return sections.map((section, at) => ({ ...section, slides: members[at]! }));
}

/** The same deck when the operations leave its slides where they are. */
export function withForeseenSlides(deck: DeckModel, operations: readonly DeckOperation[]): DeckModel {
  const slides = operations.reduce(slidesAfter, deck.slides);
  return slides === deck.slides ? deck : withSlides(deck, slides);
}

/** The deck with these slides, numbered anew and in the sections where they were. */
export function withSlides(deck: DeckModel, slides: readonly Slide[]): DeckModel {
  return {
    ...deck,
    slides: slides.map((slide, index) => (slide.index === index ? slide : { ...slide, index })),
    ...(deck.sections && { sections: sectionsAfter(deck.sections, deck.slides, slides) }),
  };
}
