// What people say about the text under the mouse.
import { positionAt } from '#docx/layout/places/text-places.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { commentsAt, commentText } from './comment-places.ts';

/**
 * Each move of the mouse is turned into a place in the text, and the comments there into entries.
 * `#shown` holds what the card displays, so moving along the same comments doesn't build it again.
 */
export class CommentCard {
  readonly #view: WordView;
  readonly #element = document.createElement('div');
  #shown: readonly WordComment[] = [];

  constructor(view: WordView) {
    this.#view = view;
    this.#element.className = 'comment-card';
    this.#element.hidden = true;
    const { surface } = view.pages;
    surface.overlay.append(this.#element);
    // A pressed button means that somebody drags, perhaps to select text, and the card would be in
    // the way.
    surface.element.addEventListener('pointermove', event => {
      if (event.buttons === 0) this.#follow(surface.pointAt(event));
      else this.hide();
    });
    surface.element.addEventListener('pointerleave', () => this.hide());
  }

  /**
   * Forgetting the comments matters: otherwise they would count as shown already when the mouse
   * returns, and the card would stay hidden.
   */
  hide(): void {
    this.#shown = [];
    this.#element.hidden = true;
  }

  #follow(point: Point): void {
    const view = this.#view;
    if (view.session.document.model.comments.length === 0) return;
    const { page, x, y } = view.pages.pagePoint(point);
    const position = positionAt(view.pages.pages, page, { x, y }, view.stories.place);
    const place = position && view.wordPosition(position);
    // The caret's box at the nearest place. For a box at x 100 and y 50 that is 20 high, the mouse
    // must be between 48 and 72 down and less than 16 to either side.
    const box = position && view.pages.caret(position, page);
    // Beside the text the nearest place isn't meant.
    const isNear =
      box && point.y >= box.y - 2 && point.y <= box.y + box.height + 2 && Math.abs(point.x - box.x) < 16;
    const comments = place && isNear ? commentsAt(view, place) : [];
    if (comments.length === 0 || !box) {
      this.hide();
      return;
    }
    // The same comments in the same order leave the card where it first appeared.
    const isSame =
      comments.length === this.#shown.length && comments.every((each, at) => each === this.#shown[at]);
    if (isSame) return;
    this.#shown = comments;
    this.#element.replaceChildren(...comments.map(entryOf));
    this.#element.hidden = false;
    const { zoom } = view.pages.surface;
    // The box is in unzoomed units, the gap of 6 in pixels: at zoom 2, a box ending at 70 puts the
    // card at 146.
    this.#element.style.transform = `translate(${box.x * zoom}px, ${(box.y + box.height) * zoom + 6}px)`;
  }
}

function entryOf(comment: WordComment): HTMLElement {
  const entry = document.createElement('article');
  const author = document.createElement('strong');
  author.textContent = comment.author;
  const date = document.createElement('time');
  // A date that can't be parsed leaves the element empty instead of showing "Invalid Date".
  const written = comment.date ? new Date(comment.date) : undefined;
  if (written && !Number.isNaN(written.getTime()))
    date.textContent = written.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
  const text = document.createElement('p');
  text.textContent = commentText(comment);
  entry.dataset.answer = String(comment.parentId !== undefined);
  entry.append(author, date, text);
  return entry;
}
