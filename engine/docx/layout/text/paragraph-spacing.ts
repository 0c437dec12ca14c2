// The room between paragraphs.
import type { WordBlock } from '#docx/model/document.ts';
import type { ParagraphStyle, WordParagraph } from '#docx/model/paragraph.ts';
import type { LineGrid } from '#docx/model/section.ts';

export interface SpacingRules {
  /** The spaces of two paragraphs add up, instead of the larger one standing for both. */
  readonly addsSpaces: boolean;
  readonly lines: { readonly grid: LineGrid | undefined };
}

/** What a paragraph asks for above itself or below. */
function spaceOf(style: ParagraphStyle, side: 'before' | 'after', { lines }: SpacingRules): number {
  const count = style[`${side}Lines`];
  const pitch = lines.grid?.linePitch;
  return count && pitch ? count * pitch : style[side];
}

/** Paragraphs of one style may leave theirs out; web pages have no space between the items of a list. */
function spacingBetween(previous: WordParagraph, current: WordParagraph, rules: SpacingRules): number {
  const isList = previous.listFormat !== undefined && current.listFormat !== undefined;
  const { afterAuto, styleId, contextualSpacing } = previous.style;
  const after = isList && afterAuto ? 0 : spaceOf(previous.style, 'after', rules);
  const before = isList && current.style.beforeAuto ? 0 : spaceOf(current.style, 'before', rules);
  const gap = rules.addsSpaces ? after + before : Math.max(after, before);
  if (styleId !== current.style.styleId) return gap;
  const left = contextualSpacing ? after : 0;
  const right = current.style.contextualSpacing ? before : 0;
  return Math.max(0, gap - left - right);
}

/**
 * What a paragraph keeps free above its first line, behind the block before it in the same column. Automatic space is
 * none where a text or a cell begins.
 */
export function spaceAbove(
  previous: WordBlock | undefined,
  current: WordParagraph,
  rules: SpacingRules,
  isStart = false,
): number {
  if (previous?.kind === 'paragraph') return spacingBetween(previous, current, rules);
  return isStart && current.style.beforeAuto ? 0 : spaceOf(current.style, 'before', rules);
}

/** What a paragraph keeps free below its last line, at the end of a cell or another closed text. */
export const spaceBelow = ({ style }: WordParagraph): number => (style.afterAuto ? 0 : style.after);
