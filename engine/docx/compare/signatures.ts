// Under whose name each change of a comparison comes.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { ComparedParagraph } from './compared-paragraph.ts';
import type { TextEdit } from './text-edits.ts';

export interface Signatures {
  /** Of blocks and rows that the revised document has alone, or lacks. */
  readonly ofBlock: (block: LosslessNode) => TrackingStamp;
  readonly ofEdit: (edit: TextEdit, revised: ComparedParagraph) => TrackingStamp;
}

/** All changes are one person's. */
export const signedBy = (track: TrackingStamp): Signatures => ({ ofBlock: () => track, ofEdit: () => track });
