// Keeps what formatting was before a reviewer changed it.
import { cloneTree } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type LookContext, lookIn, rememberLook } from '#docx/edit/text/look-records.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';

/**
 * Has a property element remember what it says now, beside what it said before earlier changes of others. Call the answer
 * after the change: it takes the record away again where everything is as it was.
 */
const tracked =
  (name: 'rPrChange' | 'pPrChange' | 'sectPrChange') =>
  (context: LookContext, properties: LosslessNode, stamp: TrackingStamp | undefined): (() => void) =>
    stamp
      ? rememberLook(context, properties, lookIn(properties).map(cloneTree), name, stamp)
      : () => undefined;

export const trackFormatting = tracked('rPrChange');

export const trackParagraph = tracked('pPrChange');

export const trackSection = tracked('sectPrChange');
