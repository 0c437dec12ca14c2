// What one step of edits did to a deck, told by the parts that differ: nobody reads again what stayed.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { isSamePart } from '#pptx/stored/package/same-part.ts';
import { UserFacingError } from '#types/errors.ts';

/** A deck as it differs from the one before. */
export interface DeckChange {
  /** All slides in their order: changed ones whole, all others by their part. */
  readonly slides: readonly (Slide | string)[];
  /** Everything but the slides, when some of it may have changed. */
  readonly deck?: Omit<DeckModel, 'slides' | 'media'>;
  /** Parts of pictures that are new, or hold another picture now. */
  readonly pictures: readonly string[];
}

/** A step can't be applied; those before it were. */
export interface RefusedStep {
  /** How many steps the deck has without it. */
  readonly refusedAfter: number;
  readonly reason: string;
  /** The reason is written for the person at the screen. */
  readonly isForPerson?: boolean;
}

export const refusal = (refusedAfter: number, error: unknown): RefusedStep => ({
  refusedAfter,
  reason: (error as Error).message,
  isForPerson: error instanceof UserFacingError,
});

/** What differs between the version `before` and the one that `reader` reads, which takes over what still holds. */
export function changeBetween(before: PartMap, after: PartMap, reader: DeckReader): DeckChange {
  const changed = [...after.keys()].filter(name => !before.has(name) || !isSamePart(before, after, name));
  const paths = Array.from({ length: reader.slideCount }, (_, index) => reader.stub(index).partPath);
  const slides = paths.map((path, index) => (reader.isSameSlide(index) ? path : reader.slide(index)));
  const own = new Set(paths);
  const isOnlySlides = changed.every(name => own.has(name) && before.has(name));
  const pictures = changed.filter(name => reader.picture(name) !== undefined);
  if (isOnlySlides) return { slides, pictures };
  const { slides: _, media: __, ...deck } = reader.deck([]);
  return { slides, deck, pictures };
}
