// Letters and keys for the slide in front. Those that come before an inserted shape or slide is there are for what it
// brings.
import { pressShapeKey } from '#pages/slides/shapes/shape-keys.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { waitingPlaceholder } from './next-placeholder.ts';
import { TextKeys } from './text-keys.ts';
import { holdsText } from './text-target.ts';

export class SlideKeys {
  readonly #view: SlidesView;
  readonly #text: TextKeys;
  /** Settles when what was inserted can be typed into. */
  #arriving: Promise<void> | undefined;

  constructor(view: SlidesView) {
    this.#view = view;
    this.#text = new TextKeys(view);
  }

  /** Whether something that was inserted is on its way, and letters wait for it. */
  get isWaiting(): boolean {
    return this.#arriving !== undefined;
  }

  /** Letters and keys that come before the work is done are for what it brings. */
  async waitFor(work: Promise<void>): Promise<void> {
    // What is typed arrives even if the work fails.
    const arriving = Promise.allSettled([work]).then(() => {
      if (this.#arriving === arriving) this.#arriving = undefined;
    });
    this.#arriving = arriving;
    await work;
  }

  /** Typing with a selected shape writes its text anew. */
  insert(text: string): void {
    if (this.#arriving) {
      void this.#arriving.then(() => this.insert(text));
      return;
    }
    const view = this.#view;
    const [shape = waitingPlaceholder(view), ...others] = view.selected;
    if (!view.selection.text) {
      if (!shape || others.length > 0 || !holdsText({ shape })) return;
      view.openText({ shape });
    }
    view.typing.insert(text);
  }

  /** `true` when the key was meant for the slide. */
  press(event: KeyboardEvent): boolean {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    // Letters come as text.
    const isNamed = event.key.length > 1 && (!isShortcut || event.key === 'Enter');
    if (this.#arriving && isNamed) {
      void this.#arriving.then(() => this.press(event));
      return true;
    }
    const { painter, typing } = this.#view;
    if (painter.isOn && event.key === 'Escape') {
      painter.toggle();
      return true;
    }
    const { open } = typing;
    return open ? this.#text.press(event, open) : pressShapeKey(this.#view, event);
  }
}
