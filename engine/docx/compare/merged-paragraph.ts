// One paragraph of two: the first one's text, with tracked changes that lead to the second one's.
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { deletedContent } from '#docx/edit/text/deleted-content.ts';
import type { InlineItem } from '#docx/edit/text/inline-items.ts';
import { revisionElement } from '#docx/edit/text/mark-revisions.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { containersOf } from '#docx/edit/text/typed-format.ts';
import { type ComparedItem, type ComparedParagraph, cutItems } from './compared-paragraph.ts';
import type { TextEdit } from './text-edits.ts';

/** An edit, and who made it. */
export interface SignedEdit extends TextEdit {
  readonly track: TrackingStamp;
}

/** Whether all that a link or control holds is replaced. */
type IsWhole = (wrapper: LosslessNode) => boolean;

/** The items of the merged paragraph; `edits` lead from `a` to `b`. */
export function mergedItems(
  context: RevisionContext,
  a: ComparedParagraph,
  b: ComparedParagraph,
  edits: readonly SignedEdit[],
): InlineItem[] {
  const { prefix, nextId } = context;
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
  const merged: InlineItem[] = [];
  let next = 0;
  for (const { start, end, at, atEnd, track } of edits) {
    while (next < own.length && own[next]!.to <= start) merged.push(own[next++]!.item);
    const removed: ComparedItem[] = [];
    while (next < own.length && own[next]!.from < end) removed.push(own[next++]!);
    const added = theirs.filter(({ from, to }) => from < to && from >= at && to <= atEnd);
    const isRemoved = isWhole(own, start, end);
    const around = surroundings(
      removed.length > 0 ? removed : neighborsOf(own, start),
      each => !isRemoved(each) || (hasLocalName(each, 'sdt') && added.some(holds('sdt'))),
    );
    const goes: IsWhole = each => isRemoved(each) && !around.includes(each);
    merged.push(...deletedItems(context, removed, goes, track));
    merged.push(...insertedItems(context, added, around, isWhole(theirs, at, atEnd), track));
  }
  return [...merged, ...own.slice(next).map(each => each.item)];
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
  return items.flatMap(({ item, text }): readonly InlineItem[] => {
    if (text === '') return [item];
    return (item.parts ?? [item]).map(part => ({
      ...part,
      node: deletedContent(part.node, context.prefix),
      wrappers: changed(part.wrappers, deletion, goes),
    }));
  });
}

function insertedItems(
  context: RevisionContext,
  items: readonly ComparedItem[],
  around: readonly LosslessNode[],
  comes: IsWhole,
  track: TrackingStamp,
): readonly InlineItem[] {
  const insertion = revisionElement(context, 'ins', track);
  const isThere = (wrapper: LosslessNode) => around.some(each => localName(each) === localName(wrapper));
  const inserted = (item: InlineItem): InlineItem => {
    const own = containersOf(item).filter(each => comes(each) && !isThere(each));
    return {
      ...item,
      wrappers: [...around, ...changed(own, insertion, comes)],
      ...(item.parts && { parts: item.parts.map(inserted) }),
    };
  };
  return items.map(({ item }) => inserted(item));
}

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
