// The slides that a show takes where it doesn't go through the whole deck, and where it is among them.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** The slides that the presentation was set up to show; nothing for all. */
export function chosenSlides(deck: DeckModel): readonly number[] | undefined {
  const { slides: chosen } = deck.show ?? {};
  if (!chosen) return undefined;
  const slides =
    'from' in chosen
      ? deck.slides.slice(chosen.from, chosen.to + 1).flatMap(({ index, hidden }) => (hidden ? [] : [index]))
      : deck.customShows?.find(({ id }) => id === chosen.customShow)?.slides;
  return slides?.length ? slides : undefined;
}

/** All that a show from the beginning has, one after the other. */
export const shownSlides = (deck: DeckModel): readonly Slide[] =>
  chosenSlides(deck)?.map(index => deck.slides[index]!) ?? deck.slides.filter(({ hidden }) => !hidden);

interface Part {
  readonly slides: readonly number[];
  /** Slides may come more than once. */
  readonly place: number;
}

export class ShowOrder {
  #part: Part | undefined;
  /** What goes on when a custom show ends that a link led to. */
  readonly #outer: { readonly part: Part | undefined; readonly slide: number }[] = [];

  constructor(slides: readonly number[] | undefined, from: number) {
    this.#part = slides && { slides, place: Math.max(0, slides.indexOf(from)) };
  }

  /** Nothing for the whole deck. */
  get slides(): readonly number[] | undefined {
    return this.#part?.slides;
  }

  /** The slide that many steps away, in an order of its own. */
  next(by: number): number | undefined {
    return this.#part?.slides[this.#part.place + by];
  }

  step(by: number): void {
    if (this.#part) this.#part = { ...this.#part, place: this.#part.place + by };
  }

  /** The first slide comes again. */
  rewind(): void {
    if (this.#part) this.#part = { ...this.#part, place: 0 };
  }

  /** This slide is shown now, whether it comes next or not. */
  shown(slide: number): void {
    if (!this.#part || this.next(0) === slide) return;
    const place = this.#part.slides.indexOf(slide);
    if (place >= 0) this.#part = { ...this.#part, place };
  }

  /** Shows other slides first, and comes back to `slide`. */
  enter(slides: readonly number[], slide: number): void {
    this.#outer.push({ part: this.#part, slide });
    this.#part = { slides, place: 0 };
  }

  /** The slide from which a link led to these ones; nothing when none did. */
  leave(): number | undefined {
    const outer = this.#outer.pop();
    if (outer) this.#part = outer.part;
    return outer?.slide;
  }
}
