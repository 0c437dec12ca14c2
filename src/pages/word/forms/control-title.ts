// The title of the content control that the caret stands in, above its frame.
import type { WordWriting } from '#pages/word/word-writing.ts';
import { framedControl } from './form-marks.ts';

const height = 16;

export class ControlTitle {
  readonly #view: WordWriting;
  readonly #element = document.createElement('div');

  constructor(view: WordWriting) {
    this.#view = view;
    this.#element.className = 'control-title';
    this.#element.hidden = true;
    view.pages.surface.overlay.append(this.#element);
  }

  /** Call again after zooming, and when the caret or the pages moved. */
  show(): void {
    const { pages, caretPage } = this.#view;
    const { info, boxes: [first] = [] } = framedControl(this.#view, caretPage) ?? {};
    const isHidden = !info?.title || !first;
    if (this.#element.hidden !== isHidden) this.#element.hidden = isHidden;
    if (isHidden) return;
    const { x, y } = pages.placed(caretPage, first);
    this.#element.textContent = info.title;
    const { zoom } = pages.surface;
    pages.surface.place(this.#element, { x, y: y - height / zoom, width: 0, height: height / zoom });
  }
}
