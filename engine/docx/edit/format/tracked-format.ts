// Keeps what formatting was before a reviewer changed it.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { revisionElement } from '#docx/edit/text/mark-revisions.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';

/** What a record of earlier properties doesn't hold. */
const BESIDE = new Set(['rPr', 'sectPr', 'rPrChange', 'pPrChange', 'ins', 'del', 'moveFrom', 'moveTo']);

/**
 * Has a property element remember what it says now, or what it said before an earlier change. Call the answer after the
 * change: it takes the record away again where everything is as it was.
 */
function tracked(
  context: RevisionContext,
  properties: LosslessNode,
  name: 'rPrChange' | 'pPrChange',
  stamp: TrackingStamp | undefined,
): () => void {
  if (stamp === undefined) return () => {};
  const own = () => elements(properties).filter(each => !BESIDE.has(localName(each)));
  const earlier = first(properties, name);
  const before = earlier ? elements(elements(earlier)[0] ?? earlier) : own().map(cloneTree);
  const record = earlier ?? revisionElement(context, name, stamp);
  if (!earlier) {
    opened(record).children.push(create(properties.name, {}, before));
    opened(properties).children.push(record);
  }
  const said = before.map(serialize).join('');
  return () => {
    if (own().map(serialize).join('') === said) remove(properties, record);
  };
}

export const trackFormatting = (
  context: RevisionContext,
  properties: LosslessNode,
  stamp: TrackingStamp | undefined,
): (() => void) => tracked(context, properties, 'rPrChange', stamp);

export const trackParagraph = (
  context: RevisionContext,
  properties: LosslessNode,
  stamp: TrackingStamp | undefined,
): (() => void) => tracked(context, properties, 'pPrChange', stamp);
