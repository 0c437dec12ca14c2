// Lists joined into one, of which an edit changes a few: the next version copies the others without a look at them.
import { nextVersion } from './changed-items.ts';

type Lists<T> = readonly (readonly T[])[];

export class JoinedLists<T> {
  readonly lists: Lists<T>;
  /** Where each list begins in the joined one, and how long that is. */
  readonly starts: readonly number[];
  #joined: readonly T[] | undefined;
  #isAsked = false;

  constructor(lists: Lists<T> = [], starts = startsOf(lists), joined?: readonly T[]) {
    this.lists = lists;
    this.starts = starts;
    this.#joined = joined;
  }

  /** How many items there are in all. */
  get count(): number {
    return this.starts.at(-1)!;
  }

  /** All items in their order, made when somebody first asks. */
  get joined(): readonly T[] {
    this.#isAsked = true;
    this.#joined ??= this.lists.flat();
    return this.#joined;
  }

  /** Which list holds an item. */
  listOf(item: number): number {
    let [low, high] = [0, this.lists.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.starts[middle]! <= item) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  at(item: number): T | undefined {
    const list = this.listOf(item);
    return this.lists[list]?.[item - this.starts[list]!];
  }

  /** The next version, with other lists between two places. */
  replaced(from: number, to: number, by: Lists<T>): JoinedLists<T> {
    const { lists, starts } = this;
    const isAsLong =
      by.length === to - from && by.every(({ length }, at) => length === lists[from + at]!.length);
    const next = nextVersion(lists, from, to, by);
    // Who asked for the joined list of this version will ask for that of the next one.
    const joined = this.#isAsked
      ? nextVersion(this.joined, starts[from]!, starts[to]!, by.flat())
      : undefined;
    return new JoinedLists(next, isAsLong ? starts : startsOf(next), joined);
  }
}

function startsOf(lists: Lists<unknown>): readonly number[] {
  let count = 0;
  const starts = lists.map(({ length }) => {
    count += length;
    return count - length;
  });
  starts.push(count);
  return starts;
}
