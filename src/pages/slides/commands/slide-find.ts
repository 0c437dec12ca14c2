// Find and replace in the texts of all slides.

import { type FindQuery, findAll } from '#pages/shared/find/find-state.ts';
import { TextFind } from '#pages/shared/find/text-find.ts';
import {
  allTargetsOn,
  isInNotes,
  type Match,
  type NotesMatch,
  replaceMatches,
  replaceSelected,
  textFor,
} from '#pages/slides/typing/all-texts.ts';
import { besideEquation } from '#pages/slides/typing/equation-places.ts';
import { showMatch, type WithNotes } from '#pages/slides/typing/show-match.ts';
import { caretAt, ordered, type TextPlace, withinText } from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { withCurvedQuotes } from '#types/typed-signs.ts';

/**
 * Lists matches slide by slide, with the shapes' texts before the notes. Each match is taken to be
 * as long as the query, so its end is its start plus that length. An empty query finds nothing.
 */
function matchesIn(deck: DeckModel, query: FindQuery): readonly Match[] {
  if (query.text === '') return [];
  const { length } = query.text;
  // The text as it was found, kept so that a replacement can follow its capitals. When case
  // matters it stays undefined.
  const capitalsAt = (text: string, start: number) =>
    query.matchCase ? undefined : text.slice(start, start + length);
  return deck.slides.flatMap((slide): Match[] => [
    ...allTargetsOn(slide).flatMap(target =>
      linesOf(target).flatMap((line, paragraph) =>
        findAll(line.text, query, withCurvedQuotes)
          .filter(start => [start, start + length].every(place => besideEquation(line, place) === place))
          .map(start => ({
            slide: slide.index,
            shape: target.shape.id,
            cell: target.cell,
            capitals: capitalsAt(line.text, start),
            range: {
              anchor: { paragraph, offset: start },
              focus: { paragraph, offset: start + length },
            },
          })),
      ),
    ),
    ...findAll(slide.notes?.text ?? '', query, withCurvedQuotes).map(start => ({
      slide: slide.index,
      start,
      end: start + length,
      capitals: capitalsAt(slide.notes!.text, start),
    })),
  ]);
}

/** Where a text begins on its slide: the shape, its row and column in a table, the paragraph, and the offset. */
type Place = readonly number[];

export class SlideFind extends TextFind<WithNotes, Match> {
  /** What is marked in the notes, or was replaced there last. */
  #inNotes: NotesMatch | undefined;

  /**
   * The whole deck stands for what is searched.
   */
  protected content(): object {
    return this.view.deck;
  }

  /**
   * With no shape selected, the slide's index alone tells where the person is.
   */
  protected place(): unknown {
    const { current, selection } = this.view;
    return selection.shapes.length > 0 ? selection : current;
  }

  /**
   * Slide and selection are read now and not inside the returned function, which would otherwise
   * lead to wherever the search has gone since.
   */
  protected wayBack(): () => void {
    const { view } = this;
    const { current, selection } = view;
    return () => view.showSlide(current, selection);
  }

  protected find(query: FindQuery): readonly Match[] {
    return matchesIn(this.view.deck, query);
  }

  protected override inTurn(work: () => void): void {
    this.view.inTurn(work);
  }

  /**
   * Other slides are compared by index alone. On the same slide the first differing number
   * decides: [1, 0, 0, 0, 5] is ahead of [1, 0, 0, 0, 3] because 5 > 3. A match exactly where the
   * person is counts as ahead too.
   */
  protected isAhead(match: Match): boolean {
    const { current, slide } = this.view;
    if (match.slide !== current || !slide) return match.slide > current;
    const [place, person] = [this.#placeOf(slide, match), this.#placeOfPerson(slide)];
    const differs = place.findIndex((each, at) => each !== person[at]);
    return differs < 0 || place[differs]! > person[differs]!;
  }

  /**
   * Without a selected shape the person stands at the last match in this slide's notes, or else
   * before everything on the slide.
   */
  #placeOfPerson(slide: Slide): Place {
    const { shapes, cell, text } = this.view.selection;
    const [shape] = shapes;
    if (shape === undefined)
      return this.#inNotes?.slide === slide.index ? this.#placeOf(slide, this.#inNotes) : [0, 0, 0, 0, 0];
    // A shape selected without text counts as a caret at its beginning.
    const range = text ?? caretAt({ paragraph: 0, offset: 0 });
    return this.#placeOf(slide, { slide: slide.index, shape, cell, range });
  }

  /** Notes lie behind all shapes. */
  #placeOf({ shapes }: Slide, match: Match): Place {
    // The number of shapes is one more than the last shape's index, which puts the notes behind
    // them.
    if (isInNotes(match)) return [shapes.length, 0, 0, 0, match.start];
    const { row = 0, column = 0 } = match.cell ?? {};
    const { paragraph, offset } = ordered(match.range).start;
    return [shapes.findIndex(({ id }) => id === match.shape), row, column, paragraph, offset];
  }

  /**
   * The ranges are compared as JSON, where the order of keys counts too. `matchesIn` must
   * therefore keep anchor before focus and paragraph before offset. The same words selected
   * backwards do not count as shown.
   */
  protected isShown(match: Match): boolean {
    const { current, selection } = this.view;
    if (match.slide !== current) return false;
    if (isInNotes(match)) return match.start === this.#inNotes?.start && match.end === this.#inNotes.end;
    const { shapes, cell, text } = selection;
    const isSame = shapes[0] === match.shape && cell?.row === match.cell?.row;
    return (
      isSame && cell?.column === match.cell?.column && JSON.stringify(text) === JSON.stringify(match.range)
    );
  }

  protected show(match: Match): void {
    // A match in a shape clears this, so that no earlier place in the notes is still taken for the
    // one shown.
    this.#inNotes = isInNotes(match) ? match : undefined;
    showMatch(this.view, match);
  }

  protected override close(): void {
    this.#inNotes = undefined;
    this.view.notes.mark(undefined);
    super.close();
  }

  protected replaceOne(match: Match, text: string): void {
    if (!isInNotes(match)) {
      replaceSelected(this.view, tr('Replace'), match, text);
      return;
    }
    replaceMatches(this.view, tr('Replace'), [match], text);
    const end = match.start + textFor(match, text).length;
    // Leaves an empty range behind the new text, from which the search goes on. With "one" at 4
    // replaced by "ones" both ends become 8, so what was just put in is not ahead.
    this.#inNotes = { ...match, start: end, end };
  }

  /**
   * Replaces everything in one call, then moves the caret along with the words around it, and
   * returns how many matches it was given.
   */
  protected replaceEach(matches: readonly Match[], text: string): number {
    const { view } = this;
    replaceMatches(view, tr('Replace All'), matches, text);
    // What was selected may have been replaced.
    const { selection, selected } = view;
    if (selection.text && selected[0]) {
      const lines = linesOf({ shape: selected[0], cell: selection.cell });
      const { start } = ordered(selection.text);
      // The matches still carry their old offsets, as does the selection, so the growth can simply
      // be added. A caret at 10 in "Jo and Jo left" moves to 26 when each "Jo" becomes a word of
      // ten letters, 8 more each time.
      const offset = start.offset + this.#grownBefore(start, matches, text);
      view.select({ ...selection, text: caretAt(withinText(lines, { ...start, offset })) });
    }
    return matches.length;
  }

  /** How much longer the selected shape's paragraph is before a place, once its matches are replaced. */
  #grownBefore({ paragraph, offset }: TextPlace, matches: readonly Match[], text: string): number {
    const { current, selection } = this.view;
    const [shape] = selection.shapes;
    const grown = matches.map(match => {
      if (isInNotes(match) || match.slide !== current || match.shape !== shape) return 0;
      const isHere = match.cell?.row === selection.cell?.row && match.cell?.column === selection.cell?.column;
      const { start, end } = ordered(match.range);
      // Only a match that ends at or before the place moves it. One that reaches past it adds
      // nothing, nor does one in another cell or paragraph. A shorter replacement gives a negative
      // number.
      const isBefore = isHere && start.paragraph === paragraph && end.offset <= offset;
      return isBefore ? textFor(match, text).length - (end.offset - start.offset) : 0;
    });
    return grown.reduce((sum, each) => sum + each, 0);
  }
}
