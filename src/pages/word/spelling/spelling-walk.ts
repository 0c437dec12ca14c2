// The way from one misspelt word to the next through all texts of the document.
import type { SpellingWalk } from '#pages/shared/spelling/spelling-pane.tsx';
import type { WordWriting } from '#pages/word/word-writing.ts';
import type { Mistake } from './word-spelling.ts';

const placeOf = ({ story, paragraph, start, word }: Mistake) =>
  JSON.stringify([story.part, story.address, paragraph, start, word]);

export function wordSpellingWalk(view: WordWriting): SpellingWalk<Mistake> {
  const skipped = new Set<string>();
  let last: Mistake | undefined;
  return {
    async next(first) {
      // Whoever goes on without a change means the words behind this one.
      if (last) skipped.add(placeOf(last));
      last = await view.spelling.next(words => first(words.filter(word => !skipped.has(placeOf(word)))));
      if (!last) skipped.clear();
      return last;
    },
    correct(mistake, text) {
      last = undefined;
      view.spelling.correct(mistake, text);
    },
    showError: error => void view.host.showError(error),
  };
}
