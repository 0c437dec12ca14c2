// Words that one person changed in a paragraph while another one moved it are changed in the new place, too: else whoever
// accepts everything would lose them.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { ComparedParagraph } from '#docx/compare/paragraphs/compared-paragraph.ts';
import { mergedItems } from '#docx/compare/paragraphs/merged-paragraph.ts';
import { type TextEdit, textEdits } from '#docx/compare/paragraphs/text-edits.ts';
import type { ComparedSide } from '#docx/compare/side.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { movesIn } from '#docx/edit/review/resolving/move-ends.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { recordedEdits } from './combined-view.ts';

/**
 * For paragraphs that moved as a whole. Notes and other objects stay where they were put, and so do changes where the mover
 * changed something as well.
 */
export const bringChangesAlong =
  (combined: ComparedSide, track: TrackingStamp): WordCommand =>
  edit => {
    // Each group holds the records of one move, at its old and its new place.
    for (const records of movesIn(combined.document.body).values()) {
      const [from, to] = ['moveFrom', 'moveTo'].map(kind =>
        paragraphsWith(
          combined.document,
          records.filter(each => hasLocalName(each, kind)),
        ),
      );
      const mover = attribute(records[0], 'author');
      // Old and new paragraphs are paired by their order, so a move with unequal counts is left
      // alone. Without an author, the mover's records could not be told from those of others.
      if (from!.length !== to!.length || !mover) continue;
      if (![...from!, ...to!].every(index => isWhole(combined.document.paragraph(index)!.node))) continue;
      for (const [at, index] of from!.entries())
        repeatChanges(edit, combined, { mover, from: index, to: to![at]! }, track);
    }
    return undefined;
  };

interface MovedParagraph {
  readonly mover: string;
  readonly from: number;
  readonly to: number;
}

function repeatChanges(
  edit: WordEdit,
  combined: ComparedSide,
  { mover, from, to }: MovedParagraph,
  track: TrackingStamp,
): void {
  const [old, moved] = [from, to].map(index => combined.document.paragraph(index)!.node);
  // With the mover's records stripped, the changes still tracked in the copy are those of others.
  const left = withoutChangesBy(mover, old!, edit.nextId);
  // Both readings come from the same node, so their items match one to one, as recordedEdits
  // needs.
  const [before, after] = [combined.read(left, 'base'), combined.read(left, 'final')];
  const own = combined.read(moved!);
  const edits = recordedEdits(before, after).filter(each => isPlainText(each, before, after));
  const placed = placedIn(own.text, before.text, edits);
  // Stops before either paragraph is rebuilt.
  if (placed.length === 0) return;
  // Only the items are filtered, so the places in the text still hold. The comment marks are left
  // out of what is merged into the new place.
  const theirs = { ...after, items: after.items.filter(({ item }) => !commentMark(item.node)) };
  const items = mergedItems(edit, own, theirs, placed, track);
  rebuildInline(edit.paragraph(to), withinMove(items, 'moveTo'), edit.nextId);
  // What came along stands here only as long as the move may be rejected.
  const isBrought = (place: number) => {
    // The place counts items of the old paragraph but looks them up in the final reading, so both
    // have to list the same items in the same order.
    const item = after.items[place];
    return (
      item !== undefined &&
      item.text !== '' &&
      placed.some(each => each.at <= item.from && item.to <= each.atEnd)
    );
  };
  rebuildInline(edit.paragraph(from), withinMove(flattenInline(old!), 'moveFrom', isBrought), edit.nextId);
}

/** The same edits in the text as the mover left it, but for those at places that differ there. */
function placedIn(text: string, before: string, edits: readonly TextEdit[]): readonly TextEdit[] {
  // Say the mover put in four letters at 4, giving start 4, end 4, at 4 and atEnd 8. An edit of 5
  // to 7 then moves to 9 to 11, while one of 4 to 7 touches that place and is dropped.
  const others = text === before ? [] : textEdits(before, text, {});
  return edits.flatMap(each => {
    if (others.some(({ start, end }) => start <= each.end && end >= each.start)) return [];
    // The last difference before the edit is enough, because its atEnd minus end already contains
    // the shift of all earlier ones.
    const last = others.findLast(({ end }) => end < each.start);
    const shift = last ? last.atEnd - last.end : 0;
    // Only start and end are shifted. The other two places point into the changed text, which
    // stays the same.
    return [{ ...each, start: each.start + shift, end: each.end + shift }];
  });
}

function paragraphsWith(
  { paragraphs }: WordEditingDocument,
  records: readonly LosslessNode[],
): readonly number[] {
  // Records are matched by identity, so they must come from this document's own tree and not from
  // a copy.
  const wanted = new Set(records);
  return [...paragraphs.keys()].filter(index =>
    recordsOf(paragraphs[index]!.node).some(each => wanted.has(each)),
  );
}

/** Whether nothing in it stayed. */
const isWhole = (paragraph: LosslessNode): boolean =>
  flattenInline(paragraph).every(({ text, wrappers }) => text === '' || wrappers.some(isRecord));

const recordsOf = (paragraph: LosslessNode): readonly LosslessNode[] => {
  // The paragraph mark has its own records, through which a moved paragraph without text is found
  // as well.
  const look = first(first(paragraph, 'pPr'), 'rPr');
  return [...(look ? elements(look) : []), ...flattenInline(paragraph).flatMap(({ wrappers }) => wrappers)];
};

/** A copy of the paragraph as the others left it. */
function withoutChangesBy(author: string, paragraph: LosslessNode, nextId: () => string): LosslessNode {
  const copy = cloneTree(paragraph);
  // Wrappers that are no records stay, whoever made the changes.
  const isTheirs = (wrapper: LosslessNode) => !isRecord(wrapper) || attribute(wrapper, 'author') !== author;
  const left = (item: InlineItem): InlineItem => ({
    ...item,
    wrappers: item.wrappers.filter(isTheirs),
    ...(item.parts && { parts: item.parts.map(left) }),
  });
  rebuildInline(copy, flattenInline(copy).map(left), nextId);
  return copy;
}

function isPlainText(edit: TextEdit, before: ComparedParagraph, after: ComparedParagraph): boolean {
  // An atomic item may touch the edit but not overlap it: one at 4 to 5 does not hinder an edit of
  // 5 to 8. The removed stretch is checked in the old text and the added one in the new.
  const isPlain = ({ items }: ComparedParagraph, start: number, end: number) =>
    items.every(({ item, from, to }) => !item.atomic || to <= start || from >= end);
  return isPlain(before, edit.start, edit.end) && isPlain(after, edit.at, edit.atEnd);
}

/** What came in stands within the move, and goes with the text around it. */
function withinMove(
  items: readonly InlineItem[],
  kind: 'moveFrom' | 'moveTo',
  isMeant: (place: number) => boolean = () => true,
): readonly InlineItem[] {
  const moveOf = ({ wrappers }: InlineItem) => wrappers.find(each => hasLocalName(each, kind));
  // Starts with the first move found, so that items ahead of it get one, too; later items take the
  // nearest move before them. With moves A and B in the order new, A, new, B, new, the new items
  // go into A, A and B. Without any move, the items stay as they are.
  let move = items.map(moveOf).find(each => each !== undefined);
  return items.map((item, place) => {
    const own = moveOf(item);
    move = own ?? move;
    return own || !move || item.marker || !isMeant(place)
      ? item
      : { ...item, wrappers: [move, ...item.wrappers] };
  });
}
