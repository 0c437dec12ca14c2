// Where a caret stands after fields of its paragraph have become longer or shorter.
import type { NodePosition, WordPosition } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from './inline-items.ts';

/** Behind the same object as before: whoever has put in a field goes on behind it. */
export function followItems(edit: WordEdit, { paragraph, offset }: WordPosition): NodePosition {
  const { node } = edit.document.paragraph(paragraph)!;
  const now = edit.current(node);
  if (now === node) return { paragraph: now, offset };
  const [before, after] = [node, now].map(each => positioned(flattenInline(each)));
  const last = before!.findLastIndex(({ end }) => end <= offset);
  const by = (after![last]?.end ?? 0) - (before![last]?.end ?? 0);
  return { paragraph: now, offset: offset + (before!.length === after!.length ? by : 0) };
}
