// What a presenter sees beside the slide: the next one, the notes, the time, and a few buttons.
import { region } from '#pages/shared/settings/settings.ts';
import type { DeckSession } from '#pages/slides/deck/deck-session.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

/** What the buttons do. */
export interface PresenterActions {
  /**
   * -1 goes back and 1 goes on.
   */
  step(by: number): void;
  toggleBlack(): void;
  end(): void;
}

const nextWidth = 420;

/**
 * The owner puts `element` into the page, calls `show` and `showNext` whenever the place in the
 * show changes, and `remove` at the end, without which the timer would go on.
 */
export class PresenterView {
  readonly element = document.createElement('div');
  readonly #session: DeckSession;
  readonly #title = document.createElement('h2');
  readonly #next = document.createElement('canvas');
  readonly #notes = document.createElement('div');
  readonly #place = document.createElement('span');
  readonly #passed = document.createElement('span');
  readonly #clock = document.createElement('span');
  /** What is to be drawn there now: a slide may take a while. */
  #drawn: OffscreenCanvas | Slide | undefined;
  readonly #begun = Date.now();
  readonly #ticking: ReturnType<typeof setInterval>;

  constructor(session: DeckSession, actions: PresenterActions) {
    this.#session = session;
    this.element.className = 'presenter-view';
    this.#notes.className = 'presenter-notes';
    // Lets the notes take the focus, so that long ones can be scrolled with the keys.
    this.#notes.tabIndex = 0;
    this.#notes.setAttribute('aria-label', tr('Notes'));
    this.#passed.title = tr('Time since the show began');
    const bar = document.createElement('div');
    bar.className = 'presenter-bar';
    bar.append(
      this.#passed,
      buttonOf(tr('Previous'), () => actions.step(-1)),
      this.#place,
      buttonOf(tr('Next'), () => actions.step(1)),
      buttonOf(tr('Black'), () => actions.toggleBlack()),
      buttonOf(tr('End Show'), () => actions.end()),
      this.#clock,
    );
    this.element.append(this.#title, this.#next, this.#notes, bar);
    // A click here isn't one on the slide, and the wheel scrolls the notes.
    for (const kind of ['click', 'wheel'])
      this.element.addEventListener(kind, event => event.stopPropagation(), { passive: true });
    // The interval first fires after a second, and the times would be empty until then.
    this.#tick();
    this.#ticking = setInterval(() => this.#tick(), 1000);
  }

  show(slide: Slide | undefined, count: number): void {
    // Empty notes get the message too, not only missing ones.
    this.#notes.textContent = slide?.notes?.text || tr('This slide has no notes.');
    // The element is used again for each slide, and would keep the place to which the last notes
    // were scrolled.
    this.#notes.scrollTop = 0;
    this.#place.textContent = tr('Slide {number} of {count}', { number: (slide?.index ?? 0) + 1, count });
  }

  /** What the next click brings on this slide, else the slide that comes then. */
  showNext(upcoming: OffscreenCanvas | undefined, next: Slide | undefined): void {
    this.#title.textContent = upcoming ? tr('Next Click') : tr('Next Slide');
    void this.#drawNext(upcoming ?? next);
  }

  remove(): void {
    clearInterval(this.#ticking);
    this.element.remove();
  }

  async #drawNext(next: OffscreenCanvas | Slide | undefined): Promise<void> {
    const canvas = this.#next;
    // Noted before anything is awaited: a later call puts its own picture here, and the check
    // below then drops the earlier slide that got ready too late.
    this.#drawn = next;
    const { width, height } = this.#session.deck.state().dimensions;
    // The canvas has as many pixels as the display needs for its width: for a slide 960 wide at a
    // ratio of 2, the scale is 840 / 960 = 0.875.
    const scale = (nextWidth * devicePixelRatio) / width;
    // Setting the size also clears a canvas, so after the last slide, or for a stub, it stays
    // empty.
    Object.assign(canvas, { width: Math.round(width * scale), height: Math.round(height * scale) });
    const context = canvas.getContext('2d')!;
    // The picture of the next click may have another size, and is stretched to this one.
    if (next instanceof OffscreenCanvas) context.drawImage(next, 0, 0, canvas.width, canvas.height);
    else if (next && !next.stub) {
      const ready = await this.#session.ready(next);
      if (this.#drawn === next) ready.paint(context, scale);
    }
  }

  #tick(): void {
    // Taken from the clock and not by counting ticks, which come late or are left out when the
    // page is busy. 3725 seconds show as 1:02:05.
    const seconds = Math.floor((Date.now() - this.#begun) / 1000);
    const two = (value: number) => String(value).padStart(2, '0');
    const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
    this.#passed.textContent = `${hours}:${two(minutes)}:${two(seconds % 60)}`;
    this.#clock.textContent = new Date().toLocaleTimeString(region(), { hour: 'numeric', minute: '2-digit' });
  }
}

function buttonOf(label: string, press: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  // Without a type, a button submits the form around it.
  button.type = 'button';
  button.textContent = label;
  button.addEventListener('click', press);
  return button;
}
