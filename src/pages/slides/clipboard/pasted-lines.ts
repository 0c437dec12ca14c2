// Pasted paragraphs where they come to stand: what they don't say of themselves, they take from the text around them.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { lookInPlaceOf } from '#pages/slides/typing/edit-lines.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { levelsOf, lineOnLevel, lookOnLevel } from '#pptx/edit/text/paragraphs/other-level.ts';
import { charactersOver } from '#text/reading/characters.ts';

export function pastedLines(
  { shape, lines, range }: Pick<OpenText, 'shape' | 'lines' | 'range'>,
  pasted: readonly SlideTextLine[],
): readonly SlideTextLine[] {
  const { start } = ordered(range);
  const around = lines[start.paragraph]!;
  const levels = levelsOf(shape, [around]);
  const typed = lookInPlaceOf(lines, range);
  return pasted.map(line => {
    const { text: _, runs: __, ...paragraph } = lineOnLevel(around, line.level, levels);
    const look = lookOnLevel(typed, around.level, line.level, levels);
    return { ...charactersOver(line, paragraph), runs: line.runs.map(run => charactersOver(run, look)) };
  });
}

const isItem = ({ bulletChar, bulletNumberingFormat }: Partial<SlideTextLine>): boolean =>
  Boolean(bulletChar ?? bulletNumberingFormat);

/** Lines from other programs: within a list they become its items, with its bullets. */
export function joinedToList(
  { lines, range }: OpenText,
  pasted: readonly SlideTextLine[],
): readonly SlideTextLine[] {
  const around = lines[ordered(range).start.paragraph]!;
  if (!isItem(around)) return pasted;
  return pasted.map(({ text, runs, level }) => ({
    text,
    runs,
    level: Math.min(8, around.level + level),
  }));
}
