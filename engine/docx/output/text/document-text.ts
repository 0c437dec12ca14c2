// The file of a Word document as lines of text, a long one in pieces.
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { mostParagraphs } from './changed-text.ts';
import { surroundingText, wordText } from './word-text.ts';

/** From a paragraph on; with the first piece comes what stands around the text. */
export function documentText(file: Uint8Array, from = 0, most = mostParagraphs): string[] {
  const { document } = new WordEditorSession(parseDocx(file));
  const { length } = document.paragraphs;
  if (from > 0 && from >= length) throw new Error(`The document has only ${length} paragraphs.`);
  const to = Math.min(length, from + most);
  const lines = wordText(document, { from, to });
  if (to < length) lines.push(`… ${length - to} more paragraphs: read on with from ${to}.`);
  return from === 0 ? [...lines, ...surroundingText(document)] : lines;
}
