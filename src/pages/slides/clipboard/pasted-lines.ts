// Pasted paragraphs where they come to stand: what they don't say of themselves, they take from the text around them.

import type { CharacterLook, SlideTextLine } from '#drawing/model/text.ts';
import { lookInPlaceOf } from '#pages/slides/typing/edit-lines.ts';
import { isCaret, ordered } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { asItem, isItem, noBullet, usualItems } from '#pptx/edit/text/paragraphs/list-items.ts';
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
    const beside = lineOnLevel(around, line.level, levels);
    // Within a list, somebody took the bullet away from it.
    const isPlain = line.own?.bullet && !isItem(line);
    const { text: _, runs: __, ...paragraph } = isPlain ? { ...beside, ...noBullet } : beside;
    const near = lookOnLevel(typed, around.level, line.level, levels);
    const usual = { ...around.inherited?.characters, ...levels[line.level] };
    const fitted = <Look extends CharacterLook>(look: Look) =>
      isCaret(range) ? withoutEmphasis(look, usual) : look;
    return {
      ...charactersOver(line, fitted(paragraph)),
      runs: line.runs.map(run => charactersOver(run, fitted(near))),
    };
  });
}

/** What somebody made bold or raised beside it says nothing of the text that comes there. */
function withoutEmphasis<Look extends CharacterLook>(near: Look, usual: CharacterLook): Look {
  const { bold, italic, underline, underlineStyle } = usual;
  const { baseline: _, strikethrough: __, doubleStrikethrough: ___, highlightColor: ____, ...look } = near;
  return { ...look, bold, italic, underline, underlineStyle } as Look;
}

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
