// The words in the text of a shape or cell that a dictionary can judge.

import { remembered } from '#core/lists/remembered.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import { usualLanguage, type WordInLanguage, wordsOfRuns } from '#pages/shared/spelling/checked-words.ts';
import type { TextRange } from '#pages/slides/typing/text-range.ts';

export interface LineWord extends WordInLanguage {
  readonly paragraph: number;
}

/** The same list for the same lines. */
export const wordsIn = remembered((lines: readonly SlideTextLine[]): readonly LineWord[] => {
  return lines.flatMap((line, paragraph) => {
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
});

export const rangeOf = ({ paragraph, start, end }: LineWord): TextRange => ({
  anchor: { paragraph, offset: start },
  focus: { paragraph, offset: end },
});
