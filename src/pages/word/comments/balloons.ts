// Beside the pages: what people say about the text, and what was deleted where the lines don't show it.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import type { RevisionMark, WordTextRun } from '#docx/model/run.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { removesText } from '#docx/views/markup-options.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { isChangeShown } from './change-places.ts';
import { commentNotes, shownComments } from './comment-places.ts';
import { entryOf, type ReviewNote } from './review-note.ts';

/**
 * One balloon before it has a place on the page: its notes, and the paragraph and offset they
 * belong to.
 */
interface Balloon {
  readonly notes: readonly ReviewNote[];
  readonly source: SourceRef;
  readonly offset: number;
}

/** Pixels beside a page at 100 %. */
const room = 268;
/**
 * It scales with the zoom beside the page, but is plain screen pixels between two balloons that
 * #settle puts below each other.
 */
const gap = 8;

/**
 * Draws the balloons as plain elements in one column on the overlay. An update collects them for
 * the pages in sight, compares them with what was drawn last, and only when something differs
 * builds all elements anew and then moves them apart.
 */
export class Balloons {
  readonly #view: WordView;
  readonly #column = document.createElement('div');
  #shown = '';
  /**
   * The animation frame that was asked for, or 0 when none is waiting.
   */
  #awaited = 0;

  constructor(view: WordView) {
    this.#view = view;
    this.#column.className = 'balloons';
    const { surface } = view.pages;
    surface.overlay.append(this.#column);
    surface.element.addEventListener('scroll', () => {
      // Many scroll events before the next frame lead to one update, as a second frame isn't
      // requested while one waits.
      this.#awaited ||= requestAnimationFrame(() => this.update());
    });
  }

  /** Shows the balloons of the pages in sight where they belong now. */
  update(): void {
    // Cleared before the early return below; otherwise scrolling would never ask for a frame
    // again.
    this.#awaited = 0;
    const { pages } = this.#view;
    const balloons =
      balloonRoom(this.#view) === 0 ? [] : pages.pagesInSight().flatMap(page => this.#on(page));
    // Only author and text of a note are compared, together with zoom and place. Whatever else a
    // note carries doesn't lead to a new drawing.
    const said = (notes: readonly ReviewNote[]) => notes.map(({ author, text }) => [author, text]);
    const shown = JSON.stringify([
      pages.surface.zoom,
      balloons.map(({ x, y, notes }) => [x, y, said(notes)]),
    ]);
    if (shown === this.#shown) return;
    this.#shown = shown;
    this.#column.style.fontSize = `${12 * pages.surface.zoom}px`;
    this.#column.replaceChildren(...balloons.map(each => this.#element(each)));
    // Comes last, because heights can be measured only when the elements are in the column with
    // their font size set.
    this.#settle(balloons.map(({ y }) => y));
  }

  #on(page: number): readonly (Balloon & { readonly x: number; readonly y: number })[] {
    const view = this.#view;
    const paper = view.pages.placed(page, { x: 0, y: 0, ...view.pages.pages.size(page) });
    return balloonsOf(view, pageLines(view.pages.pages.page(page))).flatMap(balloon => {
      const box = caretBox(view.pages.pages, { paragraph: balloon.source, offset: balloon.offset }, page);
      // A paragraph that runs over two pages is found on both. Its balloon goes only to the page
      // where its offset stands.
      if (box?.page !== page) return [];
      return [{ ...balloon, x: paper.x + paper.width + gap, y: view.pages.placed(page, box).y }];
    });
  }

  #element({ notes, source, offset, x }: Balloon & { readonly x: number }): HTMLElement {
    const view = this.#view;
    const { zoom } = view.pages.surface;
    const element = document.createElement('aside');
    element.style.left = `${x * zoom}px`;
    element.style.width = `${(room - 2 * gap) * zoom}px`;
    // The first note gives the colour. There is always one: balloonsOf drops comments without
    // notes, and a deletion brings its own.
    element.style.borderLeftColor = view.options.markup?.authorColor?.(notes[0]!.author) ?? '';
    element.append(...notes.map(entryOf));
    element.addEventListener('pointerdown', event => {
      // Keeps the browser from its own handling of the press, such as moving the focus, and keeps
      // listeners further out from seeing it. The caret is set here instead.
      event.preventDefault();
      event.stopPropagation();
      const place = view.wordPosition({ paragraph: source, offset });
      if (place) view.select(caretAt(place.paragraph, place.offset));
      view.focus();
    });
    return element;
  }

  /** Each stands beside its text, or below the one before it. */
  #settle(tops: readonly number[]): void {
    const { zoom } = this.#view.pages.surface;
    const elements = [...this.#column.children] as HTMLElement[];
    // All heights are read before any top is written, so the browser needn't lay out again for
    // each balloon.
    const heights = elements.map(({ offsetHeight }) => offsetHeight);
    let free = 0;
    for (const [at, element] of elements.entries()) {
      // With tops 100, 110 and 300 at zoom 1 and heights 40, 20 and 20, the first stands at 100
      // and ends, with its gap, at 148. The second moves down to 148, and the third keeps 300.
      const top = Math.max(tops[at]! * zoom, free);
      element.style.top = `${top}px`;
      free = top + heights[at]! + gap;
    }
  }
}

/** How much room the pages leave for balloons; none where there is nothing to say. */
export function balloonRoom({ options: { markup }, session }: WordView): number {
  if (markup?.view !== 'all') return 0;
  const hasComments = shownComments(session.document.model, markup).length > 0;
  // Deletions take up room as soon as the options ask for them, even if the document has none. An
  // `insertionsAndDeletions` that isn't set counts as on.
  return hasComments || (markup.deletionsInBalloons && markup.insertionsAndDeletions !== false) ? room : 0;
}

function balloonsOf(view: WordView, lines: readonly PageLine[]): readonly Balloon[] {
  const { document } = view.session;
  const told = new Set<string>();
  // Lines of one paragraph share its source, so a paragraph with several lines is looked at once.
  const sources = new Set(lines.map(({ placed }) => placed.paragraph.source));
  return [...sources].flatMap(source => {
    const index = source.part === document.story.part ? document.indexOf(source.address) : undefined;
    // Paragraphs outside the open story get no balloons here.
    if (index === undefined) return [];
    const runs = paragraphModel(document, index)?.runs ?? [];
    const marks = document.model.comments.length > 0 ? commentMarkers(document.paragraphs[index]!.node) : [];
    // A comment without a range has only its mark.
    const said = marks.flatMap(({ id, offset }) => {
      // A comment with several marks gets its balloon at the first of them.
      if (told.has(id)) return [];
      told.add(id);
      const notes = commentNotes(view, [id]);
      return notes.length > 0 ? [{ source, offset, notes }] : [];
    });
    const balloons = [...said, ...deletionsIn(view, runs).map(each => ({ source, ...each }))];
    // The sort keeps the order of equals: at the same offset, comments stand before deletions.
    return balloons.toSorted((one, other) => one.offset - other.offset);
  });
}

/** The deletions of a paragraph that its lines leave out; runs beside each other are one. */
function deletionsIn(
  { options: { markup } }: WordView,
  runs: readonly WordTextRun[],
): readonly Omit<Balloon, 'source'>[] {
  if (!markup?.deletionsInBalloons) return [];
  const found: { offset: number; text: string; readonly revision: RevisionMark }[] = [];
  // Where the last deletion taken up ends. No offset is -1, so the first run always starts an
  // entry.
  let end = -1;
  for (const { revision, text, source, numberingMarker } of runs) {
    // List numbers and runs without an offset have no place in the text that a balloon could point
    // to.
    if (!revision || !removesText(revision) || numberingMarker || source.offset === undefined) continue;
    if (!isChangeShown(markup, revision.author)) continue;
    const last = found.at(-1);
    // "ab" at offset 3 ends at 5, so "c" at 5 by the same author makes "abc" at 3; at 6 it would
    // start a balloon of its own. Dates aren't compared: the entry keeps the revision of its first
    // run.
    if (last && end === source.offset && last.revision.author === revision.author) last.text += text;
    else found.push({ offset: source.offset, text, revision });
    end = source.offset + text.length;
  }
  return found.map(({ offset, text, revision }) => {
    const { author, date } = revision;
    // U+FFFC stands in text for an object and can't be read, so a space takes its place.
    const said = tr('Deleted: {text}', { text: text.replaceAll('\uFFFC', ' ') });
    return { offset, notes: [{ of: revision, author, ...(date && { date }), text: said }] };
  });
}
