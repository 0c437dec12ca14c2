// What an edit changed of a list: the versions of a document share the items that it left alone.

export interface ChangedItems {
  readonly from: number;
  /** Where the changed items end in the old list. */
  readonly oldTo: number;
  /** The same in the new one. */
  readonly to: number;
}

/** What lies between the items that both lists share at their ends. */
export function changedItems<T>(old: readonly T[], now: readonly T[]): ChangedItems {
  let from = 0;
  while (from < old.length && from < now.length && old[from] === now[from]) from++;
  let [oldTo, to] = [old.length, now.length];
  while (oldTo > from && to > from && old[oldTo - 1] === now[to - 1]) {
    oldTo--;
    to--;
  }
  return { from, oldTo, to };
}
