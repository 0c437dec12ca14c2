// One paragraph of two: the first one's text, with tracked changes that lead to the second one's.
import { attribute } from '#core/lossless/attributes.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { isBesideText } from '#docx/edit/review/changed-items.ts';
import { deletedContent } from '#docx/edit/text/deleted-content.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { revisionElement, stampOf } from '#docx/edit/text/mark-revisions.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { containersOf } from '#docx/edit/text/typed-format.ts';
import {
  type ComparedItem,
  type ComparedParagraph,
  cutItems,
  recordKey,
  recordKeys,
} from './compared-paragraph.ts';
import type { TextEdit } from './text-edits.ts';

/** Whose change of the second text stays theirs; nothing where all that differs is one person's doing. */
export type ReviewerOf = (record: LosslessNode | undefined) => TrackingStamp | undefined;
type SignOf = (record: LosslessNode | undefined) => TrackingStamp;

/** Whether all that a link or control holds is replaced. */
type IsWhole = (wrapper: LosslessNode) => boolean;

/**
 * The items of the merged paragraph; `changes` lead from `a` to `b`. What was tracked in `b` stays the change of whoever
 * made it, the rest comes under one name. Comments of `b` come along.
 */
export function mergedItems(
  context: RevisionContext,
  a: ComparedParagraph,
  b: ComparedParagraph,
  changes: readonly TextEdit[],
  track: TrackingStamp,
  reviewerOf: ReviewerOf = stampOf,
): InlineItem[] {
  const { prefix, nextId } = context;
  const edits = withCommentPlaces(changes, a, b);
  const places = (of: (edit: TextEdit) => readonly number[]) => edits.flatMap(of);
  const own = cutItems(
    a,
    places(({ start, end }) => [start, end]),
    prefix,
    nextId,
  );
  const theirs = cutItems(
    b,
    places(({ at, atEnd }) => [at, atEnd]),
    prefix,
    nextId,
  );
  const [known, seen] = [recordKeys(a), recordKeys(b)];
  const merged: InlineItem[] = [];
  const placed = new Set<ComparedItem>();
  let next = 0;
  for (const { start, end, at, atEnd } of edits) {
    while (next < own.length && own[next]!.to <= start) merged.push(own[next++]!.item);
    const removed: ComparedItem[] = [];
    while (next < own.length && own[next]!.from < end) removed.push(own[next++]!);
    const added = theirs.filter(
      each => each.from >= at && each.to <= atEnd && (each.from < each.to || isNewMark(each, placed)),
    );
    const isRemoved = isWhole(own, start, end);
    const around = surroundings(
      removed.length > 0 ? removed : neighborsOf(own, start),
      each => !isRemoved(each) || (hasLocalName(each, 'sdt') && added.some(holds('sdt'))),
    );
    const goes: IsWhole = each => isRemoved(each) && !around.includes(each);
    const deletions = theirs.flatMap(({ item, from }) => {
      const record = from >= at && from <= atEnd ? recordOf(item, 'del') : undefined;
      return record ? [record] : [];
    });
    // Beside what both knew to be deleted, the new deletion says who made it.
    const deletion = deletions.find(record => !known.has(recordKey(record))) ?? deletions[0];
    // Of a replacement in several pieces, only the first one stands beside what was deleted.
    const beside = added.map(({ item }) => recordOf(item, 'ins')).find(record => record !== undefined);
    const deleter = reviewerOf(deletion ?? beside);
    merged.push(
      ...(deleter
        ? deletedByReviewer(context, removed, goes, deleter)
        : deletedItems(context, removed, goes, track)),
    );
    // Letters that stand in a word which somebody changed come back with it.
    const sign: SignOf = record => reviewerOf(record) ?? deleter ?? track;
    const inserted = insertedItems(context, added, around, isWhole(theirs, at, atEnd), sign);
    const lost = deleterAround({ ...a, items: own }, start, end, seen);
    const loss = lost && revisionElement(context, 'del', lost);
    merged.push(
      ...(loss ? inserted.flatMap(item => deletedParts(item, loss, () => false, prefix)) : inserted),
    );
  }
  return [...merged, ...own.slice(next).map(each => each.item)];
}

const isNewMark = (item: ComparedItem, placed: Set<ComparedItem>): boolean => {
  if (!commentMark(item.item.node) || placed.has(item)) return false;
  placed.add(item);
  return true;
};

/** Where a comment begins or ends in text that stayed, nothing but its mark comes in. */
function withCommentPlaces(
  edits: readonly TextEdit[],
  a: ComparedParagraph,
  b: ComparedParagraph,
): readonly TextEdit[] {
  const places = b.items.filter(({ item }) => commentMark(item.node)).map(({ from }) => from);
  const added = [...new Set(places)].flatMap((at): readonly TextEdit[] => {
    if (edits.some(edit => edit.at <= at && at <= edit.atEnd)) return [];
    const last = edits.findLast(edit => edit.atEnd < at);
    const own = at + (last ? last.end - last.atEnd : 0);
    const object = a.items.find(({ item, from, to }) => item.atomic && own > from && own < to);
    const start = Math.min(object?.from ?? own, a.text.length);
    return [{ start, end: start, insert: '', at, atEnd: at }];
  });
  return added.length === 0 ? edits : [...edits, ...added].sort((one, other) => one.at - other.at);
}

const holds =
  (name: string) =>
  ({ item }: ComparedItem) =>
    item.wrappers.some(each => hasLocalName(each, name));

function isWhole(items: readonly ComparedItem[], start: number, end: number): IsWhole {
  const left = new Set<LosslessNode>();
  for (const { item, from, to } of items)
    if (from < to && (from < start || to > end)) for (const each of item.wrappers) left.add(each);
  return wrapper => !left.has(wrapper);
}

const neighborsOf = (
  items: readonly ComparedItem[],
  place: number,
): readonly (ComparedItem | undefined)[] => [
  items.findLast(({ from, to }) => from < to && to <= place),
  items.find(({ from, to }) => from < to && from >= place),
];

/** The links and controls around all of these items, as far as they take new text. */
function surroundings(
  items: readonly (ComparedItem | undefined)[],
  takes: (wrapper: LosslessNode) => boolean,
): readonly LosslessNode[] {
  const [left, right] = [items[0], items.at(-1)].map(each => (each ? containersOf(each.item) : []));
  return left!.filter((each, at) => each === right![at] && takes(each));
}

/** Text that is gone already stays as it is, and so do marks between letters. */
function deletedItems(
  context: RevisionContext,
  items: readonly ComparedItem[],
  goes: IsWhole,
  track: TrackingStamp,
): readonly InlineItem[] {
  const deletion = revisionElement(context, 'del', track);
  return items.flatMap(({ item, text }) =>
    text === '' || recordOf(item, 'del') ? [item] : deletedParts(item, deletion, goes, context.prefix),
  );
}

/**
 * The same for what a reviewer of the copy deleted. Text that somebody else had deleted, or put in, goes a second time:
 * whoever takes one change back leaves the other.
 */
function deletedByReviewer(
  context: RevisionContext,
  items: readonly ComparedItem[],
  goes: IsWhole,
  reviewer: TrackingStamp,
): readonly InlineItem[] {
  const deletion = revisionElement(context, 'del', reviewer);
  const from = items.findIndex(({ text }) => text !== '');
  const to = items.findLastIndex(({ text }) => text !== '');
  return items.flatMap(({ item }, at) => {
    const isOwn = attribute(recordOf(item, 'del'), 'author') === reviewer.author;
    const stays = (item.marker && !isBesideText(item)) || isOwn || at < from || at > to;
    return stays ? [item] : deletedParts(item, deletion, goes, context.prefix);
  });
}

const deletedParts = (
  item: InlineItem,
  deletion: LosslessNode,
  goes: IsWhole,
  prefix: string,
): readonly InlineItem[] =>
  item.text === '' && !isBesideText(item)
    ? [item]
    : (item.parts ?? [item]).map(part => ({
        ...part,
        node: deletedContent(part.node, prefix),
        wrappers: changed(part.wrappers, deletion, goes),
      }));

/**
 * Who deleted the text of a change and on both sides of it: what somebody else puts in there goes with it. Text that moved
 * away may still come back, and then all that was written in it is wanted. So is what was put in beside a deletion that its
 * writer had `seen`.
 */
function deleterAround(
  { items, isEndDeleted }: ComparedParagraph,
  start: number,
  end: number,
  seen: ReadonlySet<string>,
): TrackingStamp | undefined {
  const texts = items.filter(({ item }) => item.text !== '' && !item.marker);
  const sides = [texts.findLast(({ to }) => to <= start), texts.find(({ from }) => from >= end)];
  // What stands before or behind all text of a paragraph that stays is a text of its own.
  if (sides.includes(undefined) && !isEndDeleted) return undefined;
  const replaced = texts.filter(({ from, to }) => from < to && from >= start && to <= end);
  const records = [...sides, ...replaced].flatMap(each => (each ? [recordOf(each.item, 'del')] : []));
  const [first] = records;
  const isByOne = records.every(
    each =>
      each !== undefined &&
      hasLocalName(each, 'del') &&
      !seen.has(recordKey(each)) &&
      attribute(each, 'author') === attribute(first, 'author'),
  );
  return isByOne ? stampOf(first) : undefined;
}

function insertedItems(
  context: RevisionContext,
  items: readonly ComparedItem[],
  around: readonly LosslessNode[],
  comes: IsWhole,
  signOf: SignOf,
): readonly InlineItem[] {
  const insertions = new Map<LosslessNode | undefined, LosslessNode>();
  const insertionOf = (item: InlineItem) => {
    const record = recordOf(item, 'ins');
    let insertion = insertions.get(record);
    if (!insertion) {
      insertion = revisionElement(context, 'ins', signOf(record));
      insertions.set(record, insertion);
    }
    return insertion;
  };
  const isThere = (wrapper: LosslessNode) => around.some(each => localName(each) === localName(wrapper));
  const inserted = (item: InlineItem): InlineItem => {
    const own = containersOf(item).filter(each => comes(each) && !isThere(each));
    return {
      ...item,
      wrappers: [...around, ...changed(own, insertionOf(item), comes)],
      ...(item.parts && { parts: item.parts.map(inserted) }),
    };
  };
  return items.map(({ item }) => (commentMark(item.node) ? { ...item, wrappers: around } : inserted(item)));
}

/** Who inserted all text of a paragraph; nothing where several did, or nobody says so. */
export function inserterOf(paragraph: LosslessNode, reviewerOf: ReviewerOf): TrackingStamp | undefined {
  const records = flattenInline(paragraph)
    .filter(({ text }) => text !== '')
    .map(item => recordOf(item, 'ins'));
  const [first] = records;
  const isByOne = records.every(each => each && attribute(each, 'author') === attribute(first, 'author'));
  return isByOne ? reviewerOf(first) : undefined;
}

/** The tracked change of that kind that an item stands in; moved text comes or goes as well. */
const recordOf = ({ wrappers }: InlineItem, kind: 'ins' | 'del') =>
  wrappers.findLast(each => anyLocalName(each, kind === 'ins' ? ['ins', 'moveTo'] : ['del', 'moveFrom']));

/** A control that comes or goes does so as a whole: the record stands around it, not in it. */
function changed(
  wrappers: readonly LosslessNode[],
  record: LosslessNode,
  isChanged: IsWhole,
): readonly LosslessNode[] {
  const control = wrappers.findIndex(each => hasLocalName(each, 'sdt') && isChanged(each));
  const at = control < 0 ? wrappers.length : control;
  return [...wrappers.slice(0, at), record, ...wrappers.slice(at)];
}
