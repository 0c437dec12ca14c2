// The way from one misspelt word to the next through the texts of all slides.
import type { SpellingWalk } from '#pages/shared/spelling/spelling-pane.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { allTargetsOn, replaceSelected, type TextMatch } from '#pages/slides/typing/all-texts.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { type LineWord, rangeOf, wordsIn } from './slide-words.ts';

export interface SlideWord extends LineWord {
  readonly match: TextMatch;
}

/** In the order in which the slide's shapes lie. */
const wordsOn = (slide: Slide): readonly SlideWord[] =>
  allTargetsOn(slide).flatMap(target =>
    wordsIn(linesOf(target)).map(word => placedWord(slide, target, word)),
  );

export const placedWord = (slide: Slide, { shape, cell }: TextTarget, word: LineWord): SlideWord => ({
  ...word,
  match: { slide: slide.index, shape: shape.id, cell, range: rangeOf(word) },
});

export const correctWord = (view: SlideRooms, { match }: SlideWord, text: string): void =>
  replaceSelected(view, tr('Correct Spelling'), match, text);

interface SpelledView extends SlideRooms {
  readonly spelling: { isDeckChecked: boolean };
}

/** Begins on the slide in front, and goes on from the last one to the first. */
export function slideSpelling(view: SpelledView): SpellingWalk<SlideWord> {
  let last: SlideWord | undefined;
  let skipped = new Set<string>();
  const placeOf = ({ word, match }: SlideWord) => JSON.stringify([word, match]);
  return {
    async next(first) {
      // Whoever goes on without a change means the words behind this one.
      if (last) skipped.add(placeOf(last));
      const { slides } = view.deck;
      const ordered = [...slides.slice(view.current), ...slides.slice(0, view.current)];
      const words = ordered.flatMap(wordsOn).filter(word => !skipped.has(placeOf(word)));
      last = await first(words);
      view.spelling.isDeckChecked = true;
      if (!last) {
        skipped = new Set();
        return undefined;
      }
      const { slide, shape, cell, range } = last.match;
      view.showSlide(slide, { shapes: [shape], text: range, ...(cell && { cell }) });
      return last;
    },
    correct(word, text) {
      last = undefined;
      correctWord(view, word, text);
    },
    showError: error => void view.host.showError(error),
  };
}
