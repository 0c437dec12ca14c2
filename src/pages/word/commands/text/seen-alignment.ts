// Files call the side where lines begin "left", also where they begin at the right. People mean what they see.
import type { Alignment } from '#docx/model/new-content.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';

/** What a stored side is on the page, and the other way round. */
export const turnedSide = (align: Alignment, isRightToLeft = false): Alignment => {
  if (!isRightToLeft) return align;
  return align === 'left' ? 'right' : align === 'right' ? 'left' : align;
};

export function seenAlignment({ justify, align, bidi }: ParagraphStyle): Alignment {
  if (justify) return 'both';
  if (align === 'center') return 'center';
  return turnedSide(align === 'right' || align === 'end' ? 'right' : 'left', bidi);
}
