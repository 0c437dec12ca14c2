// Fields and controls that are one object of the text: the caret stands before or behind them, and within only those that
// are filled by typing.
import type { LosslessNode } from '#core/lossless/node.ts';
import { takesText } from '#docx/edit/forms/fill-text.ts';
import { flattenInline, positioned } from './inline-items.ts';

export interface ObjectSpan {
  readonly start: number;
  readonly end: number;
}

const kept = new WeakMap<LosslessNode, readonly ObjectSpan[]>();

/** The objects of a paragraph that are longer than a character; the same list for a paragraph that can't change. */
function keptObjectSpans(paragraph: LosslessNode): readonly ObjectSpan[] {
  const known = kept.get(paragraph);
  if (known) return known;
  const spans = positioned(flattenInline(paragraph))
    .filter(({ atomic, start, end }) => atomic && end - start > 1 && !takesText(paragraph, start, end))
    .map(({ start, end }) => ({ start, end }));
  if (Object.isFrozen(paragraph)) kept.set(paragraph, spans);
  return spans;
}

/** The offset, or the end of the object around it: the one in the direction of `by`, else the nearer one. */
export function outsideObjects(paragraph: LosslessNode, offset: number, by = 0): number {
  const span = keptObjectSpans(paragraph).find(({ start, end }) => start < offset && offset < end);
  if (!span) return offset;
  const isForward = by === 0 ? offset - span.start > span.end - offset : by > 0;
  return isForward ? span.end : span.start;
}
