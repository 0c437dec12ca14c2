// Which lists are worth an index: those that are asked a second time. Formulas that are filled down ask the same range again
// at once, while running totals ask another one each time.
import type { Scalar } from '#xlsx/formula/values/arr.ts';

/** To look through a list of this length costs more than to remember it. */
const alwaysKept = 100_000;
const remembered = 8;

export class RecentLists {
  readonly #lists: (readonly Scalar[] | undefined)[] = new Array(remembered).fill(undefined);
  #next = 0;

  /** Whether the list was asked for a short time ago, or is so long that it counts as if. */
  meetsAgain(list: readonly Scalar[]): boolean {
    if (list.length >= alwaysKept || this.#lists.includes(list)) return true;
    this.#lists[this.#next] = list;
    this.#next = (this.#next + 1) % remembered;
    return false;
  }
}
