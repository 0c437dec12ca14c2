// What there is to say about the text under the mouse: who changed it, and where its link leads.
import { positionAt } from '#docx/layout/places/pointed-text.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { changesAt } from './change-places.ts';
import { linkNotes } from './link-note.ts';
import { entryOf, type ReviewNote } from './review-note.ts';

export class ReviewCard {
  readonly #view: WordRooms;
  readonly #element = document.createElement('div');
  #shown: readonly ReviewNote[] = [];

  constructor(view: WordRooms) {
    this.#view = view;
    this.#element.className = 'review-card';
    this.#element.hidden = true;
    const { surface } = view.pages;
    surface.overlay.append(this.#element);
    let last = { x: -1, y: -1 };
    surface.element.addEventListener('pointermove', event => {
      const { x, y } = event;
      // The browser also tells of a mouse that lies still while the text below it moves.
      if (x === last.x && y === last.y) return;
      last = { x, y };
      if (event.buttons === 0) this.#follow(surface.pointAt(event));
      else this.hide();
    });
    for (const event of ['pointerleave', 'pointerdown'])
      surface.element.addEventListener(event, () => this.hide());
    // Whoever types wants to see the text. Keys that are held while one clicks follow the link.
    const pressed = ({ key }: KeyboardEvent) => {
      if (!/^(?:Control|Meta|Shift|Alt)$/.test(key)) this.hide();
    };
    surface.element.addEventListener('keydown', pressed, { capture: true });
  }

  hide(): void {
    this.#shown = [];
    this.#element.hidden = true;
  }

  #follow(point: Point): void {
    const view = this.#view;
    const { page, x, y } = view.pages.pagePoint(point);
    const position = positionAt(view.pages.pages, page, { x, y }, view.stories.place);
    const place = position && view.wordPosition(position);
    const box = position && view.pages.caret(position, page);
    // Beside the text the nearest place isn't meant.
    const isNear =
      box && point.y >= box.y - 2 && point.y <= box.y + box.height + 2 && Math.abs(point.x - box.x) < 16;
    const notes = place && isNear ? [...changesAt(view, place), ...linkNotes(view, place)] : [];
    if (notes.length === 0 || !box) {
      this.hide();
      return;
    }
    const isSame =
      notes.length === this.#shown.length && notes.every((each, at) => each.of === this.#shown[at]!.of);
    if (isSame) return;
    this.#shown = notes;
    this.#element.replaceChildren(...notes.map(entryOf));
    this.#element.hidden = false;
    const { zoom } = view.pages.surface;
    this.#element.style.transform = `translate(${box.x * zoom}px, ${(box.y + box.height) * zoom + 6}px)`;
  }
}
