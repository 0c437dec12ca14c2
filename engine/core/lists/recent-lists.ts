// The last few long lists that somebody worked on: of the next version of one only what an edit changed costs work.
import { type ChangedItems, changedSince } from './changed-items.ts';

/** Shorter lists are gone through as quickly. */
const FEWEST = 32;
/** Lists that are worked on side by side, such as the cells of a row at several widths. */
const MOST = 8;
/** An edit leaves some of the items at either end. */
const ENDS = 4;

export const isLongList = ({ length }: readonly unknown[]): boolean => length >= FEWEST;

interface KnownList<T, V> {
  readonly list: WeakRef<readonly T[]>;
  readonly value: V;
}

/** What was made of the version before, and how the list has changed since. */
export interface EarlierList<V> extends ChangedItems {
  readonly value: V;
}

export class RecentLists<T, V> {
  readonly #known: KnownList<T, V>[] = [];

  /** `fits` tells whether a value may be gone on with. */
  earlier(list: readonly T[], fits: (value: V) => boolean = () => true): EarlierList<V> | undefined {
    const at = this.#find(list, fits);
    const old = this.#known[at]?.list.deref();
    return old && { value: this.#known[at]!.value, ...changedSince(old, list) };
  }

  /** Takes the place of the version before. */
  keep(list: readonly T[], value: V, fits?: (value: V) => boolean): void {
    const at = this.#find(list, fits);
    if (at >= 0) this.#known.splice(at, 1);
    this.#known.unshift({ list: new WeakRef(list), value });
    this.#known.length = Math.min(this.#known.length, MOST);
  }

  #find(list: readonly T[], fits: (value: V) => boolean = () => true): number {
    return this.#known.findIndex(known => {
      const old = known.list.deref();
      return old !== undefined && sharesEnds(old, list) && fits(known.value);
    });
  }
}

/** Whether one list may be an earlier version of the other. */
export function sharesEnds(one: readonly unknown[], other: readonly unknown[]): boolean {
  const compared = Math.min(one.length, other.length, ENDS);
  for (let at = 0; at < compared; at++)
    if (one[at] === other[at] || one.at(-1 - at) === other.at(-1 - at)) return true;
  return false;
}
