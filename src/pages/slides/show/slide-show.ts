// The slide show: one slide after the other over the whole screen, led by keys and clicks. Hidden slides are passed over.

import type { SlideLink } from '#drawing/model/links.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { PenKind } from '#pages/slides/ink/pens.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import { distanceTo } from '#pages/slides/shapes/pointer/hit.ts';
import { type LinkScope, linkAt } from '#pages/slides/shapes/pointer/links.ts';
import { toldInShow } from '#pages/slides/stage/told-slide.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { type ShowSettings, usualShow } from '#pptx/deck-model/show-settings.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { InkLayer } from './ink/ink-layer.ts';
import { type DrawnInk, ShowInk } from './ink/show-ink.ts';
import { Audience } from './presenter/audience.ts';
import { PresenterView } from './presenter/presenter-view.ts';
import { openShowMenu } from './show-menu.ts';
import { ShowOrder } from './show-order.ts';
import { ShowScreen } from './show-screen.ts';

export interface ShowOptions {
  /** The slides of a custom show; without it all that aren't hidden are shown. */
  readonly order?: readonly number[] | undefined;
  /** Notes, time and the next slide stand beside the slide, also on a single display. */
  readonly rehearses?: boolean;
}

export interface ShowHandlers {
  /** The show is over; this slide was shown last, and this was drawn on the slides. */
  ended(slide: number, ink: DrawnInk): void;
  /** A link leads to this address outside the presentation. */
  opens(address: string): void;
  failed(error: unknown): void;
}

/** Where keys lead; the ends of the deck are beyond any number of slides. */
const steps: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowDown: 1,
  PageDown: 1,
  Enter: 1,
  ' ': 1,
  n: 1,
  ArrowLeft: -1,
  ArrowUp: -1,
  PageUp: -1,
  Backspace: -1,
  p: -1,
};

/** The shares of the display that the slide has beside the presenter's notes. */
const besideNotes = [0.64, 0.82] as const;

/** With Ctrl; the arrow puts away what is in hand. */
const penKeys: Readonly<Record<string, PenKind | undefined>> = {
  a: undefined,
  p: 'pen',
  i: 'highlighter',
  e: 'eraser',
};

interface LockedKeyboard {
  lock(keys: readonly string[]): Promise<void>;
  unlock(): void;
}

/** Else the browser would end a whole screen at Escape, which may only close the menu or put away a pen. */
const { keyboard } = (globalThis.navigator ?? {}) as { readonly keyboard?: LockedKeyboard };

const pointerRestMs = 2500;
const wheelRestMs = 150;

export class SlideShow {
  readonly #session: DeckSession;
  readonly #handlers: ShowHandlers;
  readonly #element = document.createElement('div');
  readonly #screen: ShowScreen;
  readonly #message = document.createElement('p');
  /** What a screen reader says of the slide. */
  readonly #told = document.createElement('div');
  readonly #events = new AbortController();
  readonly #order: ShowOrder;
  readonly #ink = new ShowInk();
  readonly #inkLayer = new InkLayer();
  /** The press below a click that only closes the menu, or draws. */
  #isTaken = false;
  #current: number;
  /** The slide that was shown before this one. */
  #before: number;
  /** The other display, where the slides fill one. */
  #audience: Audience | undefined;
  #presenter: PresenterView | undefined;
  /** Black or white in place of the slide. */
  #blank: string | undefined;
  #isOver = false;
  #typedNumber = '';
  /** When the wheel was turned last. */
  #turned = 0;
  #resting: ReturnType<typeof setTimeout> | undefined;
  /** Until the next slide comes by itself. */
  #waiting: ReturnType<typeof setTimeout> | undefined;
  /** Nothing is drawn before it is known which display shows what. */
  #hasBegun = false;
  /** The slide in front isn't read yet. */
  #awaits = false;
  /** The link under the pointer that is followed without a click. */
  #pointedLink: SlideLink | undefined;
  /** Grows with all that a person asks for. */
  #turn = 0;

  constructor(
    session: DeckSession,
    from: number,
    handlers: ShowHandlers,
    { order, rehearses = false }: ShowOptions = {},
  ) {
    this.#session = session;
    this.#order = new ShowOrder(order, from);
    this.#handlers = handlers;
    this.#current = this.#before = from;
    this.#screen = new ShowScreen(session, () => this.#room());
    this.#screen.stepped = () => this.#showNext();
    const element = this.#element;
    element.className = 'slide-show';
    element.tabIndex = -1;
    element.setAttribute('role', 'dialog');
    element.setAttribute('aria-label', tr('Slide Show'));
    this.#message.textContent = tr('End of slide show, click to exit.');
    this.#told.role = 'status';
    this.#told.className = 'unseen';
    element.append(this.#screen.canvas, this.#inkLayer.element, this.#message, this.#told);
    document.body.append(element);
    element.focus();
    const { signal } = this.#events;
    element.addEventListener('keydown', event => this.#key(event), { signal });
    element.addEventListener('click', event => this.#click(event), { signal });
    element.addEventListener('contextmenu', event => this.#openMenu(event), { signal });
    // The menu closes before the press gets here.
    const seesMenu = () => (this.#isTaken = element.querySelector('.popup-menu') !== null);
    addEventListener('pointerdown', seesMenu, { signal, capture: true });
    element.addEventListener('pointerdown', event => this.#touch(event), { signal });
    element.addEventListener('pointerup', () => this.#ink.release(this.#part), { signal });
    element.addEventListener('wheel', event => this.#turnWheel(event), { signal, passive: true });
    element.addEventListener('pointermove', event => this.#pointed(event), { signal });
    addEventListener('resize', () => this.#paint(), { signal });
    document.addEventListener('fullscreenchange', () => document.fullscreenElement ?? this.end(), { signal });
    // Slides of a long deck may still be read.
    signal.addEventListener(
      'abort',
      session.deck.subscribe(() => this.#paint()),
    );
    // Without a whole screen, as in some remote desktops, the show fills the window.
    element
      .requestFullscreen()
      .then(() => keyboard?.lock(['Escape']))
      .catch(() => undefined);
    if (rehearses) this.#besideSlide();
    this.#begin().catch(error => handlers.failed(error));
  }

  end(): void {
    if (this.#events.signal.aborted) return;
    this.#events.abort();
    clearTimeout(this.#resting);
    clearTimeout(this.#waiting);
    this.#screen.stop();
    this.#audience?.close();
    this.#presenter?.remove();
    keyboard?.unlock();
    if (document.fullscreenElement) void document.exitFullscreen();
    this.#element.remove();
    this.#handlers.ended(this.#current, this.#ink.all);
  }

  get #slides(): readonly Slide[] {
    return this.#session.deck.state().slides;
  }

  /** As the presentation was set up. */
  get #settings(): ShowSettings {
    return this.#session.deck.state().show ?? usualShow;
  }

  /** Nobody leads a show that runs by itself; its links can still be followed. */
  get #isAttended(): boolean {
    return this.#settings.kind !== 'kiosk';
  }

  #key(event: KeyboardEvent): void {
    event.stopPropagation();
    const letter = event.key.toLowerCase();
    if ((event.ctrlKey || event.metaKey) && !event.altKey && letter in penKeys && this.#isAttended) {
      event.preventDefault();
      this.#take(penKeys[letter]);
      return;
    }
    const opensMenu = event.key === 'ContextMenu' || (event.shiftKey && event.key === 'F10');
    if (event.ctrlKey || event.metaKey || event.altKey || opensMenu) return;
    event.preventDefault();
    this.#press(event.key);
  }

  #press(pressed: string): void {
    const key = pressed.length === 1 ? pressed.toLowerCase() : pressed;
    if (/^\d$/.test(key)) {
      this.#typedNumber += key;
      return;
    }
    const number = Number(this.#typedNumber);
    this.#typedNumber = '';
    if (key === 'Escape' && this.#ink.inHand) this.#take(undefined);
    else if (key === 'Escape' || key === '-') this.end();
    else if (!this.#isAttended) return;
    else if (key === 'Enter' && number > 0) this.#goTo(number - 1);
    else if (key === 'Home') this.#goTo(this.#first);
    else if (key === 'End') this.#goTo(this.#last);
    else if (key === 'b' || key === '.') this.#toggleBlank('#000');
    else if (key === 'w' || key === ',') this.#toggleBlank('#fff');
    else if (key === 'e') this.#clearInk();
    else if (steps[key]) this.#step(steps[key]);
  }

  /** A slide for each notch, however finely the wheel counts. */
  #turnWheel({ deltaY, timeStamp }: WheelEvent): void {
    const isNext = timeStamp - this.#turned > wheelRestMs;
    if (Math.abs(deltaY) < 4 || !this.#isAttended) return;
    this.#turned = timeStamp;
    if (isNext) this.#step(Math.sign(deltaY));
  }

  /** Time stands still meanwhile. */
  #toggleBlank(color: string): void {
    this.#blank = this.#blank ? undefined : color;
    this.#stand();
  }

  #openMenu(event: MouseEvent): void {
    event.preventDefault();
    if (!this.#isAttended) return;
    clearTimeout(this.#resting);
    this.#element.style.cursor = '';
    openShowMenu(
      this.#element,
      { x: event.clientX, y: event.clientY },
      {
        slides: this.#slides,
        current: this.#current,
        inHand: this.#ink.inHand,
        hasInk: this.#ink.on(this.#part).length > 0,
        blank: this.#blank,
        step: by => this.#step(by),
        goTo: slide => this.#goTo(slide),
        goBack: () => this.#goTo(this.#before),
        take: pen => this.#take(pen),
        clearInk: () => this.#clearInk(),
        toggleBlank: color => this.#toggleBlank(color),
        end: () => this.end(),
      },
    );
  }

  get #part(): string {
    return this.#slides[this.#current]?.partPath ?? '';
  }

  #take(pen: PenKind | undefined): void {
    this.#ink.take(pen);
    this.#showPointer();
  }

  #clearInk(): void {
    this.#ink.clear(this.#part);
    this.#showInk();
  }

  /** With a pen in hand, nobody leads on by a click. */
  #touch(event: PointerEvent): void {
    const isOnSlide = event.button === 0 && !this.#isTaken && !this.#isOver && !this.#blank;
    if (!isOnSlide || !this.#ink.press(this.#part, this.#pointAt(event))) return;
    this.#isTaken = true;
    this.#showInk();
  }

  #showInk(): void {
    const strokes = this.#isOver || this.#blank ? [] : this.#ink.on(this.#part);
    this.#inkLayer.show(strokes, this.#screen.canvas, this.#session.deck.state().dimensions);
    this.#audience?.tell({ kind: 'ink', strokes });
  }

  #click(event: MouseEvent): void {
    const isInMenu = (event.target as Element).closest('.popup-menu') !== null;
    if (isInMenu || this.#isTaken) return;
    this.#clickAt(this.#pointAt(event));
  }

  #clickAt(point: Point): void {
    const shape = this.#isOver || this.#blank ? undefined : this.#triggerAt(point);
    if (shape) {
      this.#screen.trigger(shape).catch(error => this.#handlers.failed(error));
      return;
    }
    const link = this.#isOver || this.#blank ? undefined : this.#linkAt(point);
    const waits = this.#slides[this.#current]?.transition?.advanceOnClick === false;
    if (link) this.#follow(link);
    else if (!this.#isAttended) return;
    else if (!waits || this.#screen.hasNext || this.#isOver || this.#blank) this.#step(1);
  }

  #step(by: number): void {
    if (this.#blank) {
      this.#toggleBlank(this.#blank);
      return;
    }
    if (this.#isOver) {
      if (by > 0) this.end();
      else {
        this.#isOver = false;
        this.#stand();
      }
      return;
    }
    if (by > 0 && this.#screen.hasNext) {
      this.#follows(this.#screen.next());
      return;
    }
    clearTimeout(this.#waiting);
    if (by < 0 && this.#screen.back()) {
      this.#follows(Promise.resolve());
      return;
    }
    const next = this.#nextSlide(by);
    const back = next === undefined && by > 0 ? this.#order.leave() : undefined;
    if (next !== undefined) {
      this.#order.step(by);
      this.#goTo(next, by < 0);
    } else if (back !== undefined) this.#goTo(back, true);
    else if (by > 0 && (this.#settings.loops || !this.#isAttended)) this.#beginAgain();
    else if (by > 0) {
      this.#isOver = true;
      this.#paint();
    }
  }

  #beginAgain(): void {
    this.#order.rewind();
    this.#goTo(this.#first);
  }

  /** Hidden slides are shown only to who asks for that very one. */
  get #first(): number {
    return this.#order.slides?.[0] ?? this.#slides.findIndex(slide => !slide.hidden);
  }

  get #last(): number {
    return this.#order.slides?.at(-1) ?? this.#slides.findLastIndex(slide => !slide.hidden);
  }

  #nextSlide(by: number): number | undefined {
    if (this.#order.slides) return this.#order.next(by);
    const slides = this.#slides;
    let next = this.#current + by;
    while (slides[next]?.hidden) next += by;
    return slides[next]?.index;
  }

  /** A slide to which a person goes back stands there at once, with all that has played on it. */
  #goTo(index: number, isBack = false): void {
    this.#isOver = false;
    const next = Math.max(0, Math.min(index, this.#slides.length - 1));
    if (next !== this.#current) this.#before = this.#current;
    this.#current = next;
    this.#order.shown(next);
    if (isBack) this.#stand();
    else this.#bring();
  }

  #linkAt(point: Point, scope?: LinkScope): SlideLink | undefined {
    const slide = this.#slides[this.#current];
    return slide && linkAt({ session: this.#session }, slide, point, scope);
  }

  /** The foremost shape under the pointer, when a click on it starts something. */
  #triggerAt(point: Point): SlideShape | undefined {
    const shape = this.#slides[this.#current]?.shapes.findLast(each => distanceTo(frameOf(each), point) <= 0);
    return shape && this.#screen.isTrigger(shape) ? shape : undefined;
  }

  #pointAt({ clientX, clientY }: MouseEvent): Point {
    const box = this.#screen.canvas.getBoundingClientRect();
    const scale = this.#session.deck.state().dimensions.width / box.width;
    return { x: (clientX - box.left) * scale, y: (clientY - box.top) * scale };
  }

  #follow(link: SlideLink): void {
    if (link.kind === 'url') this.#handlers.opens(link.url);
    else if (link.kind === 'slide') this.#goTo(link.slideIndex);
    else if (link.kind === 'customShow') this.#enter(link.showId);
    else if (link.kind === 'jump') {
      const jumps: Readonly<Record<string, () => void>> = {
        nextslide: () => this.#step(1),
        previousslide: () => this.#step(-1),
        firstslide: () => this.#goTo(this.#first),
        lastslide: () => this.#goTo(this.#last),
        lastslideviewed: () => this.#goTo(this.#before),
        endshow: () => this.end(),
      };
      jumps[link.jump]?.();
    }
  }

  /** Shows the slides of a custom show, then goes on from here. */
  #enter(id: number): void {
    const { customShows = [] } = this.#session.deck.state();
    const slides = customShows.find(show => show.id === id)?.slides ?? [];
    if (slides.length === 0) return;
    this.#order.enter(slides, this.#current);
    this.#goTo(slides[0]!);
  }

  /** Some links are followed by whoever only points at them: once, until the pointer has left them. */
  #pointed(event: PointerEvent): void {
    this.#showPointer();
    if (this.#ink.inHand) {
      if (this.#ink.move(this.#part, this.#pointAt(event))) this.#showInk();
      return;
    }
    const isShown = !this.#isOver && !this.#blank;
    const link = isShown ? this.#linkAt(this.#pointAt(event), 'hover') : undefined;
    if (link === this.#pointedLink) return;
    this.#pointedLink = link;
    if (link) this.#follow(link);
  }

  #showPointer(): void {
    clearTimeout(this.#resting);
    this.#element.style.cursor = this.#ink.inHand ? 'crosshair' : '';
    if (this.#ink.inHand || this.#element.querySelector('.popup-menu')) return;
    this.#resting = setTimeout(() => (this.#element.style.cursor = 'none'), pointerRestMs);
  }

  #showState(): void {
    this.#element.dataset.over = String(this.#isOver);
    this.#element.style.background = this.#blank ?? '#000';
    this.#screen.canvas.hidden = this.#isOver || this.#blank !== undefined;
    const blank = this.#blank ?? (this.#isOver ? '#000' : undefined);
    const text = this.#isOver ? this.#message.textContent : '';
    this.#audience?.tell({ kind: 'look', blank, text });
    const slides = this.#slides;
    const shown = slides[this.#current];
    const told = this.#isOver ? text : shown && !shown.stub ? toldInShow(shown, slides.length) : '';
    if (this.#told.textContent !== told) this.#told.textContent = told;
    this.#presenter?.show(slides[this.#current], slides.length);
    this.#showNext();
    this.#showInk();
  }

  /** Tells the presenter what the next click brings. */
  #showNext(): void {
    const isHere = this.#screen.slide === this.#slides[this.#current];
    const next = this.#slides[this.#nextSlide(1) ?? -1];
    this.#presenter?.showNext(isHere ? this.#screen.upcoming : undefined, next);
  }

  /** How much room the slide has. */
  #room() {
    const [width, height] = this.#presenter ? besideNotes : [1, 1];
    return { width: innerWidth * width, height: innerHeight * height };
  }

  /** Where there is another display, the slides fill that one, and this one shows the presenter what comes next. */
  async #begin(): Promise<void> {
    const { isExtended = false } = screen as Screen & { readonly isExtended?: boolean };
    const audience = isExtended ? await this.#openAudience() : undefined;
    if (this.#events.signal.aborted) {
      audience?.close();
      return;
    }
    if (audience) {
      this.#audience = audience;
      this.#screen.told = step => audience.tell(step);
      this.#screen.isSilent = true;
      this.#besideSlide();
    }
    this.#hasBegun = true;
    this.#bring();
  }

  #openAudience(): Promise<Audience | undefined> {
    return Audience.open(this.#session, {
      changed: () => this.#paint(),
      key: key => this.#press(key),
      click: (x, y) => {
        const { width, height } = this.#session.deck.state().dimensions;
        this.#clickAt({ x: x * width, y: y * height });
      },
      closed: () => this.#aloneAgain(),
    });
  }

  #besideSlide(): void {
    if (this.#presenter) return;
    this.#presenter = new PresenterView(this.#session, {
      step: by => this.#step(by),
      toggleBlack: () => this.#toggleBlank('#000'),
      end: () => this.end(),
    });
    this.#element.dataset.presenter = '';
    this.#element.append(this.#presenter.element);
  }

  /** The audience's display is gone: the show goes on here. */
  #aloneAgain(): void {
    this.#audience = undefined;
    this.#screen.told = () => {};
    this.#screen.isSilent = false;
    this.#presenter?.remove();
    this.#presenter = undefined;
    delete this.#element.dataset.presenter;
    if (!this.#events.signal.aborted) this.#paint();
  }

  /** Shows everything as it stands; what is just coming begins again. */
  #paint(): void {
    if (!this.#hasBegun) return;
    if (this.#awaits || this.#screen.isComing) {
      this.#bring();
      return;
    }
    this.#showState();
    const slide = this.#slides[this.#current];
    if (!slide || slide.stub) return;
    const placed = this.#screen.place(slide, () => this.#slides[this.#current] === slide);
    // The slide may have got another size.
    placed.then(() => this.#showInk()).catch(error => this.#handlers.failed(error));
  }

  /** Shows the slide as it stands; its time begins here. */
  #stand(): void {
    this.#paint();
    // A slide that comes has its time begin when it is there.
    if (!this.#awaits && !this.#screen.isComing) this.#follows(Promise.resolve());
  }

  /** Has the slide come as its transition says. */
  #bring(): void {
    this.#showState();
    const slide = this.#slides[this.#current];
    this.#awaits = slide?.stub === true;
    if (!slide || slide.stub) return;
    this.#follows(this.#screen.bring(slide, () => this.#slides[this.#current] === slide));
    // The next one is drawn while people look at this one.
    const next = this.#slides[this.#nextSlide(1) ?? -1];
    if (next && !next.stub) setTimeout(() => void this.#session.ready(next), 200);
  }

  /** What comes by itself, comes when everything before it has played. */
  #follows(playing: Promise<void>): void {
    clearTimeout(this.#waiting);
    const turn = ++this.#turn;
    const { advanceAfterMs } = this.#settings.isManual ? {} : (this.#slides[this.#current]?.transition ?? {});
    const goOn = () => {
      const isHalted = this.#blank !== undefined || this.#isOver || this.#events.signal.aborted;
      if (turn !== this.#turn || advanceAfterMs === undefined || isHalted) return;
      this.#waiting = setTimeout(() => this.#step(1), this.#screen.restMs(advanceAfterMs));
    };
    playing.then(goOn).catch(error => this.#handlers.failed(error));
  }
}
