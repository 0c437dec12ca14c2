// What a step did to the paragraphs of its story, so that whoever names some of them by their index can follow.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';

/** From one paragraph on, so many were replaced by others; those behind them only have another index. */
export interface ChangedParagraphs {
  readonly from: number;
  readonly removed: number;
  readonly added: number;
}

/** Of two versions of one story, the later one sharing what stayed. Both counts are 0 for a step that changed other parts alone. */
export function changedParagraphs(
  before: WordEditingDocument,
  after: WordEditingDocument,
): ChangedParagraphs {
  const [old, now] = [before.paragraphs, after.paragraphs];
  const most = Math.min(old.length, now.length);
  let from = 0;
  while (from < most && old[from]!.node === now[from]!.node) from++;
  let behind = 0;
  while (behind < most - from && old.at(-1 - behind)!.node === now.at(-1 - behind)!.node) behind++;
  return { from, removed: old.length - behind - from, added: now.length - behind - from };
}

/** The index that a paragraph has after the step; nothing for one that is gone. A changed one is where it was. */
export function followParagraph(
  { from, removed, added }: ChangedParagraphs,
  paragraph: number,
): number | undefined {
  if (paragraph < from) return paragraph;
  if (paragraph >= from + removed) return paragraph - removed + added;
  return paragraph < from + added ? paragraph : undefined;
}
