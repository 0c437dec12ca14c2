// All that holds text on a slide, and stretches of it.
import { inCapitalsOf } from '#pages/shared/find/capitals.ts';
import { notesWith, replacedNotes } from '#pages/slides/panes/notes.ts';
import { diagramOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { replaceText } from './edit-lines.ts';
import { caretAt, ordered, type TextRange } from './text-range.ts';
import { type CellPlace, linesOf, type TextTarget, writtenText } from './text-target.ts';

interface FoundText {
  /** What stands there, if a text in small letters takes over its capitals. */
  readonly capitals?: string | undefined;
}

/** A stretch of text in a shape or in a cell of a table. */
export interface TextMatch extends FoundText {
  readonly slide: number;
  readonly shape: number;
  readonly cell?: CellPlace | undefined;
  readonly range: TextRange;
}

export interface NotesMatch extends FoundText {
  readonly slide: number;
  readonly start: number;
  readonly end: number;
}

export type Match = TextMatch | NotesMatch;

export const isInNotes = (match: Match): match is NotesMatch => 'start' in match;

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

/** The text as it comes in the place of a match. */
export const textFor = ({ capitals }: Match, text: string): string =>
  capitals === undefined ? text : inCapitalsOf(capitals, text);

/** Puts a text in the place of what is selected; writing goes on behind it. */
export function replaceSelected(view: SlideRooms, name: string, match: TextMatch, text: string): void {
  replaceMatches(view, name, [match], text);
  const { paragraph, offset } = ordered(match.range).start;
  view.select({
    ...view.selection,
    text: caretAt({ paragraph, offset: offset + textFor(match, text).length }),
  });
}

/** Puts a text in the place of each match, from the last one back, so that those before it keep their places. */
export function replaceMatches(
  view: SlideRooms,
  name: string,
  matches: readonly Match[],
  text: string,
): void {
  const slides = [...view.deck.slides];
  const operations: DeckOperation[] = [];
  for (const match of matches.filter(isInNotes).toReversed()) {
    const slide = slides[match.slide]!;
    const notes = replacedNotes(slide.notes!, match, textFor(match, text));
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
      (now, match) => replaceText(now, match.range, textFor(match, text)).lines,
      linesOf({ shape, cell }),
    );
    const written = writtenText(view, slide, { shape, cell }, lines);
    const swap = (each: SlideShape) => (each === shape ? written.shape : each);
    slides[index] = { ...slide, shapes: slide.shapes.map(swap) };
    operations.push(...written.operations);
  }
  void view.edit(operations, { name, foreseen: { ...view.deck, slides } });
}
