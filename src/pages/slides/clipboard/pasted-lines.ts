// Pasted paragraphs where they come to stand: what they don't say of themselves, they take from the text around them.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { lookInPlaceOf } from '#pages/slides/typing/edit-lines.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { asItem, usualItems } from '#pptx/edit/text/paragraphs/list-items.ts';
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

/**
 * Lines from other programs: within a list they become its items, with its bullets. In a placeholder where nothing stands
 * yet, those with numbers keep these.
 */
export function joinedToList(
  { shape, lines, range }: Pick<OpenText, 'shape' | 'lines' | 'range'>,
  pasted: readonly SlideTextLine[],
): readonly SlideTextLine[] {
  const around = lines[ordered(range).start.paragraph]!;
  if (!isItem(around)) return pasted;
  const isEmpty = lines.every(({ text }) => text === '');
  const levels = levelsOf(shape, [around]);
  return pasted.map(({ text, runs, level: depth, bulletNumberingFormat, bulletNumberingStartAt }) => {
    const level = Math.min(8, around.level + depth);
    if (!isEmpty || !bulletNumberingFormat) return { text, runs, level };
    const look = { ...usualItems.number, bulletNumberingFormat, bulletNumberingStartAt };
    return { ...asItem(lineOnLevel(around, level, levels), look), text, runs, level };
  });
}
