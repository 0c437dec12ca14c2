// The room between paragraphs.
import type { WordBlock } from '#docx/model/document.ts';
import type { ParagraphStyle, WordParagraph } from '#docx/model/paragraph.ts';

type Spacing = Pick<ParagraphStyle, 'before' | 'after' | 'styleId' | 'contextualSpacing'>;

/** The larger of the two spaces that meet; paragraphs of one style may leave theirs out. */
export function paragraphSpacingBetween(previous: Spacing, current: Spacing): number {
  const gap = Math.max(previous.after, current.before);
  if (previous.styleId !== current.styleId) return gap;
  const left = previous.contextualSpacing ? previous.after : 0;
  const right = current.contextualSpacing ? current.before : 0;
  return Math.max(0, gap - left - right);
}

/** What a paragraph keeps free above its first line, behind the block before it in the same column. */
export function spaceAbove(previous: WordBlock | undefined, current: WordParagraph): number {
  if (previous?.kind !== 'paragraph') return current.style.before;
  return paragraphSpacingBetween(previous.style, current.style);
}
