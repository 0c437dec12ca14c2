// Paragraphs as items of lists: how far their text hangs behind a bullet or number, and where they stand on each level.
import type { ParagraphLook, SlideTextLine } from '#drawing/model/text.ts';
import { type Levels, lineOnLevel } from './other-level.ts';

/** Each level stands so far from the one above. */
const levelStep = 48;

export type ListKind = 'bullet' | 'number';

/** What items of a new list show. */
export const usualItems: Readonly<Record<ListKind, ParagraphLook>> = {
  bullet: { bulletChar: '•', bulletFont: 'Arial' },
  number: { bulletNumberingFormat: 'arabicPeriod', bulletFont: '+mj-lt' },
};

/** How far the text of an item stands from the bullet or number before it: large numbers need more room. */
const hangingOf = ({ fontSize = 18 }: SlideTextLine, isNumber: boolean): number =>
  fontSize >= 20 ? (isNumber ? 54 : 36) : isNumber ? 36 : 30;

export const isItem = ({ bulletChar, bulletNumberingFormat, bulletImageData }: SlideTextLine): boolean =>
  Boolean(bulletChar ?? bulletNumberingFormat ?? bulletImageData);

const noBullet = {
  bulletChar: undefined,
  bulletFont: undefined,
  bulletNumberingFormat: undefined,
  bulletNumberingStartAt: undefined,
  bulletNumberText: undefined,
  bulletImageData: undefined,
  bulletImageRId: undefined,
} as ParagraphLook;

/** A list item hangs by its bullet; one that hung already keeps its place, unless a number needs more room. */
export function asItem(line: SlideTextLine, look: ParagraphLook): SlideTextLine {
  const { marginLeftPx = 0, indentPx = 0, level } = line;
  const hanging = hangingOf(line, look.bulletNumberingFormat !== undefined);
  const isEnough = indentPx <= (look.bulletNumberingFormat ? -hanging : -1);
  const start = indentPx < 0 ? marginLeftPx + indentPx : Math.max(marginLeftPx, level * levelStep);
  return {
    ...line,
    ...noBullet,
    ...look,
    ...(!isEnough && { marginLeftPx: start + hanging, indentPx: -hanging }),
  };
}

export function asPlain(line: SlideTextLine): SlideTextLine {
  const { marginLeftPx = 0, indentPx = 0 } = line;
  return { ...line, ...noBullet, marginLeftPx: Math.max(0, marginLeftPx + indentPx), indentPx: 0 };
}

/** Moves a paragraph a level further in or out, where it looks as text does there. */
export function onNextLevel(line: SlideTextLine, by: 1 | -1, levels: Levels): SlideTextLine {
  const level = Math.min(8, Math.max(0, line.level + by));
  const moved = lineOnLevel(line, level, levels);
  const { marginLeftPx = 0 } = line;
  // Lists outside placeholders often have the margin of their own that their first bullet brought.
  return level === line.level || moved.marginLeftPx !== line.marginLeftPx
    ? moved
    : { ...moved, marginLeftPx: Math.max(0, marginLeftPx + by * levelStep) };
}
