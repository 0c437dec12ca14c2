// The way from one misspelt word to the next through the texts of all slides.
import { usualLanguage, type WordInLanguage, wordsOfRuns } from '#pages/shared/spelling/checked-words.ts';
import { firstMisspelt } from '#pages/shared/spelling/speller.ts';
import type { SpellingWalk } from '#pages/shared/spelling/spelling-pane.tsx';
import { replaceMatches, type TextMatch, targetsOn } from '#pages/slides/commands/slide-find.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

interface SlideWord extends WordInLanguage {
  readonly match: TextMatch;
}

const known = new WeakMap<Slide, readonly SlideWord[]>();

/** In the order in which the slide's shapes lie; the same list until the slide changes. */
function wordsOn(slide: Slide): readonly SlideWord[] {
  const kept = known.get(slide);
  if (kept) return kept;
  const words = targetsOn(slide).flatMap(({ shape, cell }) =>
    linesOf({ shape, cell }).flatMap((line, paragraph) => {
      let end = 0;
      const runs = line.runs.flatMap(run => {
        const start = end;
        end += run.text.length;
        const isOut = run.noProof || run.fieldType !== undefined;
        return isOut ? [] : [{ text: run.text, start, language: run.lang ?? usualLanguage }];
      });
      return wordsOfRuns(runs).map(word => ({
        ...word,
        match: {
          slide: slide.index,
          shape: shape.id,
          cell,
          range: { anchor: { paragraph, offset: word.start }, focus: { paragraph, offset: word.end } },
        },
      }));
    }),
  );
  known.set(slide, words);
  return words;
}

/** Begins on the slide in front, and goes on from the last one to the first. */
export function slideSpelling(view: SlidesView): SpellingWalk<SlideWord> {
  let last: SlideWord | undefined;
  let skipped = new Set<string>();
  const placeOf = ({ word, match }: SlideWord) => JSON.stringify([word, match]);
  return {
    async next() {
      // Whoever goes on without a change means the words behind this one.
      if (last) skipped.add(placeOf(last));
      const { slides } = view.deck;
      const ordered = [...slides.slice(view.current), ...slides.slice(0, view.current)];
      const words = ordered.flatMap(wordsOn).filter(word => !skipped.has(placeOf(word)));
      last = await firstMisspelt(words);
      if (!last) {
        skipped = new Set();
        return undefined;
      }
      const { slide, shape, cell, range } = last.match;
      view.showSlide(slide, { shapes: [shape], text: range, ...(cell && { cell }) });
      return last;
    },
    correct({ match }, text) {
      last = undefined;
      replaceMatches(view, tr('Correct Spelling'), [match], text);
    },
    showError: error => void view.host.showError(error),
  };
}
