// The text of a deck as an outline: each slide's title, and what its placeholders say below it.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';

export interface OutlineLine {
  readonly text: string;
  /** From 0. */
  readonly level: number;
}

export interface OutlineSlide {
  readonly number: number;
  readonly title: string;
  readonly lines: readonly OutlineLine[];
}

const titles = new Set(['TITLE', 'CENTER_TITLE']);
const bodies = new Set(['BODY', 'OBJECT', 'SUBTITLE']);

export function deckOutline({ slides, firstSlideNum }: DeckModel): readonly OutlineSlide[] {
  return slides.map(({ index, shapes }) => {
    // Shapes without a placeholder type fall back to '', which is in neither set, so their text
    // stays out.
    const textOf = (kinds: ReadonlySet<string>) =>
      shapes.filter(shape => kinds.has(shape.placeholderType ?? '')).flatMap(linesOf);
    const title = textOf(titles)
      .map(line => line.text)
      .join(' ');
    // With `firstSlideNum` 5, the slide of index 2 gets number 7. A slide without a title keeps
    // its entry, with an empty title.
    return { number: index + firstSlideNum, title, lines: textOf(bodies) };
  });
}

/**
 * Vertical tabs become spaces, and trimming comes before the filter so that lines of mere blanks
 * drop out too.
 */
const linesOf = ({ textLines = [] }: SlideShape): OutlineLine[] =>
  textLines
    .map(({ text, level }) => ({ text: text.replaceAll('\v', ' ').trim(), level }))
    .filter(line => line.text);
