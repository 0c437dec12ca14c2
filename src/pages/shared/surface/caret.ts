// The blinking caret of a document drawn on a canvas.
import type { Box } from '#types/scene.ts';
import type { CanvasSurface } from './canvas-surface.ts';

interface CaretLook {
  readonly tilt?: number;
  readonly turn?: number;
}

/** Seen for half a second, gone for another. */
const blinking = [{ opacity: 1, easing: 'steps(1)' }, { opacity: 0, easing: 'steps(1)' }, { opacity: 0 }];

type CaretSurface = Pick<CanvasSurface, 'overlay' | 'place' | 'zoom'>;

export class Caret {
  readonly #surface: CaretSurface;
  readonly #element = document.createElement('div');
  /** One for good: a new one for each letter would stay with the browser until somebody stops typing. */
  readonly #blinking: Animation;
  readonly #input: HTMLElement;
  /** Where it stands, and how it looks there. */
  #place = '';

  /** `input` is the text field that follows the caret. */
  constructor(surface: CaretSurface, input: HTMLElement) {
    this.#surface = surface;
    this.#input = input;
    this.#element.className = 'caret';
    this.#element.hidden = true;
    surface.overlay.append(this.#element, input);
    this.#blinking = this.#element.animate(blinking, {
      duration: 1060,
      iterations: Number.POSITIVE_INFINITY,
    });
    this.#blinking.pause();
  }

  /**
   * A caret that moves is solid for a moment, so that the eye can follow it. `tilt` is that of italic text, `turn` that
   * of the whole text around the caret's top, in degrees.
   */
  show({ x, y, height }: Box, { tilt = 0, turn = 0 }: CaretLook = {}): void {
    const element = this.#element;
    const place = [x, y, height, tilt, turn, this.#surface.zoom].join();
    const moved = place !== this.#place;
    if (element.hidden) {
      element.hidden = false;
      this.#blinking.play();
    }
    if (!moved) return;
    this.#place = place;
    this.#surface.place(this.#input, { x, y, width: 1, height });
    this.#surface.place(element, { x, y, width: 0, height });
    element.style.transform += turn ? ` rotate(${turn}deg)` : ` skewX(${-tilt}deg)`;
    element.style.transformOrigin = turn ? '0 0' : '';
    this.#blinking.currentTime = 0;
  }

  hide(): void {
    // Browsers work out the styles of what is hidden once more.
    if (this.#element.hidden) return;
    this.#element.hidden = true;
    this.#blinking.pause();
  }
}
