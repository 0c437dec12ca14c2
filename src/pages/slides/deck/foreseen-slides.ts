// Which slides a deck has once operations are through, long before the deck's thread answers: whoever goes on editing then
// means the right slide by its place.
import { sectionsInOrder } from '#pptx/building/sections-in-order.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Section } from '#pptx/edit/presentation/sections.ts';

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

/** As the deck's thread will divide them. */
function sectionsAfter(sections: Sections, before: readonly Slide[], after: readonly Slide[]): Sections {
  const former = new Map(
    sections.flatMap(({ slides }, section) =>
      slides.map(place => [before[place], { section, place }] as const),
    ),
  );
  const members: number[][] = sections.map(() => []);
  const next = sectionsInOrder(after.map(slide => former.get(slide)));
  for (const [index, section] of next.entries()) members[section]?.push(index);
  return sections.map((section, at) => ({ ...section, slides: members[at]! }));
}

/** The same deck when the operations leave its slides and sections where they are. */
export function withForeseenSlides(deck: DeckModel, operations: readonly DeckOperation[]): DeckModel {
  const slides = operations.reduce(slidesAfter, deck.slides);
  const next = slides === deck.slides ? deck : withSlides(deck, slides);
  const last = operations.at(-1);
  return last?.type === 'deck.sections' ? withDivision(next, last.sections) : next;
}

/** New sections show when the deck's thread has given them their numbers. */
function withDivision(deck: DeckModel, division: readonly Section[]): DeckModel {
  let first = 0;
  const sections = division.flatMap(({ id, name, slideCount }) => {
    const slides = Array.from({ length: slideCount }, (_, place) => first + place);
    first += slideCount;
    return id ? [{ id, name, slides }] : [];
  });
  return sections.length === division.length && sections.length > 0 ? { ...deck, sections } : deck;
}

/** The deck with these slides, numbered anew and in the sections where they were. */
export function withSlides(deck: DeckModel, slides: readonly Slide[]): DeckModel {
  return {
    ...deck,
    slides: slides.map((slide, index) => (slide.index === index ? slide : { ...slide, index })),
    ...(deck.sections && { sections: sectionsAfter(deck.sections, deck.slides, slides) }),
  };
}
