// Types into what is chosen within a selected object, such as the title of a chart, in a field that lies over it.
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';

export interface InnerText {
  readonly value: string;
  /** The height of its letters, as a fraction of the object's height. */
  readonly size: number;
  take(value: string): void;
}

export class InnerTextField {
  readonly #surface: ObjectSurface;
  readonly #element = document.createElement('textarea');
  #open: InnerText | undefined;
  /** Where the keyboard goes on afterwards. */
  #before: Element | null = null;

  constructor(surface: ObjectSurface) {
    this.#surface = surface;
    const element = this.#element;
    element.className = 'inner-text';
    element.ariaLabel = tr('Text');
    element.dataset.beside = '';
    element.addEventListener('blur', () => this.#take());
    for (const type of ['pointerdown', 'mousedown', 'contextmenu', 'wheel', 'copy', 'cut', 'paste'])
      element.addEventListener(type, event => event.stopPropagation());
    element.addEventListener('keydown', event => {
      const leaves = isForWindow(event);
      if (!leaves) event.stopPropagation();
      const ends = event.key === 'Escape' || (event.key === 'Enter' && !event.shiftKey);
      if (event.isComposing || !(leaves || ends)) return;
      if (!leaves) event.preventDefault();
      this.#element.blur();
      if (this.#before instanceof HTMLElement) this.#before.focus({ preventScroll: true });
    });
  }

  /** `typed` takes the place of what the text says; `height` is that of the object on the surface. */
  open(text: InnerText, frame: ObjectFrame, height: number, typed?: string): void {
    const element = this.#element;
    const { overlay } = this.#surface;
    this.#open = text;
    this.#before = document.activeElement;
    overlay.append(element);
    this.#surface.place(element, { ...frame, x: frame.x + frame.width / 2 });
    const { style } = element;
    // It grows with its text, around the middle of the frame.
    const zoom = parseFloat(style.height) / frame.height;
    style.transform += ' translateX(-50%)';
    style.minWidth = style.width;
    style.width = style.height = '';
    style.fontSize = `${text.size * height * zoom}px`;
    element.value = typed ?? text.value;
    element.focus({ preventScroll: true });
    if (typed === undefined) element.select();
  }

  #take(): void {
    const open = this.#open;
    if (!open) return;
    this.#open = undefined;
    this.#element.remove();
    const { value } = this.#element;
    if (value !== open.value) open.take(value);
  }
}
