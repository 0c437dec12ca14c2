// What stands beside the records of a block, one entry for each in their order. Copies hold the same entries until one of
// them is written, so two versions tell at once that nothing differs.

export class SideList<T> {
  #entries: T[];
  #isShared = false;
  /** The entry of a record that speaks for itself. */
  readonly #none: T;

  constructor(length: number, none: T) {
    this.#entries = Array.from({ length }, () => none);
    this.#none = none;
  }

  at(index: number): T {
    return this.#entries[index];
  }

  set(index: number, entry: T): void {
    this.#own()[index] = entry;
  }

  clear(index: number): void {
    if (!Object.is(this.#entries[index], this.#none)) this.set(index, this.#none);
  }

  /** Makes room for a record that comes to this place. */
  insert(index: number): void {
    this.#own().splice(index, 0, this.#none);
  }

  remove(index: number): void {
    this.#own().splice(index, 1);
  }

  /** A write to either of the two doesn't show in the other. */
  copy(): SideList<T> {
    const copy = new SideList<T>(0, this.#none);
    copy.#entries = this.#entries;
    copy.#isShared = this.#isShared = true;
    return copy;
  }

  hasSameEntries(other: SideList<T> | undefined): boolean {
    return other !== undefined && this.#entries === other.#entries;
  }

  #own(): T[] {
    if (this.#isShared) {
      this.#entries = this.#entries.slice();
      this.#isShared = false;
    }
    return this.#entries;
  }
}
