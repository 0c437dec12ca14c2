// Find and replace in the texts of all slides.
import { emptyQuery, type FindQuery, type FindState, findAll } from '#pages/shared/find-state.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { diagramOf } from './shapes/frames.ts';
import type { SlidesView } from './slides-view.ts';
import { replaceText } from './typing/edit-lines.ts';
import type { TextRange } from './typing/text-range.ts';
import { type CellPlace, linesOf, type TextTarget, writtenText } from './typing/text-target.ts';

/**
 * A hit is kept as a slide index, a shape id and text positions, not as objects of the deck. It
 * therefore holds for the deck that was searched, and #refresh builds the list anew for another.
 */
interface Match {
  readonly slide: number;
  readonly shape: number;
  readonly cell?: CellPlace | undefined;
  readonly range: TextRange;
}

/**
 * A table gives one target for each cell, row by row; a shape with neither table data nor text
 * lines gives none. This order becomes the order of the matches, and so the way that stepping
 * takes.
 */
function targetsOn(slide: Slide): TextTarget[] {
  const own = slide.shapes.filter(shape => !diagramOf(slide, shape));
  return own.flatMap((shape): TextTarget[] =>
    shape.tableData
      ? shape.tableData.rowData.flatMap(({ cells }, row) =>
          cells.map((_, column) => ({ shape, cell: { row, column } })),
        )
      : shape.textLines
        ? [{ shape }]
        : [],
  );
}

function matchesIn(deck: DeckModel, query: FindQuery): readonly Match[] {
  if (query.text === '') return [];
  const { length } = query.text;
  // Each line is searched by itself, so a match can't reach beyond its paragraph. With the query
  // "cat", a hit at 4 in the second line runs from paragraph 1, offset 4 to paragraph 1, offset 7.
  return deck.slides.flatMap(slide =>
    targetsOn(slide).flatMap(target =>
      linesOf(target).flatMap((line, paragraph) =>
        findAll(line.text, query).map(start => ({
          slide: slide.index,
          shape: target.shape.id,
          cell: target.cell,
          range: {
            anchor: { paragraph, offset: start },
            focus: { paragraph, offset: start + length },
          },
        })),
      ),
    ),
  );
}

export class SlideFind {
  readonly #view: SlidesView;
  #query: FindQuery = emptyQuery;
  #isOpen = false;
  #replaces = false;
  #matches: readonly Match[] = [];
  /**
   * The deck that the matches belong to; undefined makes #refresh search even where the deck is
   * the same.
   */
  #searched: DeckModel | undefined;
  /**
   * Counts from 1, as the find bar shows it; 0 means that no match is in front.
   */
  #current = 0;

  constructor(view: SlidesView) {
    this.#view = view;
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** Starts with the selected words, as people expect. */
  open(replaces: boolean): void {
    const selected = this.#view.typing.selectedText();
    // A selection of several lines, or of 200 characters and more, is hardly a search term, so the
    // last query stays.
    const text = selected && selected.length < 200 && !selected.includes('\n') ? selected : this.#query.text;
    this.#isOpen = true;
    this.#replaces = replaces;
    this.#search({ ...this.#query, text });
  }

  /** What the frame's find bar shows; searched again when the deck has changed. */
  get state(): FindState | undefined {
    if (!this.#isOpen) return undefined;
    this.#refresh();
    return {
      query: this.#query,
      matches: this.#matches.length,
      current: this.#current,
      replaces: this.#replaces,
      search: query => this.#search(query),
      // #go takes an index from 0, hence the 1 less: at the third match, a step of 1 asks for
      // index 3, the fourth.
      step: by => this.#go(this.#current - 1 + by),
      replace: text => this.#replace(text),
      replaceAll: text => this.#replaceAll(text),
      close: () => {
        this.#isOpen = false;
        this.#view.changed();
        this.#view.focus();
      },
    };
  }

  #refresh(): void {
    const { deck } = this.#view;
    if (deck === this.#searched) return;
    this.#searched = deck;
    this.#matches = matchesIn(deck, this.#query);
    // The place is kept as far as the new list reaches: 5 becomes 3 where three matches are left.
    // The slide in front isn't changed here.
    this.#current = Math.min(this.#current, this.#matches.length);
  }

  #search(query: FindQuery): void {
    this.#query = query;
    this.#searched = undefined;
    this.#refresh();
    // The search goes on from the slide in front. Where no match follows, findIndex gives -1, and
    // the first match of the deck is taken instead.
    const next = this.#matches.findIndex(({ slide }) => slide >= this.#view.current);
    this.#go(Math.max(next, 0));
    // The field shows what was typed only when the frame knows it.
    this.#view.tell();
  }

  #go(index: number): void {
    const count = this.#matches.length;
    // Steps beyond either end come round: of 5 matches, index 5 gives number 1 and index -1 gives
    // number 5.
    this.#current = count === 0 ? 0 : ((index + count) % count) + 1;
    const match = this.#matches[this.#current - 1];
    if (match) {
      const { slide, shape, cell, range } = match;
      this.#view.showSlide(slide, { shapes: [shape], text: range, ...(cell && { cell }) });
    }
    this.#view.changed();
  }

  #replace(text: string): void {
    const match = this.#matches[this.#current - 1];
    if (!match) return;
    // Once a match is replaced and its new text doesn't match, the next one moves up to the same
    // index. After the last one, the end of the shorter list is taken.
    const place = this.#current - 1;
    this.#write(tr('Replace'), [match], text);
    this.#searched = undefined;
    this.#refresh();
    this.#go(Math.min(place, Math.max(0, this.#matches.length - 1)));
  }

  #replaceAll(text: string): void {
    // Counted before the edit, because a look at the state afterwards may put a new list in the
    // place of this one.
    const { length: count } = this.#matches;
    if (count === 0) return;
    this.#write(tr('Replace All'), this.#matches, text);
    this.#view.host.notify(tr('{count} replaced.', { count }));
  }

  /** From the last match back, so that those before it keep their places. */
  #write(name: string, matches: readonly Match[], text: string): void {
    const view = this.#view;
    // Collects the changed slides, so that a second text on the same slide builds on the first,
    // and the foreseen deck holds them all.
    const slides = [...view.deck.slides];
    const operations: DeckOperation[] = [];
    // Matches in one text have to be replaced together, on the same lines. A shape without cells
    // has "undefined" for row and column in its key.
    const texts = Map.groupBy(
      matches,
      ({ slide, shape, cell }) => `${slide} ${shape} ${cell?.row} ${cell?.column}`,
    );
    for (const own of texts.values()) {
      const { slide: index, shape: id, cell } = own[0]!;
      const slide = slides[index]!;
      const shape = slide.shapes.find(each => each.id === id)!;
      // In "a cat, a cat" the matches start at 2 and 9; with the one at 9 replaced first, 2 still
      // holds whatever the length of the new text.
      const lines = own.reduceRight(
        (now, { range }) => replaceText(now, range, text).lines,
        linesOf({ shape, cell }),
      );
      const written = writtenText(view, slide, { shape, cell }, lines);
      const swap = (each: SlideShape) => (each === shape ? written.shape : each);
      slides[index] = { ...slide, shapes: slide.shapes.map(swap) };
      operations.push(...written.operations);
    }
    // All texts go into a single edit, so one undo takes back the whole replacement.
    void view.edit(name, operations, { foreseen: { ...view.deck, slides } });
  }
}
