// Find and replace in the texts of all slides.
import { type FindQuery, findAll } from '#pages/shared/find/find-state.ts';
import { TextFind } from '#pages/shared/find/text-find.ts';
import { notesWith, replacedNotes } from '#pages/slides/panes/notes.ts';
import { diagramOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { replaceText } from '#pages/slides/typing/edit-lines.ts';
import { besideEquation } from '#pages/slides/typing/equation-places.ts';
import { caretAt, ordered, type TextRange } from '#pages/slides/typing/text-range.ts';
import { type CellPlace, linesOf, type TextTarget, writtenText } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** A stretch of text in a shape or in a cell of a table. */
export interface TextMatch {
  readonly slide: number;
  readonly shape: number;
  readonly cell?: CellPlace | undefined;
  readonly range: TextRange;
}

interface NotesMatch {
  readonly slide: number;
  readonly start: number;
  readonly end: number;
}

type Match = TextMatch | NotesMatch;

const isInNotes = (match: Match): match is NotesMatch => 'start' in match;
const isInText = (match: Match): match is TextMatch => 'range' in match;

/** All that holds text on a slide. */
export const allTargetsOn = ({ shapes }: Slide): TextTarget[] => shapes.flatMap(targetsIn);

/** The same without the shapes of diagrams. */
export const targetsOn = (slide: Slide): TextTarget[] =>
  slide.shapes.flatMap(shape => (diagramOf(slide, shape) ? [] : targetsIn(shape)));

/** What holds text in a shape: itself, or the cells of a table. */
export function targetsIn(shape: SlideShape): readonly TextTarget[] {
  if (!shape.tableData) return shape.textLines ? [{ shape }] : [];
  return shape.tableData.rowData.flatMap(({ cells }, row) =>
    cells.map((_, column) => ({ shape, cell: { row, column } })),
  );
}

function matchesIn(deck: DeckModel, query: FindQuery): readonly Match[] {
  if (query.text === '') return [];
  const { length } = query.text;
  return deck.slides.flatMap((slide): Match[] => [
    ...allTargetsOn(slide).flatMap(target =>
      linesOf(target).flatMap((line, paragraph) =>
        findAll(line.text, query)
          .filter(start => [start, start + length].every(place => besideEquation(line, place) === place))
          .map(start => ({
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
    ...findAll(slide.notes?.text ?? '', query).map(start => ({
      slide: slide.index,
      start,
      end: start + length,
    })),
  ]);
}

/** Where a text begins on its slide: the shape, its row and column in a table, the paragraph, and the offset. */
type Place = readonly number[];

export class SlideFind extends TextFind<SlidesView, Match> {
  /** What is marked in the notes, or was replaced there last. */
  #inNotes: NotesMatch | undefined;

  protected content(): object {
    return this.view.deck;
  }

  protected place(): unknown {
    const { current, selection } = this.view;
    return selection.shapes.length > 0 ? selection : current;
  }

  protected wayBack(): () => void {
    const { view } = this;
    const { current, selection } = view;
    return () => view.showSlide(current, selection);
  }

  protected find(query: FindQuery): readonly Match[] {
    return matchesIn(this.view.deck, query);
  }

  protected override inTurn(work: () => void): void {
    this.view.keys.inTurn(work);
  }

  protected isAhead(match: Match): boolean {
    const { current, slide } = this.view;
    if (match.slide !== current || !slide) return match.slide > current;
    const [place, person] = [this.#placeOf(slide, match), this.#placeOfPerson(slide)];
    const differs = place.findIndex((each, at) => each !== person[at]);
    return differs < 0 || place[differs]! > person[differs]!;
  }

  #placeOfPerson(slide: Slide): Place {
    const { shapes, cell, text } = this.view.selection;
    const [shape] = shapes;
    if (shape === undefined)
      return this.#inNotes?.slide === slide.index ? this.#placeOf(slide, this.#inNotes) : [0, 0, 0, 0, 0];
    const range = text ?? caretAt({ paragraph: 0, offset: 0 });
    return this.#placeOf(slide, { slide: slide.index, shape, cell, range });
  }

  /** Notes lie behind all shapes. */
  #placeOf({ shapes }: Slide, match: Match): Place {
    if (isInNotes(match)) return [shapes.length, 0, 0, 0, match.start];
    const { row = 0, column = 0 } = match.cell ?? {};
    const { paragraph, offset } = ordered(match.range).start;
    return [shapes.findIndex(({ id }) => id === match.shape), row, column, paragraph, offset];
  }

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
    const { view } = this;
    this.#markNotes(undefined);
    if (isInNotes(match)) {
      view.showSlide(match.slide);
      if (!view.showsNotes) view.toggleNotes();
      this.#markNotes(match);
      return;
    }
    const { slide, shape, cell, range } = match;
    view.showSlide(slide, { shapes: [shape], text: range, ...(cell && { cell }) });
  }

  protected override close(): void {
    this.#markNotes(undefined);
    super.close();
  }

  #markNotes(match: NotesMatch | undefined): void {
    this.#inNotes = match;
    this.view.notes.mark(match);
  }

  protected replaceOne(match: Match, text: string): void {
    replaceMatches(this.view, tr('Replace'), [match], text);
    if (isInNotes(match)) {
      const end = match.start + text.length;
      this.#inNotes = { ...match, start: end, end };
      return;
    }
    const { paragraph, offset } = match.range.anchor;
    const caret = caretAt({ paragraph, offset: offset + text.length });
    this.view.select({ ...this.view.selection, text: caret });
  }

  protected replaceEach(matches: readonly Match[], text: string): number {
    replaceMatches(this.view, tr('Replace All'), matches, text);
    return matches.length;
  }
}

/** Puts a text in the place of each match, from the last one back, so that those before it keep their places. */
export function replaceMatches(
  view: SlidesView,
  name: string,
  matches: readonly Match[],
  text: string,
): void {
  const slides = [...view.deck.slides];
  const operations: DeckOperation[] = [];
  for (const match of matches.filter(isInNotes).toReversed()) {
    const slide = slides[match.slide]!;
    const notes = replacedNotes(slide.notes!, match, text);
    slides[match.slide] = { ...slide, notes: notesWith(slide.notes, notes) };
    operations.push({ type: 'slide.notes', slideIndex: match.slide, ...notes });
  }
  const texts = Map.groupBy(
    matches.filter(isInText),
    ({ slide, shape, cell }) => `${slide} ${shape} ${cell?.row} ${cell?.column}`,
  );
  for (const own of texts.values()) {
    const { slide: index, shape: id, cell } = own[0]!;
    const slide = slides[index]!;
    const shape = slide.shapes.find(each => each.id === id)!;
    const lines = own.reduceRight(
      (now, { range }) => replaceText(now, range, text).lines,
      linesOf({ shape, cell }),
    );
    const written = writtenText(view, slide, { shape, cell }, lines);
    const swap = (each: SlideShape) => (each === shape ? written.shape : each);
    slides[index] = { ...slide, shapes: slide.shapes.map(swap) };
    operations.push(...written.operations);
  }
  void view.edit(operations, { name, foreseen: { ...view.deck, slides } });
}
