// What later steps of edits are once a step before them is taken out. Where that one would have added, removed or moved
// slides, all others have other numbers now.

import type { SlideLink } from '#drawing/model/links.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { slidesAfter, withSlides } from './foreseen-slides.ts';

/** Operations, and the deck that they lead to. */
export interface StepRecord {
  readonly operations: readonly DeckOperation[];
  readonly after: DeckModel;
}

type Slides = readonly Slide[];

/** The slides at one moment, with the step and without it; those that stand in both are the same records. */
interface Moment {
  readonly withStep: Slides;
  readonly without: Slides;
}

/**
 * The steps that followed one from `before` to `gone`, as they are without it. A step has no operations left when it was
 * all about slides that never came.
 */
export function withoutStep(
  before: DeckModel,
  gone: DeckModel,
  later: readonly StepRecord[],
): readonly StepRecord[] {
  const stayed = new Map(before.slides.map(slide => [slide.partPath, slide]));
  const withStep = gone.slides.map(slide => stayed.get(slide.partPath) ?? slide);
  if (withStep.length === before.slides.length && withStep.every((slide, at) => slide === before.slides[at]))
    return later;
  let now: Moment = { withStep, without: before.slides };
  return later.map(({ operations, after }) => {
    const renumbered = operations.flatMap(operation => {
      const next = momentAfter(now, operation);
      const own = withOwnNumbers(operation, now, next);
      now = next;
      return own ?? [];
    });
    const { withStep, without } = now;
    const slides = without.map(slide => after.slides[withStep.indexOf(slide)] ?? slide);
    return { operations: renumbered, after: withSlides(after, slides) };
  });
}

/** Slides that only one of the two decks has stay behind the slide that was before them. */
function momentAfter({ withStep, without }: Moment, operation: DeckOperation): Moment {
  const next = slidesAfter(withStep, operation);
  if (next === withStep) return { withStep, without };
  const isCopyOfNothing =
    operation.type === 'deck.duplicateSlide' && !without.includes(withStep[operation.slideIndex]!);
  const isNew = (slide: Slide) => !withStep.includes(slide) && !isCopyOfNothing;
  const slides = next.filter(slide => without.includes(slide) || isNew(slide));
  without.forEach((slide, at) => {
    if (withStep.includes(slide)) return;
    const neighbor = without.slice(0, at).findLast(each => slides.includes(each));
    slides.splice(neighbor ? slides.indexOf(neighbor) + 1 : 0, 0, slide);
  });
  return { withStep: next, without: slides };
}

/** Nothing for an operation on a slide that isn't there. */
function withOwnNumbers(operation: DeckOperation, now: Moment, next: Moment): DeckOperation | undefined {
  const numberOf = (index: number) => now.without.indexOf(now.withStep[index]!);
  const numbersOf = (indexes: readonly number[]) => indexes.map(numberOf).filter(index => index >= 0);
  const newNumberOf = (index: number) => next.without.indexOf(next.withStep[index]!);
  const slideIndex = numberOf(operation.slideIndex);
  switch (operation.type) {
    case 'deck.insertSlide':
      return { ...operation, insertIndex: newNumberOf(operation.insertIndex) };
    case 'deck.reuseSlides':
      return { ...operation, insertIndex: newNumberOf(operation.insertIndex ?? now.withStep.length) };
    case 'deck.duplicateSlide': {
      const insertIndex = newNumberOf(operation.insertIndex ?? operation.slideIndex + 1);
      return slideIndex < 0 ? undefined : { ...operation, slideIndex, insertIndex };
    }
    case 'deck.deleteSlides': {
      const deletedSlideIndexes = numbersOf(operation.deletedSlideIndexes);
      return deletedSlideIndexes.length === 0 ? undefined : { ...operation, deletedSlideIndexes };
    }
    case 'deck.reorderSlides':
      return { ...operation, order: next.without.map(slide => now.without.indexOf(slide)) };
    case 'deck.sections':
      return { ...operation, sections: withOwnCounts(operation.sections, now) };
    case 'deck.customShows': {
      const shows = operation.shows.map(show => ({ ...show, slideIndexes: numbersOf(show.slideIndexes) }));
      return { ...operation, shows };
    }
    case 'deck.changeLayout':
      return slideIndex < 0 ? undefined : { ...operation, slideIndex };
    default: {
      if (operation.target || /^(?:deck|master|presentation|layout)\./.test(operation.type))
        return { ...operation, slideIndex: Math.max(0, slideIndex) };
      const own = withOwnLinks(operation, numberOf) as DeckOperation;
      const isThere = slideIndex >= 0 && 'source' in own === 'source' in operation;
      return isThere ? { ...own, slideIndex } : undefined;
    }
  }
}

type Sections = Extract<DeckOperation, { readonly type: 'deck.sections' }>['sections'];

function withOwnCounts(sections: Sections, { withStep, without }: Moment): Sections {
  const sectionOf = new Map<Slide, number>();
  let first = 0;
  sections.forEach(({ slideCount }, at) => {
    for (const slide of withStep.slice(first, first + slideCount)) sectionOf.set(slide, at);
    first += slideCount;
  });
  let current = 0;
  const own = without.map(slide => (current = sectionOf.get(slide) ?? current));
  return sections.map((section, at) => ({ ...section, slideCount: own.filter(each => each === at).length }));
}

const isSlideLink = (value: unknown): value is Extract<SlideLink, { readonly kind: 'slide' }> =>
  typeof value === 'object' && value !== null && 'slideIndex' in value;

/** Links, and shapes to be copied, name slides as well. A link to a slide that isn't there goes. */
function withOwnLinks(value: unknown, numberOf: (index: number) => number): unknown {
  if (Array.isArray(value)) return value.map(each => withOwnLinks(each, numberOf));
  if (typeof value !== 'object' || value === null) return value;
  const isFromElsewhere = 'sourcePackage' in value;
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, each]) => {
      if (!isSlideLink(each) || isFromElsewhere) return [[key, withOwnLinks(each, numberOf)]];
      const slideIndex = numberOf(each.slideIndex);
      return slideIndex < 0 ? [] : [[key, { ...each, slideIndex }]];
    }),
  );
}
