// Shows how far long work is, once it takes longer than a moment, with a button that stops it.
import type { LongWork } from '#pages/sheet/worker/session/requests/long-work.ts';
import { tr } from '#types/tr.ts';

export class WorkBar {
  readonly element = document.createElement('div');
  readonly #label = document.createElement('span');
  readonly #bar = document.createElement('progress');
  readonly #stop = document.createElement('button');

  constructor(stop: () => void) {
    this.#stop.type = 'button';
    this.#stop.textContent = tr('Stop');
    this.#stop.addEventListener('click', stop);
    this.element.className = 'work-bar';
    this.element.role = 'status';
    this.element.hidden = true;
    this.element.append(this.#label, this.#bar, this.#stop);
  }

  show(work: LongWork | undefined): void {
    this.element.hidden = work === undefined;
    if (!work) return;
    this.#label.textContent = work.label;
    this.#bar.value = work.share;
    this.#stop.hidden = work.mustEnd === true;
  }
}
