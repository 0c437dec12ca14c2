// What a step did to the paragraphs of its story, so that whoever names some of them by their index can follow.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';

/** From one paragraph on, so many were replaced by others; those behind them only have another index. */
export interface ChangedParagraphs {
  readonly from: number;
  readonly removed: number;
  readonly added: number;
}

/** Some of a document's paragraphs: from `from` to before `to`. */
export interface ParagraphRange {
  readonly from: number;
  readonly to: number;
}

/**
 * Of two versions of one story, the later one sharing what stayed. Both counts are 0 for a step that changed other
 * parts alone.
 */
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

/** The ranges after another step, which moved those behind it and may join some. */
export function withStep(
  ranges: readonly ParagraphRange[],
  { from, removed, added }: ChangedParagraphs,
): readonly ParagraphRange[] {
  if (removed === 0 && added === 0) return ranges;
  const follow = (paragraph: number) =>
    paragraph <= from ? paragraph : Math.max(from + added, paragraph - removed + added);
  const moved = ranges.map(range => ({ from: follow(range.from), to: follow(range.to) }));
  return joined([...moved, { from, to: from + added }]);
}

/** In order, with those that touch as one. */
function joined(ranges: readonly ParagraphRange[]): readonly ParagraphRange[] {
  const all: ParagraphRange[] = [];
  for (const range of ranges.toSorted((a, b) => a.from - b.from)) {
    const last = all.at(-1);
    if (last && range.from <= last.to)
      all[all.length - 1] = { from: last.from, to: Math.max(last.to, range.to) };
    else all.push(range);
  }
  return all;
}
