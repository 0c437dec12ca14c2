// Lists over the children of a long element, made anew only for the children that changed since the last version.
import { changedSince } from '#core/lists/changed-items.ts';
import { JoinedLists } from '#core/lists/joined-lists.ts';
import { sharesEnds } from '#core/lists/recent-lists.ts';
import type { XmlNode } from '#core/xml/node.ts';

/** Shorter elements are listed afresh. */
const MIN_CHILDREN = 32;
/** Documents whose lists are kept side by side. */
const RECENT_LISTS = 4;

export interface ChildListSlot<T> {
  last?: {
    readonly node: WeakRef<XmlNode>;
    readonly lists: JoinedLists<T>;
  };
}

export interface SlotReads {
  matched: number;
  missed: number;
}

/**
 * What `listOf` gives for each child, joined; children that the slot's last element had too aren't asked again. While all
 * items stay as they were, the list is the very same.
 */
export function childLists<T>(
  slot: ChildListSlot<T>,
  node: XmlNode,
  listOf: (child: XmlNode) => readonly T[],
  isSame: (one: T, other: T) => boolean = Object.is,
): readonly T[] {
  const { children } = node;
  if (children.length < MIN_CHILDREN) return children.flatMap(listOf);
  const { last } = slot;
  const before = last?.node.deref();
  if (last && before === node) return last.lists.joined;
  const old = before ? last!.lists : new JoinedLists<T>();
  const { from, oldTo, to } = changedSince(before?.children ?? [], children);
  const found = children.slice(from, to).map(listOf);
  const gone = old.lists.slice(from, oldTo);
  const isAsBefore =
    gone.length === found.length && gone.every((list, at) => sameItems(list, found[at]!, isSame));
  const lists = isAsBefore ? old : old.replaced(from, oldTo, found);
  slot.last = { node: new WeakRef(node), lists };
  return lists.joined;
}

const sameItems = <T>(one: readonly T[], other: readonly T[], isSame: (one: T, other: T) => boolean) =>
  one.length === other.length && one.every((item, at) => isSame(item, other[at]!));

/** Cells hold a few paragraphs, but for those around a whole text: these are listed as the body is. */
export const isLongCell = ({ name, children }: XmlNode): boolean => name === 'tc' && children.length >= 1000;

/** The slot whose last element is an earlier version of this one, else a free or the oldest one; it moves to the front. */
export function recentLists<T>(slots: ChildListSlot<T>[], node: XmlNode, reads: SlotReads): ChildListSlot<T> {
  let found: ChildListSlot<T> | undefined;
  let free: ChildListSlot<T> | undefined;
  for (const slot of slots) {
    const last = slot.last?.node.deref();
    if (last === undefined) free ??= slot;
    else if (sharesEnds(last.children, node.children)) {
      found = slot;
      break;
    }
  }
  reads[found ? 'matched' : 'missed']++;
  const chosen = found ?? free ?? (slots.length < RECENT_LISTS ? {} : slots.at(-1)!);
  const at = slots.indexOf(chosen);
  if (at >= 0) slots.splice(at, 1);
  slots.unshift(chosen);
  return chosen;
}
