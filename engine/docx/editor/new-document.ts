// A Word document that a list of edits makes of a blank one.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { editDocument } from './edit-document.ts';

/** Edits with which a document is finished: behind them, others are refused or tracked. */
const isLast = ({ op }: WordEditRecord) => ['protect', 'track_changes', 'fill_in'].includes(op);

/** The blank document's own line goes if nothing came of it: behind a full page, it would begin another one. */
export function newDocument(blank: Uint8Array, edits: readonly WordEditRecord[], by: string): Uint8Array {
  const { bytes, document } = editDocument(blank, edits, by);
  const paragraph = document.paragraphs.length - 1;
  const isLeft = paragraph > 0 && document.paragraphs[paragraph]!.node.children.length === 0;
  if (!isLeft) return bytes;
  const end = edits.findLastIndex(edit => !isLast(edit)) + 1;
  const without = [
    ...edits.slice(0, end),
    { op: 'delete_paragraphs' as const, paragraph },
    ...edits.slice(end),
  ];
  return editDocument(blank, without, by).bytes;
}
