// The words in the text of a shape or cell that a dictionary can judge.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import { usualLanguage, type WordInLanguage, wordsOfRuns } from '#pages/shared/spelling/checked-words.ts';
import type { TextRange } from '#pages/slides/typing/text-range.ts';

export interface LineWord extends WordInLanguage {
  readonly paragraph: number;
}

const known = new WeakMap<readonly SlideTextLine[], readonly LineWord[]>();

/** The same list for the same lines. */
export function wordsIn(lines: readonly SlideTextLine[]): readonly LineWord[] {
  const kept = known.get(lines);
  if (kept) return kept;
  const words = lines.flatMap((line, paragraph) => {
    let end = 0;
    const runs = line.runs.flatMap(run => {
      const start = end;
      end += run.text.length;
      // Letters of a font of signs stand for these.
      const isSigns = run.fontName !== undefined && symbolText(run.text, run.fontName) !== undefined;
      const isOut = isSigns || run.noProof || run.fieldType !== undefined || run.equation !== undefined;
      return isOut ? [] : [{ text: run.text, start, language: run.lang ?? usualLanguage }];
    });
    return wordsOfRuns(runs).map(word => ({ ...word, paragraph }));
  });
  known.set(lines, words);
  return words;
}

export const rangeOf = ({ paragraph, start, end }: LineWord): TextRange => ({
  anchor: { paragraph, offset: start },
  focus: { paragraph, offset: end },
});
