// A Word document that a list of edits makes of a blank one.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { editDocument } from './edit-document.ts';

/** The blank document's own line goes if nothing came of it: behind a full page, it would begin another one. */
export function newDocument(blank: Uint8Array, edits: readonly WordEditRecord[], by: string): Uint8Array {
  const { bytes, document } = editDocument(blank, edits, by);
  const paragraph = document.paragraphs.length - 1;
  const isLeft = paragraph > 0 && document.paragraphs[paragraph]!.node.children.length === 0;
  return isLeft ? editDocument(bytes, [{ op: 'delete_paragraphs', paragraph }], by).bytes : bytes;
}
