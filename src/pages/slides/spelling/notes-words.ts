// The words in a slide's notes that a dictionary can judge.
import { remembered } from '#core/lists/remembered.ts';
import {
  type SpelledText,
  usualLanguage,
  type WordInLanguage,
  wordsOfRuns,
} from '#pages/shared/spelling/checked-words.ts';
import type { SlideNotes } from '#pptx/deck-model/notes.ts';

/** Their places count from the beginning of the notes. The same list for the same notes. */
export const wordsInNotes = remembered((notes: SlideNotes): readonly WordInLanguage[] => {
  let end = 0;
  return notes.text.split('\n').flatMap(line => {
    const start = end;
    end += line.length + 1;
    return wordsOfRuns(runsOf(notes, start, start + line.length));
  });
});

/** A stretch of the notes by its languages, without those that nobody wants checked. */
function runsOf(
  { text, lang = usualLanguage, noProof, languages = [] }: SlideNotes,
  from: number,
  to: number,
): readonly SpelledText[] {
  if (noProof) return [];
  const ends = languages
    .flatMap(({ start, end }) => [start, end])
    .filter(place => place > from && place < to);
  const cuts = [...new Set([from, ...ends, to])].sort((one, other) => one - other);
  return cuts.slice(0, -1).flatMap((start, index) => {
    const own = languages.find(each => each.start <= start && start < each.end);
    if (own?.noProof) return [];
    return [{ text: text.slice(start, cuts[index + 1]), start, language: own?.lang || lang }];
  });
}
