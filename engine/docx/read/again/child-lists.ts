// Lists over the children of a long element, made anew only for the children that changed since the last version.
import type { XmlNode } from '#core/xml/node.ts';

/** Shorter elements are listed afresh. */
const MIN_CHILDREN = 32;
/** Documents whose lists are kept side by side. */
const RECENT_LISTS = 4;
const ENDS_COMPARED = 4;

export interface ChildListSlot<T> {
  last?: {
    readonly node: WeakRef<XmlNode>;
    readonly list: readonly T[];
    /** Where each child's items start in `list`, and the list's length. */
    readonly starts: readonly number[];
  };
}

export interface SlotReads {
  matched: number;
  missed: number;
}

/** What `listOf` gives for each child, joined; children that the slot's last element had too aren't asked again. */
export function childLists<T>(
  slot: ChildListSlot<T>,
  node: XmlNode,
  listOf: (child: XmlNode) => readonly T[],
): readonly T[] {
  const { children } = node;
  if (children.length < MIN_CHILDREN) return children.flatMap(listOf);
  const last = slot.last;
  const lastNode = last?.node.deref();
  if (last && lastNode === node) return last.list;
  const before = lastNode?.children ?? [];
  const shorter = Math.min(before.length, children.length);
  let head = 0;
  while (head < shorter && before[head] === children[head]) head++;
  let tail = 0;
  while (tail < shorter - head && before.at(-1 - tail) === children.at(-1 - tail)) tail++;
  const list: T[] = last ? last.list.slice(0, last.starts[head]) : [];
  const starts = last ? last.starts.slice(0, head) : [];
  for (let at = head; at < children.length - tail; at++) {
    starts.push(list.length);
    for (const item of listOf(children[at]!)) list.push(item);
  }
  if (last && tail > 0) {
    const from = before.length - tail;
    const shift = list.length - last.starts[from]!;
    for (let at = from; at < before.length; at++) starts.push(last.starts[at]! + shift);
    for (let at = last.starts[from]!; at < last.list.length; at++) list.push(last.list[at]!);
  }
  starts.push(list.length);
  slot.last = { node: new WeakRef(node), list, starts };
  return list;
}

/** The slot whose last element is an earlier version of this one, else a free or the oldest one; it moves to the front. */
export function recentLists<T>(slots: ChildListSlot<T>[], node: XmlNode, reads: SlotReads): ChildListSlot<T> {
  let found: ChildListSlot<T> | undefined;
  let free: ChildListSlot<T> | undefined;
  for (const slot of slots) {
    const last = slot.last?.node.deref();
    if (last === undefined) free ??= slot;
    else if (sharesEnds(last, node)) {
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

function sharesEnds(a: XmlNode, b: XmlNode): boolean {
  if (a === b) return true;
  const compared = Math.min(a.children.length, b.children.length, ENDS_COMPARED);
  for (let at = 0; at < compared; at++) {
    if (a.children[at] === b.children[at] || a.children.at(-1 - at) === b.children.at(-1 - at)) return true;
  }
  return false;
}
