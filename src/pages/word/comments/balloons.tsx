// The column beside the pages. Each balloon stands at the height of its text, or below the one before it.
import { useEffect, useLayoutEffect, useRef } from 'react';
import { caretAt } from '#docx/edit/document/positions.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import { CommentCard, NewCommentCard } from '#pages/shared/comments/comment-card.tsx';
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import { type Discussion, idOf } from '#pages/shared/comments/comment-editor.ts';
import { OverlayCards } from '#pages/shared/comments/overlay-cards.ts';
import { shownDate } from '#pages/shared/comments/shown-date.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { type Balloon, balloonColumn, balloonRoom, balloonsOn } from './balloon-places.ts';
import { shownComments } from './comment-places.ts';
import type { ReviewNote } from './review-note.ts';

/**
 * Scaled with the zoom beside the page, but plain screen pixels between cards below each other.
 */
const gap = 8;

/**
 * A balloon with its place, in page units that the column multiplies by the zoom. `key` lets React
 * keep a card, and what is being typed in it, when others come or go. `says` is a discussion, a
 * deletion with the way to its text, or the card for a comment not yet made.
 */
interface ShownBalloon {
  readonly key: string;
  readonly x: number;
  readonly y: number;
  readonly color: string;
  readonly says:
    | { readonly discussion: Discussion }
    | { readonly change: ReviewNote; readonly go: () => void }
    | 'new';
}

/**
 * Keeps the cards beside the pages up to date. An update asks balloonsOn for each page in sight,
 * turns text positions into places, and hands the list to BalloonColumn, which moves overlapping
 * cards apart once their heights are known.
 */
export class Balloons {
  readonly #view: WordWriting;
  readonly #cards: OverlayCards;
  #shown = '';
  #awaited = 0;

  constructor(view: WordWriting) {
    this.#view = view;
    const { surface } = view.pages;
    this.#cards = new OverlayCards(surface.overlay, 'balloons');
    surface.element.addEventListener('scroll', () => {
      // While a frame is waiting, further scrolling doesn't ask for another.
      this.#awaited ||= requestAnimationFrame(() => this.update());
    });
    // Both events bubble, so listening on the overlay also covers fields in cards that are drawn
    // later.
    for (const kind of ['focusin', 'input'] as const)
      surface.overlay.addEventListener(kind, ({ target }) => this.#reveal(target as Element));
  }

  /** Shows the balloons of the pages in sight where they belong now. */
  update(): void {
    this.#awaited = 0;
    const view = this.#view;
    const { zoom } = view.pages.surface;
    // New for each update but shared by its pages: what stands beside one page isn't repeated
    // beside the next, and each update starts afresh.
    const told = new Set<string>();
    const balloons =
      balloonRoom(view) === 0 ? [] : view.pages.pagesInSight().flatMap(page => this.#on(page, told));
    const selected = balloons.length > 0 && view.comments.editor.selected();
    // JSON leaves functions out, so the `go` made anew in each update doesn't count as a change.
    // The selected discussion and the begun new comment are included because the cards have to be
    // drawn again when they change, even if no balloon moves.
    const shown = JSON.stringify([zoom, selected, view.comments.begun.has('new'), balloons]);
    if (shown === this.#shown) return;
    this.#shown = shown;
    this.#cards.show(<BalloonColumn desk={view.comments} balloons={balloons} zoom={zoom} />);
  }

  close(): void {
    // Without this, a frame still waiting would draw the cards again after they are removed.
    cancelAnimationFrame(this.#awaited);
    this.#cards.remove();
  }

  #on(page: number, told: Set<string>): readonly ShownBalloon[] {
    const view = this.#view;
    const paper = view.pages.placed(page, { x: 0, y: 0, ...view.pages.pages.size(page) });
    const place = ({ at, author }: Pick<Balloon, 'at' | 'author'>) => {
      const box = caretBox(view.pages.pages, at, page);
      // The text may stand on another page or have no place at all; then there is no balloon here.
      if (box?.page !== page) return undefined;
      const color = view.options.markup?.authorColor?.(author) ?? '';
      return { x: paper.x + paper.width + gap, y: view.pages.placed(page, box).y, color };
    };
    const discussions = new Map(view.comments.editor.discussions().map(each => [idOf(each), each]));
    const { markup } = view.options;
    // When cards are off, the list is empty and only deletions get balloons.
    const comments = view.commentEditor.showsCards ? shownComments(view.session.document.model, markup) : [];
    const found = balloonsOn(view.commented, page, comments, told).flatMap(
      (balloon): readonly ShownBalloon[] => {
        const placed = place(balloon);
        if (!placed) return [];
        const { at, says } = balloon;
        if ('change' in says) {
          const { address } = at.paragraph;
          const key = `${address} ${at.offset} ${says.change.text}`;
          return [{ ...placed, key, says: { change: says.change, go: () => this.#go(balloon) } }];
        }
        const discussion = discussions.get(says.comment);
        // A comment for which the editor has no discussion is left out.
        return discussion ? [{ ...placed, key: says.comment, says: { discussion } }] : [];
      },
    );
    const { pendingPlace } = view.commentEditor;
    const isHere = view.comments.pending && view.commentEditor.showsCards;
    const pending = isHere && pendingPlace && !told.has('new');
    const placed = pending ? place({ at: pendingPlace, author: userName() }) : undefined;
    // Marked only once it has a place. If the text isn't on this page, the next page in sight can
    // still take the card.
    if (placed) told.add('new');
    const all = placed ? [...found, { ...placed, key: 'new', says: 'new' as const }] : found;
    // Headers, notes and columns of text come in an order of their own.
    return all.toSorted((one, other) => one.y - other.y);
  }

  /** Brings a whole card into sight: its buttons stand below the field in which somebody writes. */
  #reveal(field: Element): void {
    // Other fields and buttons in a card don't scroll the page.
    const card = field.matches('textarea') && field.closest<HTMLElement>('.balloon');
    if (!card) return;
    const { surface } = this.#view.pages;
    // It gets its place only when all of them are laid out.
    requestAnimationFrame(() => {
      const { zoom } = surface;
      // Offsets of elements are in zoomed pixels, while reveal is given page units: an offsetTop
      // of 300 at zoom 1.5 becomes 200.
      const [x, y] = [card.offsetLeft / zoom, card.offsetTop / zoom];
      surface.reveal({ x, y, width: card.offsetWidth / zoom, height: card.offsetHeight / zoom }, gap);
    });
  }

  #go({ at }: Balloon): void {
    const place = this.#view.wordPosition(at);
    // Not every position can be turned into one for the caret. Then the selection stays and only
    // the focus returns to the text.
    if (place) this.#view.select(caretAt(place.paragraph, place.offset));
    this.#view.focus();
  }
}

interface BalloonColumnProps {
  readonly desk: CommentDesk;
  readonly balloons: readonly ShownBalloon[];
  readonly zoom: number;
}

/**
 * Draws one element for each balloon, in the order of the list, and sets their tops afterwards
 * from measured heights.
 */
function BalloonColumn({ desk, balloons, zoom }: BalloonColumnProps) {
  const column = useRef<HTMLDivElement>(null);
  const settle = () => {
    let free = 0;
    const elements = [...column.current!.children] as HTMLElement[];
    const heights = elements.map(({ offsetHeight }) => offsetHeight);
    for (const [at, element] of elements.entries()) {
      // Elements and balloons are matched by index, so each balloon must give exactly one child.
      // With y 50 and 60 at zoom 2 and a first height of 30, the first stands at 100 and the
      // second at 138 instead of 120.
      const top = Math.max(balloons[at]!.y * zoom, free);
      element.style.top = `${top}px`;
      free = top + heights[at]! + gap;
    }
  };
  // Runs after every render and before the browser paints, so cards aren't seen at places that are
  // not final.
  useLayoutEffect(settle);
  // A card grows while somebody writes in it.
  useEffect(() => {
    // Made anew after each render, because the cards may be others and `settle` must use the
    // balloons and zoom of that render. The old observer is disconnected first.
    const grown = new ResizeObserver(settle);
    for (const element of column.current!.children) grown.observe(element);
    return () => grown.disconnect();
  });
  return (
    <div ref={column} style={{ fontSize: 12 * zoom }}>
      {balloons.map(({ key, x, color, says }) => (
        <aside
          key={key}
          className="balloon"
          style={{ left: x * zoom, width: (balloonColumn - 2 * gap) * zoom, borderLeftColor: color }}
        >
          {says === 'new' ? (
            <NewCommentCard desk={desk} />
          ) : 'discussion' in says ? (
            <CommentCard desk={desk} discussion={says.discussion} />
          ) : (
            <ChangeNote {...says} />
          )}
        </aside>
      ))}
    </div>
  );
}

/**
 * The whole note is a button, so keys as well as the mouse can lead to the place of the deletion.
 */
function ChangeNote({ change, go }: { readonly change: ReviewNote; readonly go: () => void }) {
  return (
    <button type="button" className="balloon-change" onClick={go}>
      <strong>{change.author}</strong>
      <time>{shownDate(change.date)}</time>
      <p>{change.text}</p>
    </button>
  );
}
