// Whole words that are pasted among others stand apart from them.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type OrderedSelection, samePosition } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const isLetter = (character: string | undefined) => /[\p{L}\p{N}]/u.test(character ?? '');

/** Whether a selection within a paragraph cuts no word. */
export function isWholeWords({ paragraphs }: WordEditingDocument, { start, end }: OrderedSelection): boolean {
  if (start.paragraph !== end.paragraph || samePosition(start, end)) return false;
  const { text } = paragraphs[start.paragraph]!;
  const isEdge = (at: number) => !isLetter(text[at - 1]) || !isLetter(text[at]);
  return isLetter(text[start.offset]) && isEdge(start.offset) && isEdge(end.offset);
}

/** What pasted words need before and behind them; nothing behind an opening bracket or quotation mark. */
export function blanksAround(
  { document: { paragraphs }, range: { start, end } }: WordEdit,
  pasted: string,
): readonly [before: string, after: string] {
  const before = paragraphs[start.paragraph]!.text[start.offset - 1];
  const after = paragraphs[end.paragraph]!.text[end.offset];
  return [
    before !== undefined && !/[\s\p{Ps}\p{Pi}"']/u.test(before) ? ' ' : '',
    isLetter(after) && !/\s$/.test(pasted) ? ' ' : '',
  ];
}
