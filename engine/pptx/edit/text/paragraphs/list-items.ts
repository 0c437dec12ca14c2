// Paragraphs as items of lists: how far their text hangs behind a bullet or number, and where they stand on each level.
import type { ParagraphLook, SlideTextLine } from '#drawing/model/text.ts';
import { type Levels, lineOnLevel } from './other-level.ts';

/** Each level stands so far from the one above. */
const levelStep = 36;

export type ListKind = 'bullet' | 'number';

/** What items of a new list show. */
export const usualItems: Readonly<Record<ListKind, ParagraphLook>> = {
  bullet: { bulletChar: '•', bulletFont: 'Arial' },
  number: { bulletNumberingFormat: 'arabicPeriod', bulletFont: '+mj-lt' },
};

/** Bullets beside which text may stand close. */
const slimBullets = ['•', '▪', '·'];

/** How far the text of an item stands from the bullet or number before it: large and wide ones need more room. */
function hangingOf(
  { fontSize = 18 }: SlideTextLine,
  { bulletNumberingFormat, bulletChar = '' }: ParagraphLook,
) {
  if (bulletNumberingFormat) return fontSize >= 20 ? 40.5 : 27;
  if (fontSize >= 26 && !slimBullets.includes(bulletChar)) return 36;
  return fontSize >= 20 ? 27 : 22.5;
}

export const isItem = ({ bulletChar, bulletNumberingFormat, bulletImageData }: SlideTextLine): boolean =>
  Boolean(bulletChar ?? bulletNumberingFormat ?? bulletImageData);

/** Takes the bullet or number from a look, and leaves the text where it stands. */
export const noBullet = {
  bulletChar: undefined,
  bulletFont: undefined,
  bulletNumberingFormat: undefined,
  bulletNumberingStartAt: undefined,
  bulletNumberText: undefined,
  bulletImageData: undefined,
  bulletImageRId: undefined,
} as ParagraphLook;

/** A list item hangs by its bullet; one that hung already keeps its place, unless what it shows needs more room. */
export function asItem(line: SlideTextLine, look: ParagraphLook): SlideTextLine {
  const { marginLeftPt = 0, indentPt = 0, level } = line;
  const hanging = hangingOf(line, look);
  const isEnough = indentPt <= (slimBullets.includes(look.bulletChar ?? '') ? -0.75 : -hanging);
  const start = indentPt < 0 ? marginLeftPt + indentPt : Math.max(marginLeftPt, level * levelStep);
  return {
    ...line,
    ...noBullet,
    ...look,
    ...(!isEnough && { marginLeftPt: start + hanging, indentPt: -hanging }),
  };
}

export function asPlain(line: SlideTextLine): SlideTextLine {
  const { marginLeftPt = 0, indentPt = 0 } = line;
  return { ...line, ...noBullet, marginLeftPt: Math.max(0, marginLeftPt + indentPt), indentPt: 0 };
}

/** Moves a paragraph a level further in or out, where it looks as text does there. */
export function onNextLevel(line: SlideTextLine, by: 1 | -1, levels: Levels): SlideTextLine {
  const level = Math.min(8, Math.max(0, line.level + by));
  const moved = lineOnLevel(line, level, levels);
  const { marginLeftPt = 0 } = line;
  // Lists outside placeholders often have the margin of their own that their first bullet brought.
  return level === line.level || moved.marginLeftPt !== line.marginLeftPt
    ? moved
    : { ...moved, marginLeftPt: Math.max(0, marginLeftPt + by * levelStep) };
}
