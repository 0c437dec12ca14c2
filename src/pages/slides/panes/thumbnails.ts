// The slides of a presentation as small pictures, beside the slide in front or as a sorter in its place. Only those in
// view are drawn. They are chosen, moved and deleted here.
import { AfterPainting } from '#pages/shared/surface/after-painting.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import { toldSlide } from '#pages/slides/stage/told-slide.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import type { SlideColors } from '#viewer/stage/slide-colors.ts';
import { movedEnd } from './extended-choice.ts';
import { type SectionHandlers, SectionHeaders } from './section-headers.ts';

export interface ThumbnailHandlers {
  /** These slides are chosen, and this one comes to the front. */
  choose(slides: readonly number[], front: number): void;
  /** The chosen slides go before the one at `to`, into the section at `section`. */
  move(to: number, section?: number): void;
  /** The same with copies of the chosen slides. */
  copy(to: number, section?: number): void;
  /** The slide is to be edited. */
  open(slide: number): void;
  /** A letter is coming. */
  typed(): void;
  run(command: string): void;
  /** Ctrl and the wheel ask for another size of the sorter's pictures. */
  zoom(to: number): void;
  /** The keyboard came here from the slide in front. */
  focused(): void;
  menu(event: MouseEvent): void;
  readonly sections: SectionHandlers;
}

interface Thumbnail {
  readonly element: HTMLLIElement;
  canvas: HTMLCanvasElement;
  slide: Slide;
  drawn?: Slide;
  colors?: SlideColors;
  /** When the slide changed after it had been drawn. */
  changed: number;
}

/** Where dragged slides would go, and what shows that: a line before an element or behind it. */
interface DropPlace {
  readonly to: number;
  readonly section?: number;
  readonly beside: HTMLElement;
  readonly isBehind: boolean;
}

/** Widths of the pictures: beside the slide, and in the sorter at its usual size. */
const [narrow, wide] = [168, 240];
const [leastZoom, mostZoom] = [0.25, 4];
/** The slide in front changes with every letter; its small picture follows after a pause. */
const restMs = 300;
/** A press that moves less than this is a click. */
const clickPixels = 5;

/** Keys that lead to another slide, by how far; the ends of the deck are beyond any number of slides. */
const steps: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  PageUp: -1,
  ArrowDown: 1,
  ArrowRight: 1,
  PageDown: 1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** Whether the slide has a transition or animations. */
const moves = ({ transition, animations }: Slide): boolean =>
  (transition !== undefined && transition.kind !== 'none') || animations !== undefined;

/** With Ctrl. Only a text field gets events of the clipboard. */
const commandKeys: Readonly<Record<string, string>> = {
  c: 'edit.copy',
  x: 'edit.cut',
  v: 'edit.paste',
  arrowup: 'slide.up',
  arrowdown: 'slide.down',
};

export class Thumbnails {
  readonly element = document.createElement('ol');
  readonly sections: SectionHeaders;
  readonly #session: DeckSession;
  readonly #handlers: ThumbnailHandlers;
  readonly #inView = new Set<Thumbnail>();
  readonly #watch: IntersectionObserver;
  readonly #drop = document.createElement('i');
  readonly #marking = new AfterPainting(() => this.#mark());
  #deck: DeckModel | undefined;
  #all: Thumbnail[] = [];
  #chosen: readonly number[] = [0];
  #current = 0;
  #isSorter = false;
  #zoom = 1;
  #drawing = false;
  /** Those whose elements show that they are chosen. */
  #marked: ReadonlySet<Thumbnail> = new Set();

  constructor(session: DeckSession, handlers: ThumbnailHandlers) {
    this.#session = session;
    this.#handlers = handlers;
    const { element } = this;
    this.sections = new SectionHeaders(element, handlers.sections);
    element.className = 'slide-thumbnails';
    element.tabIndex = 0;
    element.setAttribute('role', 'listbox');
    element.setAttribute('aria-label', tr('Slides'));
    element.setAttribute('aria-multiselectable', 'true');
    this.#drop.className = 'slide-drop';
    this.#watch = new IntersectionObserver(entries => this.#scrolled(entries), {
      root: element,
      rootMargin: '200px',
    });
    element.addEventListener('pointerdown', event => this.#press(event));
    element.addEventListener('dblclick', event => {
      const index = this.#indexAt(event.target);
      if (index >= 0) handlers.open(index);
    });
    element.addEventListener('keydown', event => this.#key(event));
    element.addEventListener('contextmenu', event => {
      const index = this.#indexAt(event.target);
      if (index >= 0 && !this.#chosen.includes(index)) handlers.choose([index], index);
      handlers.menu(event);
    });
    element.addEventListener('focus', () => handlers.focused());
    element.addEventListener('wheel', event => this.#wheel(event), { passive: false });
  }

  /** Whether the slides take the place of the one in front. */
  get isSorter(): boolean {
    return this.#isSorter;
  }

  set isSorter(on: boolean) {
    this.#isSorter = on;
    this.element.toggleAttribute('data-sorter', on);
    this.#resize();
  }

  /** How large the sorter's pictures are; 1 is their usual size. */
  get zoom(): number {
    return this.#zoom;
  }

  set zoom(to: number) {
    this.#zoom = Math.min(Math.max(to, leastZoom), mostZoom);
    if (this.#isSorter) this.#resize();
  }

  get #width(): number {
    return this.#isSorter ? Math.round(wide * this.#zoom) : narrow;
  }

  #resize(): void {
    for (const thumbnail of this.#all) delete thumbnail.drawn;
    this.#take(this.#session.deck.state());
    this.show(this.#current, this.#chosen);
    this.#all[this.#current]?.element.scrollIntoView({ block: 'nearest' });
  }

  /** Takes the slides as they are now; those whose records stayed keep their pictures. */
  show(current: number, chosen: readonly number[]): void {
    const deck = this.#session.deck.state();
    if (deck !== this.#deck) this.#take(deck);
    this.#current = current;
    this.#chosen = chosen;
    // Laying the pane out takes as long as painting a slide, which comes first.
    this.#marking.soon();
    void this.#draw();
  }

  #take(deck: DeckModel): void {
    this.#deck = deck;
    const { slides, dimensions, sections = [], layouts } = deck;
    const nested = new Set(layouts.flatMap(each => (each.partPath === each.masterId ? [] : [each.partPath])));
    const height = Math.round((this.#width * dimensions.height) / dimensions.width);
    this.element.style.setProperty('--thumbnail-width', `${this.#width}px`);
    this.element.style.setProperty('--thumbnail-height', `${height}px`);
    this.#followSlides(slides);
    for (const gone of this.#all.splice(slides.length)) {
      this.#watch.unobserve(gone.element);
      this.#inView.delete(gone);
      gone.element.remove();
    }
    slides.forEach((slide, index) => {
      const isNew = this.#all[index]?.slide !== slide;
      const thumbnail = (this.#all[index] ??= this.#add(slide, index));
      if (isNew) thumbnail.element.setAttribute('aria-label', toldSlide(slide));
      if (thumbnail.slide !== slide && thumbnail.drawn) thumbnail.changed = performance.now();
      thumbnail.slide = slide;
      thumbnail.element.toggleAttribute('data-hidden', slide.hidden);
      thumbnail.element.toggleAttribute('data-moves', moves(slide));
      thumbnail.element.toggleAttribute('data-commented', (slide.comments?.length ?? 0) > 0);
      // Among masters, layouts stand behind the one that they belong to.
      thumbnail.element.toggleAttribute('data-nested', nested.has(slide.partPath));
    });
    this.sections.show(
      sections,
      this.#all.map(({ element }) => element),
    );
  }

  /** Pictures go with their slides to another place, and a new slide has none before it is drawn. */
  #followSlides(slides: readonly Slide[]): void {
    const differs = ({ slide }: Thumbnail, index: number) =>
      slides[index] !== undefined && slides[index].partPath !== slide.partPath;
    if (!this.#all.some(differs)) return;
    const pictures = new Map(
      this.#all.map(({ slide, canvas, drawn, colors }) => [slide.partPath, { canvas, drawn, colors }]),
    );
    for (const { canvas } of this.#all) canvas.remove();
    this.#all.forEach((thumbnail, index) => {
      const path = slides[index]?.partPath ?? '';
      const none = {
        canvas: document.createElement('canvas'),
        drawn: undefined,
        colors: undefined,
        changed: 0,
      };
      Object.assign(thumbnail, pictures.get(path) ?? none);
      // Damaged decks name a slide twice.
      pictures.delete(path);
      thumbnail.element.append(thumbnail.canvas);
      this.#fit(thumbnail.canvas, this.#session.deck.state().dimensions);
    });
  }

  /** Marks the chosen slides, and brings the one in front into view. */
  #mark(): void {
    const before = this.#marked;
    const front = this.#all[this.#current];
    this.#marked = new Set([...this.#chosen, this.#current].flatMap(index => this.#all[index] ?? []));
    for (const thumbnail of new Set([...before, ...this.#marked])) {
      const { element } = thumbnail;
      element.toggleAttribute('data-front', thumbnail === front);
      element.setAttribute('aria-selected', String(this.#chosen.includes(this.#all.indexOf(thumbnail))));
    }
    if (!front || this.element.getAttribute('aria-activedescendant') === front.element.id) return;
    this.element.setAttribute('aria-activedescendant', front.element.id);
    front.element.scrollIntoView({ block: 'nearest' });
  }

  remove(): void {
    this.#watch.disconnect();
    this.#inView.clear();
    this.element.remove();
  }

  #wheel(event: WheelEvent): void {
    if (!this.#isSorter || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    this.#handlers.zoom(this.#zoom * Math.exp(-event.deltaY / 300));
  }

  #indexAt(target: EventTarget | null): number {
    return this.#all.findIndex(({ element }) => element.contains(target as Node));
  }

  #press(event: PointerEvent): void {
    const index = this.#indexAt(event.target);
    this.element.focus({ preventScroll: true });
    if (event.button !== 0 || index < 0) return;
    event.preventDefault();
    const isChosen = this.#chosen.includes(index);
    if (event.shiftKey) this.#chooseTo(index);
    else if (event.ctrlKey || event.metaKey) this.#toggle(index);
    else if (!isChosen) this.#handlers.choose([index], index);
    this.#follow(event, () => {
      if (isChosen && !event.shiftKey && !event.ctrlKey && !event.metaKey)
        this.#handlers.choose([index], index);
    });
  }

  /** From the slide in front to this one. */
  #chooseTo(index: number): void {
    const [from, to] = [Math.min(this.#current, index), Math.max(this.#current, index)];
    const all = Array.from({ length: to - from + 1 }, (_, place) => from + place);
    this.#handlers.choose(all, this.#current);
  }

  #toggle(index: number): void {
    const rest = this.#chosen.filter(each => each !== index);
    const next = rest.length < this.#chosen.length ? rest : [...rest, index].sort((a, b) => a - b);
    if (next.length > 0) this.#handlers.choose(next, next.includes(index) ? index : next[0]!);
  }

  /** The chosen slides are dragged to another place; a press that goes nowhere is a click. */
  #follow(start: PointerEvent, clicked: () => void): void {
    const events = new AbortController();
    const options = { signal: events.signal };
    let place: DropPlace | undefined;
    const move = (event: PointerEvent) => {
      const far = Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) >= clickPixels;
      if (place === undefined && !far) return;
      place = this.#placeAt(event);
      this.#showDrop(place);
      const area = this.element.getBoundingClientRect();
      const beyond =
        Math.min(0, event.clientY - area.top - 24) + Math.max(0, event.clientY - area.bottom + 24);
      this.element.scrollBy(0, beyond);
    };
    const end = (event?: PointerEvent) => {
      events.abort();
      this.#drop.remove();
      if (!event) return;
      if (place === undefined) clicked();
      else if (event.ctrlKey || event.altKey) this.#handlers.copy(place.to, place.section);
      else this.#handlers.move(place.to, place.section);
    };
    addEventListener('pointermove', move, options);
    addEventListener('pointerup', end, options);
    addEventListener('pointercancel', () => end(), options);
    addEventListener('keydown', event => event.key === 'Escape' && end(), options);
  }

  #placeAt({ clientX, clientY }: PointerEvent): DropPlace {
    const isBefore = ({ element }: Thumbnail) => {
      const { top, bottom, left, right } = element.getBoundingClientRect();
      if (!this.isSorter) return clientY < (top + bottom) / 2;
      return clientY < bottom && (clientY < top || clientX < (left + right) / 2);
    };
    const section = this.sections.at(clientY);
    const { first, end } = section ?? { first: 0, end: this.#all.length };
    const slides = this.#all.slice(first, end);
    const found = slides.findIndex(isBefore);
    const isBehind = found < 0;
    const beside = slides.at(found)?.element;
    return {
      to: isBehind ? end : first + found,
      ...(section && { section: section.index }),
      // A section without slides, or with hidden ones, shows its name alone.
      ...(section && (!beside || beside.hidden)
        ? { beside: section.header, isBehind: !this.isSorter }
        : { beside: beside!, isBehind }),
    };
  }

  #showDrop({ beside, isBehind }: DropPlace): void {
    const { offsetTop, offsetLeft, offsetHeight, offsetWidth } = beside;
    const { style } = this.#drop;
    if (this.isSorter) {
      style.left = `${isBehind ? offsetLeft + offsetWidth + 4 : offsetLeft - 6}px`;
      Object.assign(style, { top: `${offsetTop}px`, width: '3px', height: `${offsetHeight}px` });
    } else {
      style.top = `${isBehind ? offsetTop + offsetHeight + 3 : offsetTop - 5}px`;
      Object.assign(style, { left: `${offsetLeft}px`, width: `${offsetWidth}px`, height: '3px' });
    }
    this.element.append(this.#drop);
  }

  #key(event: KeyboardEvent): void {
    const isCommand = event.ctrlKey || event.metaKey;
    const command = isCommand && !event.shiftKey && commandKeys[event.key.toLowerCase()];
    const step = steps[event.key];
    if (event.altKey || (isCommand && !command)) return;
    if (command) this.#handlers.run(command);
    else if (step !== undefined) {
      const rows =
        this.isSorter && (event.key === 'ArrowUp' || event.key === 'ArrowDown') ? this.#perRow() : 1;
      const chosen = event.shiftKey ? this.#chosen : [];
      const to = movedEnd(this.#current, chosen, step * rows, this.#all.length);
      if (event.shiftKey) this.#chooseTo(to);
      else this.#handlers.choose([to], to);
      this.#all[to]?.element.scrollIntoView({ block: 'nearest' });
    } else if (event.key === 'Delete' || event.key === 'Backspace') this.#handlers.run('slide.delete');
    else if (event.key === 'Enter' && this.isSorter) this.#handlers.open(this.#current);
    else if (event.key === 'Enter') this.#handlers.run('slide.new');
    else {
      // Whoever gets the focus now gets the letter.
      if (event.key.length === 1) this.#handlers.typed();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  }

  #perRow(): number {
    const top = this.#all[0]?.element.offsetTop;
    const next = this.#all.findIndex(({ element }) => element.offsetTop !== top);
    return Math.max(1, next < 0 ? this.#all.length : next);
  }

  #add(slide: Slide, index: number): Thumbnail {
    const element = document.createElement('li');
    const canvas = document.createElement('canvas');
    element.id = `slide-${crypto.randomUUID()}`;
    element.setAttribute('role', 'option');
    element.setAttribute('aria-selected', 'false');
    element.append(Object.assign(document.createElement('span'), { textContent: String(index + 1) }), canvas);
    // Another size would have the browser lay out all slides when this one is drawn.
    this.#fit(canvas, this.#session.deck.state().dimensions);
    this.element.append(element);
    this.#watch.observe(element);
    return { element, canvas, slide, changed: 0 };
  }

  #scrolled(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const thumbnail = this.#all.find(({ element }) => element === target);
      if (thumbnail && isIntersecting) this.#inView.add(thumbnail);
      else if (thumbnail) this.#inView.delete(thumbnail);
    }
    void this.#draw();
  }

  /** One after the other, with turns for the person in between. */
  async #draw(): Promise<void> {
    if (this.#drawing) return;
    this.#drawing = true;
    try {
      for (let next = this.#next(); next; next = this.#next()) {
        const rest = next.changed + restMs - performance.now();
        await new Promise(turn => setTimeout(turn, Math.max(0, rest)));
        if (next.changed + restMs <= performance.now()) await this.#paint(next);
      }
    } finally {
      this.#drawing = false;
    }
  }

  #next(): Thumbnail | undefined {
    const { colors } = this.#session;
    const waits = ({ slide, drawn, colors: shown }: Thumbnail) =>
      !slide.stub && (drawn !== slide || shown !== colors);
    const waiting = [...this.#inView].filter(waits);
    return waiting.sort((a, b) => a.changed - b.changed || a.slide.index - b.slide.index)[0];
  }

  /** Gives the picture its pixels, which empties it. */
  #fit(canvas: HTMLCanvasElement, slide: { readonly width: number; readonly height: number }): void {
    const width = Math.round(this.#width * devicePixelRatio);
    const height = Math.round((width * slide.height) / slide.width);
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  }

  async #paint(thumbnail: Thumbnail): Promise<void> {
    const { canvas, slide } = thumbnail;
    const { colors } = this.#session;
    Object.assign(thumbnail, { drawn: slide, colors });
    try {
      const ready = await this.#session.ready(slide, colors);
      this.#fit(canvas, ready.drawn);
      const context = canvas.getContext('2d')!;
      // Without a background, as in gray, the earlier picture would show through.
      context.clearRect(0, 0, canvas.width, canvas.height);
      ready.paint(context, canvas.width / ready.drawn.width);
    } catch (error) {
      console.error(`Slide ${slide.index + 1} has no thumbnail:`, error);
    }
  }
}
