// Work that gives most long lists back just as they are: of the next version of one it looks at what changed, not at all.
import { isLongList, RecentLists } from './recent-lists.ts';

export class RarelyChanged<T> {
  readonly #leftAlone = new RecentLists<T, true>();

  /**
   * What `change` makes of a list: the same list where it finds nothing to do. It is also asked about stretches of a list,
   * which hold the items beside those that an edit changed.
   */
  changed(list: readonly T[], change: (items: readonly T[]) => readonly T[]): readonly T[] {
    if (!isLongList(list)) return change(list);
    const last = this.#leftAlone.earlier(list);
    const near = last && list.slice(Math.max(0, last.from - 1), last.to + 1);
    const changed = near && change(near) === near ? list : change(list);
    if (changed === list) this.#leftAlone.keep(list, true);
    return changed;
  }
}
