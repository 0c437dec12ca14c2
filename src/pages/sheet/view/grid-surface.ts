// The grid in the page: a canvas that the worker paints, its scroll bars, and what the pointer does over it.

import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { isDoubleClick } from '#pages/shared/surface/last-input.ts';
import { expectSize } from '#pages/sheet/link/expected-size.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { ObjectFrames } from '#pages/sheet/objects/object-frames.ts';
import type { SheetObjects } from '#pages/sheet/objects/sheet-objects.ts';
import type {
  ControlAnswer,
  HeaderPlace,
  PointerAnswer,
  PointerAt,
} from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { Box } from '#types/scene.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { SheetNote } from '#xlsx/read/notes.ts';
import { ScrollBar } from './scroll-bar.ts';

export interface GridHandlers {
  /** The elements of a selected chart. */
  readonly inner: InnerObjects;
  /** Whether a click names cells for the formula that is being typed. */
  picks(): boolean;
  /**
   * A click on the grid selects something else: `press` tells the sheet so, behind all that was typed before. An entry that
   * can't be taken stays open, and nothing is pressed.
   */
  leaving(press: () => Promise<void>): Promise<void>;
  /** Cells were named, with Ctrl in addition to others; the worker is about to tell how a formula calls them. */
  picked(reference: Promise<string | undefined>, adds: boolean): void;
  /** Keys are for the sheet again. */
  focus(): void;
  /** A double click on a cell. */
  opens(): void;
  /** A click on a filter button. */
  filters(place: Position): void;
  /** Ctrl and a click on a cell with a link, which is the active one then. */
  follows(): void;
  /** A click on the link of an object. */
  link(address: string): void;
  /** A click on a header or footer. */
  header(place: HeaderPlace): void;
  /** A click on a form control that the page has to go on with. */
  control(answer: ControlAnswer): void;
  /** Without commands, those for what is selected. */
  menu(x: number, y: number, commands?: readonly string[]): void;
  zoom(factor: number): void;
  /** The comment under the pointer, at that point of the window. */
  comment(id: string | undefined, at: Point): void;
  failed(error: unknown): void;
}

/** A press of the pointer: the sheet hears of it behind all that was typed before. */
interface Press {
  readonly event: PointerEvent;
  readonly picks: boolean;
  isTold: boolean;
  /** What the pointer did until then. */
  readonly behind: (() => void)[];
  /** Where the pointer was let go. */
  released?: PointerEvent;
  /** Done when the pointer is let go where it was pressed. */
  clicked?: () => void;
  /** Nobody hears of it. */
  drop?: () => void;
}

/** Whether the pointer was let go where it was pressed, as far as a hand can tell. */
const isClick = ({ event, released = event }: Press): boolean =>
  Math.hypot(event.clientX - released.clientX, event.clientY - released.clientY) < 5;

function whenClicked(press: Press, work: () => void): void {
  if (!press.released) press.clicked = work;
  else if (isClick(press)) work();
}

export class GridSurface {
  readonly element = document.createElement('div');
  readonly canvas: HTMLCanvasElement;
  /** Elements in here lie over the cells; they are placed in CSS pixels of the window. */
  readonly overlay = document.createElement('div');
  readonly #tip = document.createElement('div');
  readonly #note = document.createElement('div');
  readonly #client: SessionClient;
  readonly #handlers: GridHandlers;
  readonly #bars: { readonly level: ScrollBar; readonly upright: ScrollBar };
  readonly #resized: ResizeObserver;
  readonly #frames: ObjectFrames;
  #scale = 1;
  #last: PointerEvent | undefined;
  #pressed = false;
  #clicks = 1;
  #clicked: PointerEvent | undefined;
  #asking = false;
  /** The last place of the pointer that the sheet heard of. */
  #told: PointerEvent | undefined;
  /** Settles when the last press is answered. */
  #down: Promise<void> = Promise.resolve();
  #following: AbortController | undefined;
  #dragging = 0;

  constructor(client: SessionClient, objects: SheetObjects, handlers: GridHandlers) {
    this.#client = client;
    this.canvas = client.canvas;
    this.#handlers = handlers;
    this.element.className = 'grid-surface';
    this.overlay.className = 'grid-overlay';
    this.#tip.className = 'grid-tip';
    this.#tip.hidden = this.#note.hidden = true;
    this.#note.className = 'grid-note';
    const scroll = (x: number | undefined, y: number | undefined) => {
      const state = client.state.state();
      if (!state) return;
      const place = [
        x === undefined ? state.scroll.x : x * this.#scale,
        y === undefined ? state.scroll.y : y * this.#scale,
      ] as const;
      client.run('scrollTo', ...place).catch(handlers.failed);
    };
    this.#bars = {
      level: new ScrollBar(true, place => scroll(place, undefined)),
      upright: new ScrollBar(false, place => scroll(undefined, place)),
    };
    const view = document.createElement('div');
    view.className = 'grid-view';
    view.append(this.canvas, this.overlay, this.#tip, this.#note);
    this.element.append(view, this.#bars.upright.element, this.#bars.level.element);
    this.#frames = new ObjectFrames({
      overlay: this.overlay,
      client,
      objects,
      inner: handlers.inner,
      focus: () => handlers.focus(),
      scale: () => this.#scale,
      failed: error => handlers.failed(error),
    });
    this.#resized = new ResizeObserver(([entry]) => this.#resize(entry));
    this.#listen(view);
  }

  /** Once the worker has the canvas. */
  start(): void {
    this.#resized.observe(this.canvas, { box: 'device-pixel-content-box' });
  }

  remove(): void {
    this.#resized.disconnect();
    cancelAnimationFrame(this.#dragging);
    this.element.remove();
  }

  get scale(): number {
    return this.#scale;
  }

  /** Settles when the sheet has heard what the last press did, however busy its worker is. */
  get pressed(): Promise<void> {
    return this.#down;
  }

  /** A box of the window in CSS pixels. */
  pageBox({ x, y, width, height }: Box): Box {
    const scale = this.#scale;
    return { x: x / scale, y: y / scale, width: width / scale, height: height / scale };
  }

  /** A box of the window, given in device pixels, on the page. */
  clientBox({ x, y, width, height }: Box): DOMRect {
    const { left, top } = this.canvas.getBoundingClientRect();
    const scale = this.#scale;
    return new DOMRect(left + x / scale, top + y / scale, width / scale, height / scale);
  }

  show(state: SheetState): void {
    const { scroll, extent } = state;
    this.#frames.show(state);
    this.#bars.level.show(extent.x / this.#scale, scroll.x / this.#scale, state.view.rightToLeft);
    this.#bars.upright.show(extent.y / this.#scale, scroll.y / this.#scale);
  }

  #listen(view: HTMLElement): void {
    // Whoever typed something in between clicks anew.
    view.addEventListener(
      'keydown',
      ({ key }) => {
        if (!/^(?:Shift|Control|Alt|Meta)$/.test(key)) this.#clicked = undefined;
      },
      { capture: true },
    );
    view.addEventListener('pointerdown', event => {
      this.#down = this.#press(event);
    });
    view.addEventListener('pointermove', event => {
      this.#last = event;
      if (!this.#pressed && event.target === this.canvas) void this.#move(event);
    });
    view.addEventListener('pointerleave', () => {
      this.#tip.hidden = this.#note.hidden = true;
    });
    view.addEventListener('contextmenu', event => {
      event.preventDefault();
      // What was pressed is selected first: the menu is for it.
      void this.#down
        .then(() => this.#frames.point(event))
        .then(() => this.#handlers.menu(event.clientX, event.clientY));
    });
    view.addEventListener('wheel', event => this.#wheel(event), { passive: false });
  }

  #wheel(event: WheelEvent): void {
    event.preventDefault();
    if (event.ctrlKey || event.metaKey) {
      this.#handlers.zoom(Math.exp(-event.deltaY / 300));
      return;
    }
    const unit = event.deltaMode === 1 ? 20 : 1;
    const [x, y] = event.shiftKey && !event.deltaX ? [event.deltaY, 0] : [event.deltaX, event.deltaY];
    const { left, top } = this.canvas.getBoundingClientRect();
    void this.#scrollBy(x * unit, y * unit, { x: event.clientX - left, y: event.clientY - top });
  }

  /** In CSS pixels of the window, to the right and down. */
  #scrollBy(x: number, y: number, at?: { readonly x: number; readonly y: number }): Promise<void> {
    const side = this.#client.state.state()?.view.rightToLeft ? -1 : 1;
    const under = at && { x: at.x * this.#scale, y: at.y * this.#scale };
    return this.#client.run('scrollBy', x * side * this.#scale, y * this.#scale, under);
  }

  async #press(event: PointerEvent): Promise<void> {
    if (event.target !== this.canvas || event.button === 1) return;
    event.preventDefault();
    this.#last = event;
    this.#count(event);
    const picks = event.button === 0 && this.#handlers.picks();
    const press: Press = { event, picks, isTold: false, behind: [] };
    if (event.button === 0) this.#follow(press);
    const tell = async () => {
      const answer = this.#ask('down', event, picks);
      press.isTold = true;
      for (const next of press.behind) next();
      this.#answer(await answer, press);
    };
    await (picks ? tell() : this.#handlers.leaving(tell));
    if (!press.isTold) press.drop?.();
  }

  #count(event: PointerEvent): void {
    const isSecond = isDoubleClick(this.#clicked, event);
    this.#clicks = isSecond ? 2 : 1;
    this.#clicked = isSecond ? undefined : event;
  }

  /** Until the button is let go; near the edge, the sheet moves below the pointer. */
  #follow(press: Press): void {
    const { event: start, picks } = press;
    const events = new AbortController();
    this.#following = events;
    this.#pressed = true;
    const end = (cancelled: boolean) => {
      this.#letGo();
      this.#tip.hidden = true;
      const last = this.#last!;
      const tell = () => {
        // However quick the pointer was, it goes as far as it was let go.
        if (!cancelled && !isAtSamePlace(last, this.#told!)) void this.#ask('move', last, picks);
        this.#client.ask('release', [cancelled]).catch(error => this.#handlers.failed(error));
      };
      if (press.isTold) tell();
      else press.behind.push(tell);
    };
    press.drop = () => {
      if (!events.signal.aborted) this.#letGo();
    };
    const step = () => {
      this.#scrollAtEdge();
      if (this.#last !== start && !this.#asking && press.isTold) void this.#move(this.#last!, picks);
      this.#dragging = requestAnimationFrame(step);
    };
    this.#dragging = requestAnimationFrame(step);
    const options = { signal: events.signal, capture: true };
    addEventListener('pointermove', event => (this.#last = event), options);
    const release = (event: PointerEvent) => {
      press.released = this.#last = event;
      end(false);
      if (press.clicked && isClick(press)) press.clicked();
    };
    addEventListener('pointerup', release, options);
    addEventListener('pointercancel', () => end(true), options);
  }

  #letGo(): void {
    this.#following?.abort();
    this.#pressed = false;
    cancelAnimationFrame(this.#dragging);
  }

  #scrollAtEdge(): void {
    const view = this.canvas.getBoundingClientRect();
    const { clientX, clientY } = this.#last!;
    const headings = this.#client.state.state()?.headings ?? { width: 0, height: 0 };
    const pull = (at: number, from: number, to: number) => Math.min(0, at - from) + Math.max(0, at - to);
    const x = pull(clientX, view.left + (clientX < view.left ? headings.width / this.#scale : 0), view.right);
    const y = pull(clientY, view.top, view.bottom);
    if (x || y) void this.#scrollBy(x, y);
  }

  async #move(event: PointerEvent, picks = false): Promise<void> {
    if (this.#asking) return;
    this.#answer(await this.#ask('move', event, picks));
  }

  async #ask(phase: 'down' | 'move', event: PointerEvent, picks: boolean) {
    this.#asking = true;
    this.#told = event;
    try {
      const answer = this.#client.ask('pointer', [phase, this.#placed(event, picks)]);
      if (picks)
        this.#handlers.picked(
          answer.then(
            told => told?.reference,
            () => undefined,
          ),
          phase === 'down' && (event.ctrlKey || event.metaKey),
        );
      return await answer;
    } catch (error) {
      this.#handlers.failed(error);
      return undefined;
    } finally {
      this.#asking = false;
    }
  }

  #answer(answer: PointerAnswer | undefined, press?: Press): void {
    if (!answer) return;
    this.canvas.style.cursor = answer.cursor;
    if (answer.opens) this.#handlers.opens();
    if (answer.follows) this.#handlers.follows();
    if (answer.menu && press) this.#handlers.menu(press.event.clientX, press.event.clientY, answer.menu);
    const { object, afterClick, link } = answer;
    const select = () => {
      if (link) this.#handlers.link(link);
      else if (afterClick) this.#client.run('selectObjects', afterClick).catch(this.#handlers.failed);
    };
    // What a menu is about stays chosen within its object.
    if (object && press && press.event.button !== 2) {
      // The pointer may have pulled the object meanwhile, let it go, and pressed something else.
      const { event, released } = press;
      const isHeld = this.#pressed && !released;
      if (isHeld) this.#letGo();
      if (isHeld || released) this.#frames.startMove(event, select, released ?? this.#last!);
      else this.#frames.click(event, select);
    }
    const { filters } = answer;
    if (link && press && !object) whenClicked(press, select);
    // The end of the click would close a menu that opens before.
    if (filters && press) whenClicked(press, () => this.#handlers.filters(filters));
    if (answer.header) this.#handlers.header(answer.header);
    if (answer.control) this.#handlers.control(answer.control);
    this.#tip.hidden = answer.tip === undefined;
    this.#showNote(answer.note);
    if (answer.tip && this.#last) {
      const view = this.canvas.getBoundingClientRect();
      this.#tip.textContent = answer.tip;
      this.#tip.style.translate = `${this.#last.clientX - view.left + 12}px ${this.#last.clientY - view.top + 16}px`;
    }
  }

  #showNote(note: SheetNote | undefined): void {
    const view = this.canvas.getBoundingClientRect();
    const { clientX = 0, clientY = 0 } = this.#last ?? {};
    const at = { x: clientX - view.left, y: clientY - view.top };
    this.#handlers.comment(note?.threaded ? note.entries[0].id : undefined, at);
    this.#note.hidden = !note || note.threaded;
    if (!note || note.threaded) return;
    this.#note.replaceChildren(
      ...note.entries.flatMap(({ author, text }) => {
        const name = document.createElement('b');
        // Notes mostly begin with the name of who wrote them.
        name.textContent = text.trimStart().startsWith(author) ? '' : author;
        const words = document.createElement('p');
        words.textContent = text.trim();
        return name.textContent ? [name, words] : [words];
      }),
    );
    this.#note.style.translate = `${at.x + 18}px ${at.y + 10}px`;
  }

  #placed(event: PointerEvent, picks: boolean): PointerAt {
    const view = this.canvas.getBoundingClientRect();
    return {
      x: (event.clientX - view.left) * this.#scale,
      y: (event.clientY - view.top) * this.#scale,
      shift: event.shiftKey,
      control: event.ctrlKey || event.metaKey,
      clicks: this.#clicks,
      menu: event.button === 2,
      picks,
    };
  }

  #resize({ contentRect, devicePixelContentBoxSize: [pixels] }: ResizeObserverEntry): void {
    const { width, height } = contentRect;
    if (width === 0 || height === 0) return;
    this.#scale =
      Math.abs(pixels.inlineSize - width * devicePixelRatio) < 2
        ? devicePixelRatio
        : pixels.inlineSize / width;
    const size = { width: pixels.inlineSize, height: pixels.blockSize, scale: this.#scale };
    expectSize(size);
    this.#client.ask('resize', [size]).catch(error => this.#handlers.failed(error));
  }
}

const isAtSamePlace = (one: PointerEvent, other: PointerEvent): boolean =>
  one.clientX === other.clientX && one.clientY === other.clientY;
