// Cards over a document that is drawn. Clicks and keys in them are their own, but for those of the window, such as Save.
import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';

const own = ['pointerdown', 'mousedown', 'contextmenu', 'dblclick', 'pointermove', 'paste', 'copy', 'cut'];

export class OverlayCards {
  readonly element = document.createElement('div');
  readonly #root: Root;
  #isGone = false;

  /** `overlay` moves with the document. */
  constructor(overlay: HTMLElement, look: string) {
    this.element.className = look;
    this.#root = createRoot(this.element);
    // React hears events here, too, and earlier.
    for (const type of own) this.element.addEventListener(type, event => event.stopPropagation());
    overlay.append(this.element);
  }

  /** News of the document may still come when it is closed. */
  show(cards: ReactNode): void {
    if (!this.#isGone) this.#root.render(cards);
  }

  /** For good: the document is closed. */
  remove(): void {
    // Closing may come from a component that React is just drawing.
    setTimeout(() => this.#root.unmount());
    this.element.remove();
    this.#isGone = true;
  }
}
