// Fields and controls that are one object of the text: the caret stands before or behind them, and within only those that
// are filled by typing.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { takesText } from '#docx/edit/forms/fill-text.ts';
import { flattenInline, positioned } from './inline-items.ts';

export interface ObjectSpan {
  readonly start: number;
  readonly end: number;
}

/** The objects of a paragraph that are longer than a character; the same list for a paragraph that can't change. */
const keptObjectSpans = rememberedOnceFrozen((paragraph: LosslessNode): readonly ObjectSpan[] =>
  positioned(flattenInline(paragraph))
    .filter(({ atomic, start, end }) => atomic && end - start > 1 && !takesText(paragraph, start, end))
    .map(({ start, end }) => ({ start, end })),
);

/** The offset, or the end of the object around it: the one in the direction of `by`, else the nearer one. */
export function outsideObjects(paragraph: LosslessNode, offset: number, by = 0): number {
  const span = keptObjectSpans(paragraph).find(({ start, end }) => start < offset && offset < end);
  if (!span) return offset;
  const isForward = by === 0 ? offset - span.start > span.end - offset : by > 0;
  return isForward ? span.end : span.start;
}
