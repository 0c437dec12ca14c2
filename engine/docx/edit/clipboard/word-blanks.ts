// Whole words that are pasted among others stand apart from them.
import { cloneTree } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type OrderedSelection, samePosition } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { InsertedLine } from '#docx/edit/text/replace-range.ts';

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

/** Whether the blank behind pasted words would stand beside another one. */
export function hasBlankTooMany({ document, range: { end } }: WordEdit, pasted: string): boolean {
  return / $/.test(pasted) && /\s/.test(document.paragraphs[end.paragraph]!.text[end.offset] ?? '');
}

export function withoutLastBlank(content: InsertedLine['content']): InsertedLine['content'] {
  const last = content.at(-1);
  if (last === undefined) return content;
  const others = content.slice(0, -1);
  if (typeof last === 'string') return [...others, last.replace(/ $/, '')];
  const run = cloneTree(last);
  const text = walk(run, 't').at(-1);
  const letters = text?.children.at(-1);
  if (typeof letters === 'string')
    text!.children = [...text!.children.slice(0, -1), letters.replace(/ $/, '')];
  return [...others, run];
}
