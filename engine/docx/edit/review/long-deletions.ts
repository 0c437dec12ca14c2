// A deletion over several paragraphs has a record in each of them, and is one change all the same.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { changeOf, isAlike, isLastOfHolder, withNeighbors } from './changed-items.ts';
import { hasTrackedMarkup } from './tracked-markup.ts';

interface Deleted {
  /** The records at the beginning and at the end of a paragraph's text; both are all of it where it went as a whole. */
  readonly head: readonly LosslessNode[];
  readonly tail: readonly LosslessNode[];
  readonly isWhole: boolean;
  readonly mark: LosslessNode | undefined;
}

const isDeletion = (record: LosslessNode | undefined): record is LosslessNode =>
  record !== undefined && hasLocalName(record, 'del');

const deletedIn = (paragraph: LosslessNode | undefined): Deleted | undefined =>
  paragraph && hasTrackedMarkup(paragraph) ? deletionsOf(paragraph) : undefined;

const deletionsOf = rememberedOnceFrozen((paragraph: LosslessNode): Deleted => {
  const items = positioned(flattenInline(paragraph)).filter(item => !item.marker);
  const groups = [items[0], items.at(-1)].map(item =>
    item && isDeletion(changeOf(item)) ? withNeighbors(item, items) : [],
  );
  const [head, tail] = groups.map(group => [...new Set(group.map(item => changeOf(item)!))]);
  const mark = first(first(paragraph, 'pPr'), 'rPr');
  return {
    head: head!,
    tail: tail!,
    isWhole: groups[0]!.length === items.length,
    mark: mark && elements(mark).find(isDeletion),
  };
});

/** Whether what was deleted at the end of a paragraph, and its end, goes on in the next one. */
export function deletionGoesOn(document: WordEditingDocument, paragraph: number): boolean {
  const own = deletedIn(document.paragraph(paragraph)?.node);
  if (!own?.mark || isLastOfHolder(document, paragraph)) return false;
  const next = deletedIn(document.paragraph(paragraph + 1)?.node);
  const [before] = own.tail;
  const behind = next?.head[0] ?? (next?.isWhole ? next.mark : undefined);
  const isOne = before ? isAlike(before, own.mark) : own.isWhole;
  return isOne && behind !== undefined && isAlike(behind, own.mark);
}

/** The records with all others of the same deletions. */
export function withWholeDeletions(
  document: WordEditingDocument,
  records: readonly LosslessNode[],
): readonly LosslessNode[] {
  if (!records.some(isDeletion)) return records;
  const all = new Set(records);
  let run: LosslessNode[] = [];
  const close = () => {
    if (run.some(record => all.has(record))) for (const record of run) all.add(record);
    run = [];
  };
  for (let at = 0; at < document.paragraphCount; at++) {
    if (!deletionGoesOn(document, at)) continue;
    const own = deletedIn(document.paragraph(at)!.node)!;
    const next = deletedIn(document.paragraph(at + 1)!.node)!;
    run.push(...own.tail, own.mark!, ...next.head);
    if (next.isWhole && next.mark && isAlike(next.mark, own.mark!)) run.push(next.mark);
    if (!next.isWhole || !deletionGoesOn(document, at + 1)) close();
  }
  close();
  return all.size === records.length ? records : [...all];
}
