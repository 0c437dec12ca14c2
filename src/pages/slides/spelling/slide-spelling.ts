// The way from one misspelt word to the next through the texts of all slides and their notes.
import type { WordInLanguage } from '#pages/shared/spelling/checked-words.ts';
import type { SpellingWalk } from '#pages/shared/spelling/spelling-pane.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import {
  allTargetsOn,
  isInNotes,
  type NotesMatch,
  replaceMatches,
  replaceSelected,
  type TextMatch,
} from '#pages/slides/typing/all-texts.ts';
import { showMatch, type WithNotes } from '#pages/slides/typing/show-match.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { wordsInNotes } from './notes-words.ts';
import { type LineWord, rangeOf, wordsIn } from './slide-words.ts';

export interface SlideWord extends LineWord {
  readonly match: TextMatch;
}

interface NotesWord extends WordInLanguage {
  readonly match: NotesMatch;
}

/** In the order in which the slide's shapes lie; its notes come last. */
const wordsOn = (slide: Slide): readonly (SlideWord | NotesWord)[] => [
  ...allTargetsOn(slide).flatMap(target =>
    wordsIn(linesOf(target)).map(word => placedWord(slide, target, word)),
  ),
  ...(slide.notes ? wordsInNotes(slide.notes) : []).map(word => ({
    ...word,
    match: { slide: slide.index, start: word.start, end: word.end },
  })),
];

export const placedWord = (slide: Slide, { shape, cell }: TextTarget, word: LineWord): SlideWord => ({
  ...word,
  match: { slide: slide.index, shape: shape.id, cell, range: rangeOf(word) },
});

export function correctWord(view: SlideRooms, { match }: SlideWord | NotesWord, text: string): void {
  const name = tr('Correct Spelling');
  if (isInNotes(match)) replaceMatches(view, name, [match], text);
  else replaceSelected(view, name, match, text);
}

interface SpelledView extends WithNotes {
  readonly spelling: { isDeckChecked: boolean };
}

/** Begins on the slide in front, and goes on from the last one to the first. */
export function slideSpelling(view: SpelledView): SpellingWalk<SlideWord | NotesWord> {
  let last: SlideWord | NotesWord | undefined;
  let skipped = new Set<string>();
  const placeOf = ({ word, match }: SlideWord | NotesWord) => JSON.stringify([word, match]);
  return {
    async next(first) {
      // Whoever goes on without a change means the words behind this one.
      if (last) skipped.add(placeOf(last));
      const { slides } = view.deck;
      const ordered = [...slides.slice(view.current), ...slides.slice(0, view.current)];
      const words = ordered.flatMap(wordsOn).filter(word => !skipped.has(placeOf(word)));
      last = await first(words);
      view.spelling.isDeckChecked = true;
      view.notes.mark(undefined);
      if (!last) {
        skipped = new Set();
        return undefined;
      }
      showMatch(view, last.match);
      return last;
    },
    correct(word, text) {
      last = undefined;
      correctWord(view, word, text);
    },
    end: () => view.notes.mark(undefined),
    showError: error => void view.host.showError(error),
  };
}
