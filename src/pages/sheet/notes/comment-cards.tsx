// The card of a comment over the cells. It comes with the pointer and goes with it, or stays beside the active cell after
// a command.
import { CommentCard, NewCommentCard } from '#pages/shared/comments/comment-card.tsx';
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import { idOf } from '#pages/shared/comments/comment-editor.ts';
import { OverlayCards } from '#pages/shared/comments/overlay-cards.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';

/** With room beside it, in pixels. */
const cardWidth = 308;
/** So long the pointer may take on its way from the cell to the card. */
const patienceMs = 350;

interface OpenCard {
  readonly id: string;
  readonly at: Point;
  /** The cell beside which it stays, however the pointer moves. */
  readonly cell?: string;
}

export class CommentCards {
  readonly #cards: OverlayCards;
  readonly #desk: CommentDesk;
  #open: OpenCard | undefined;
  #beside: Point = { x: 0, y: 0 };
  #cell = '';
  #leaving: ReturnType<typeof setTimeout> | undefined;

  constructor(overlay: HTMLElement, desk: CommentDesk) {
    this.#desk = desk;
    this.#cards = new OverlayCards(overlay, 'cell-comment');
    this.#cards.element.addEventListener('pointerenter', () => clearTimeout(this.#leaving));
    this.#cards.element.addEventListener('pointerleave', () => this.hover(undefined));
    this.#cards.element.addEventListener('keydown', event => {
      if (event.key === 'Escape') this.#close();
    });
  }

  /** The comment under the pointer, which is at that point of the window; nothing where there is none. */
  hover(id: string | undefined, at?: Point): void {
    if (id !== undefined && id === this.#open?.id) {
      clearTimeout(this.#leaving);
      return;
    }
    if (id !== undefined && at && !this.#isBusy) {
      clearTimeout(this.#leaving);
      this.#open = { id, at: { x: at.x + 10, y: at.y + 6 } };
      this.#render();
      return;
    }
    if (!this.#open || this.#open.cell !== undefined) return;
    clearTimeout(this.#leaving);
    this.#leaving = setTimeout(() => {
      if (!this.#isBusy && this.#open?.cell === undefined) this.#close();
    }, patienceMs);
  }

  /** Shows the card beside the active cell until another one is selected. */
  open(id: string): void {
    this.#open = { id, at: this.#beside, cell: this.#cell };
    this.#render();
    setTimeout(() => this.#cards.element.querySelector('textarea')?.focus({ preventScroll: true }), 50);
  }

  /** Follows the workbook; `scale` is the number of device pixels for one of the page. */
  show({ front, row, column, box }: SheetState, scale: number): void {
    this.#cell = `${front} ${row} ${column}`;
    this.#beside = { x: (box.x + box.width) / scale + 6, y: box.y / scale };
    const open = this.#open;
    if (open?.cell !== undefined && open.cell !== this.#cell) this.#open = undefined;
    else if (open?.cell !== undefined) this.#open = { ...open, at: this.#beside };
    this.#render();
  }

  remove(): void {
    clearTimeout(this.#leaving);
    this.#cards.remove();
  }

  /** Somebody writes in it. */
  get #isBusy(): boolean {
    return this.#cards.element.contains(document.activeElement);
  }

  #close(): void {
    this.#open = undefined;
    this.#render();
  }

  #render(): void {
    const desk = this.#desk;
    const isNew = desk.pending !== undefined && desk.editor.showsCards;
    const open = this.#open;
    const discussion = open && desk.editor.discussions().find(each => idOf(each) === open.id);
    const at = isNew ? this.#beside : open?.at;
    const { element } = this.#cards;
    element.hidden = !at || (!isNew && !discussion);
    const room = element.closest('.grid-view')?.clientWidth ?? 0;
    if (at) element.style.translate = `${Math.max(0, Math.min(at.x, room - cardWidth))}px ${at.y}px`;
    this.#cards.show(
      isNew ? (
        <NewCommentCard desk={desk} />
      ) : (
        discussion && <CommentCard key={open!.id} desk={desk} discussion={discussion} />
      ),
    );
  }
}
