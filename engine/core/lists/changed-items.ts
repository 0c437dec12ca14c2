// What an edit changed of a list: the versions of a document share the items that it left alone.
import { identityOf } from './identity.ts';

export interface ChangedItems {
  readonly from: number;
  /** Where the changed items end in the old list. */
  readonly oldTo: number;
  /** The same in the new one. */
  readonly to: number;
}

/** Longer copies cost more than they save. */
const MOST_COPIED = 16_000;

/** Lists that were made unchangeable are read ten times as slowly as their copies. */
const quick = <T>(list: readonly T[]): readonly T[] =>
  Object.isFrozen(list) && list.length < MOST_COPIED ? [...list] : list;

/** What lies between the items that both lists share at their ends. */
export function changedItems<T>(one: readonly T[], other: readonly T[]): ChangedItems {
  const [old, now] = [quick(one), quick(other)];
  return narrowed(old, now, { from: 0, oldTo: old.length, to: now.length });
}

/** The same stretch without the items at its ends that both lists share. */
function narrowed<T>(old: readonly T[], now: readonly T[], { from, oldTo, to }: ChangedItems): ChangedItems {
  let [start, oldEnd, end] = [from, oldTo, to];
  while (start < oldEnd && start < end && old[start] === now[start]) start++;
  while (oldEnd > start && end > start && old[oldEnd - 1] === now[end - 1]) {
    oldEnd--;
    end--;
  }
  return { from: start, oldTo: oldEnd, to: end };
}

/** Of a list, how it differs from the version that was last asked about with it. */
const asked = new WeakMap<readonly unknown[], ChangedItems & { readonly old: number }>();

/** As `changedItems`, for lists that nobody writes into: many ask about the same two versions of a document. */
export function changedSince<T>(old: readonly T[], now: readonly T[]): ChangedItems {
  const last = asked.get(now);
  if (last?.old === identityOf(old)) return last;
  const changed = { ...changedItems(old, now), old: identityOf(old) };
  asked.set(now, changed);
  return changed;
}

/** A list of which each item has a name. */
export interface NamedItems<T> {
  readonly items: readonly T[];
  readonly names: readonly number[];
}

/** The items that are new, or have another name. */
export function changedOrRenamed<T>(old: NamedItems<T>, now: NamedItems<T>): ChangedItems {
  const changed = changedSince(old.items, now.items);
  if (old.names === now.names) return changed;
  const renamed = changedSince(old.names, now.names);
  return {
    from: Math.min(changed.from, renamed.from),
    oldTo: Math.max(changed.oldTo, renamed.oldTo),
    to: Math.max(changed.to, renamed.to),
  };
}

/** The next version of a list, which nobody writes into: `changedSince` then knows what changed without a look. */
export function nextVersion<T>(list: readonly T[], from: number, to: number, by: readonly T[]): readonly T[] {
  const next = replacedItems(list, from, to, by);
  const changed = narrowed(list, next, { from, oldTo: to, to: from + by.length });
  asked.set(next, { ...changed, old: identityOf(list) });
  return next;
}

/** A copy of a long list with other items between two places. */
export function replacedItems<T>(list: readonly T[], from: number, to: number, by: readonly T[]): T[] {
  // Of all ways to copy a list, this one is fast for lists that were made unchangeable, too.
  const copy = [...list];
  if (by.length === to - from) for (let at = 0; at < by.length; at++) copy[from + at] = by[at]!;
  else copy.splice(from, to - from, ...by);
  return copy;
}
