// What an edit answers of a Word document: all of a short one, and of a long one what is around the changes.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { ParagraphRange } from '#docx/edit/records/changed-paragraphs.ts';
import { wordText } from './word-text.ts';

/** From so many paragraphs on, a document is read in pieces. */
export const mostParagraphs = 1000;
const around = 3;

export function changedText(
  document: WordEditingDocument,
  changed: readonly ParagraphRange[],
  most = mostParagraphs,
): string[] {
  const { length } = document.paragraphs;
  if (length <= most) return wordText(document);
  const lines = [`The document has ${length} paragraphs now. Changed, with those around:`];
  let [told, left] = [0, most];
  for (const { from, to } of changed) {
    const start = Math.max(told, from - around);
    const end = Math.min(length, to + around, start + left);
    if (start >= end) continue;
    if (start > told) lines.push('…');
    lines.push(...wordText(document, { from: start, to: end }));
    [told, left] = [end, left - (end - start)];
    if (left === 0) break;
  }
  return told < length ? [...lines, '…'] : lines;
}
