// From the bytes of a presentation to its deck model.
import type { DeckModel, MediaEntry } from '#pptx/deck-model/deck.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { DeckReader, type ParseOptions } from './deck/deck-reader.ts';
import type { ReadRecords } from './reuse/read-records.ts';

export type { ParseOptions } from './deck/deck-reader.ts';
export type { ReadRecords } from './reuse/read-records.ts';

/** The file of a presentation, or its parts where they are in memory already. */
export type DeckSource = Uint8Array | PartMap;

const partsOf = (source: DeckSource): PartMap => (source instanceof Map ? source : new LazyPartMap(source));

/** Reads a whole presentation. Fails when the source holds none. */
export function parsePptx(source: DeckSource, options: ParseOptions = {}): DeckModel {
  const reader = new DeckReader(partsOf(source), options);
  return reader.deck(Array.from({ length: reader.slideCount }, (_, index) => reader.slide(index)));
}

/** A presentation whose first slides are there while the others are still to be read. */
export interface ProgressiveDeck {
  /** The first slides, and stubs for the others. */
  readonly data: DeckModel;
  /** Reads the slide at that position. */
  slideAt(index: number): Slide;
  /** The whole deck once its slides were read; `slides` holds them in their order. */
  complete(slides: readonly Slide[]): DeckModel;
  /** The layouts of a master with their shapes. */
  layoutsOf(masterPath: string): SlideLayout[];
  /** The picture in a part; nothing when there is none. */
  picture(path: string): MediaEntry | undefined;
  /** The bytes of a part, such as a film. */
  part(path: string): Uint8Array | undefined;
  /** What the next reading of the same presentation can take over; to be asked for when this one is through. */
  left(): ReadRecords;
}

/**
 * As `parsePptx`, but reads only the first `firstSlides` slides and the layouts that they use. What an earlier reading
 * left is taken over where it still holds; the deck is the same as without it.
 */
export function parsePptxProgressive(
  source: DeckSource,
  { firstSlides, ...options }: ParseOptions & { readonly firstSlides: number },
  before?: ReadRecords,
): ProgressiveDeck {
  const parts = partsOf(source);
  const reader = new DeckReader(parts, { ...options, lazyLayouts: true }, before);
  const first = Array.from({ length: Math.min(firstSlides, reader.slideCount) }, (_, index) =>
    reader.slide(index),
  );
  return {
    data: reader.deck(first),
    slideAt: index => first[index] ?? reader.slide(index),
    complete: slides => reader.deck(slides),
    layoutsOf: masterPath => reader.layoutsOf(masterPath),
    picture: path => reader.picture(path),
    part: path => parts.get(path),
    left: () => reader.left(),
  };
}
