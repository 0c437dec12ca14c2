// Shows how far long work is, once it takes longer than a moment, with a button that stops it.
import type { LongWork } from '#pages/sheet/session/long-work.ts';
import { tr } from '#types/tr.ts';

export class WorkBar {
  readonly element = document.createElement('div');
  readonly #label = document.createElement('span');
  readonly #bar = document.createElement('progress');

  constructor(stop: () => void) {
    const button = document.createElement('button');
    button.type = 'button';
    button.textContent = tr('Stop');
    button.addEventListener('click', stop);
    this.element.className = 'work-bar';
    this.element.role = 'status';
    this.element.hidden = true;
    this.element.append(this.#label, this.#bar, button);
  }

  show(work: LongWork | undefined): void {
    this.element.hidden = work === undefined;
    if (!work) return;
    this.#label.textContent = work.label;
    this.#bar.value = work.share;
  }
}
