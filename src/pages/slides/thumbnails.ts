// The slides of a presentation as small pictures beside the slide in front. Only those in view are drawn.
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import type { DeckSession } from './deck/deck-session.ts';

const width = 168;

interface Thumbnail {
  readonly element: HTMLLIElement;
  readonly canvas: HTMLCanvasElement;
  slide: Slide;
  /**
   * The record that was last taken up for painting. It is compared by identity with `slide`, so a
   * new record for the same slide means a new picture.
   */
  drawn?: Slide;
}

export class Thumbnails {
  readonly element = document.createElement('ol');
  readonly #session: DeckSession;
  readonly #choose: (index: number) => void;
  readonly #inView = new Set<Thumbnail>();
  readonly #watch: IntersectionObserver;
  #all: Thumbnail[] = [];
  #current = 0;
  #drawing = false;

  constructor(session: DeckSession, choose: (index: number) => void) {
    this.#session = session;
    this.#choose = choose;
    this.element.className = 'slide-thumbnails';
    this.element.tabIndex = 0;
    this.element.setAttribute('role', 'listbox');
    this.element.setAttribute('aria-label', tr('Slides'));
    // The margin reports thumbnails up to 200 pixels outside the list's view, so their pictures
    // can be started before they are scrolled to.
    this.#watch = new IntersectionObserver(entries => this.#scrolled(entries), {
      root: this.element,
      rootMargin: '200px',
    });
    this.element.addEventListener('click', event => {
      const index = this.#all.findIndex(({ element }) => element.contains(event.target as Node));
      if (index >= 0) this.#choose(index);
    });
  }

  /** Takes the slides as they are now; those whose records stayed keep their pictures. */
  show(current: number): void {
    const { slides, dimensions } = this.#session.deck.state();
    // Keeps the slide's proportions: 960 by 540 gives 168 * 540 / 960 = 94.5, rounded to 95.
    const height = Math.round((width * dimensions.height) / dimensions.width);
    this.element.style.setProperty('--thumbnail-height', `${height}px`);
    // Thumbnails belong to positions, not to slides, so a shorter deck loses them at the end. If
    // the second of five slides goes, the fifth thumbnail is removed, and the second to fourth get
    // other records and are drawn again.
    for (const gone of this.#all.splice(slides.length)) {
      this.#watch.unobserve(gone.element);
      this.#inView.delete(gone);
      gone.element.remove();
    }
    slides.forEach((slide, index) => {
      const thumbnail = (this.#all[index] ??= this.#add(slide, index));
      thumbnail.slide = slide;
      thumbnail.element.toggleAttribute('data-hidden', slide.hidden);
      thumbnail.element.setAttribute('aria-selected', String(index === current));
    });
    const chosen = this.#all[current]?.element;
    if (chosen) this.element.setAttribute('aria-activedescendant', chosen.id);
    // Scrolls only when another slide is chosen, so an update of the same one leaves the list
    // where the person scrolled it.
    if (current !== this.#current) chosen?.scrollIntoView({ block: 'nearest' });
    this.#current = current;
    // The observer tells of scrolling, not of changed slides, so thumbnails already in view need
    // this call.
    void this.#draw();
  }

  remove(): void {
    this.#watch.disconnect();
    this.element.remove();
  }

  #add(slide: Slide, index: number): Thumbnail {
    const element = document.createElement('li');
    const canvas = document.createElement('canvas');
    element.id = `slide-${crypto.randomUUID()}`;
    element.setAttribute('role', 'option');
    element.setAttribute('aria-label', tr('Slide {number}', { number: index + 1 }));
    element.append(Object.assign(document.createElement('span'), { textContent: String(index + 1) }), canvas);
    this.element.append(element);
    this.#watch.observe(element);
    return { element, canvas, slide };
  }

  #scrolled(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      // An entry may still arrive for an element that `show` has removed; it is found no more and
      // changes nothing.
      const thumbnail = this.#all.find(({ element }) => element === target);
      if (thumbnail && isIntersecting) this.#inView.add(thumbnail);
      else if (thumbnail) this.#inView.delete(thumbnail);
    }
    void this.#draw();
  }

  /** One after the other, with turns for the person in between. */
  async #draw(): Promise<void> {
    // One loop at a time is enough: it asks `#next` again after each picture, and so finds what
    // was changed or scrolled into view meanwhile.
    if (this.#drawing) return;
    this.#drawing = true;
    try {
      for (let next = this.#next(); next; next = this.#next()) {
        // A timer ends the current task, so the browser can handle input before the next picture.
        await new Promise(turn => setTimeout(turn));
        await this.#paint(next);
      }
    } finally {
      this.#drawing = false;
    }
  }

  /**
   * The first slide in view, by its place in the deck, whose picture is out of date; stubs are
   * passed over.
   */
  #next(): Thumbnail | undefined {
    const waits = (thumbnail: Thumbnail) => !thumbnail.slide.stub && thumbnail.drawn !== thumbnail.slide;
    return [...this.#inView].filter(waits).sort((a, b) => a.slide.index - b.slide.index)[0];
  }

  async #paint(thumbnail: Thumbnail): Promise<void> {
    const { canvas, slide } = thumbnail;
    // Set before the wait, for two reasons. A slide that fails counts as done, where the loop
    // would otherwise pick it forever. And if `show` brings a new record during the wait, the two
    // differ and it is painted again.
    thumbnail.drawn = slide;
    try {
      const ready = await this.#session.ready(slide);
      // Device pixels for each unit of the slide: at a ratio of 2, a slide 960 wide gets 0.35 and
      // a canvas 336 pixels wide.
      const pixels = (width * devicePixelRatio) / ready.drawn.width;
      canvas.width = Math.round(ready.drawn.width * pixels);
      canvas.height = Math.round(ready.drawn.height * pixels);
      ready.paint(canvas.getContext('2d')!, pixels);
    } catch (error) {
      console.error(`Slide ${slide.index + 1} can't be drawn:`, error);
    }
  }
}
