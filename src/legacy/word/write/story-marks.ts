// What begins or ends between two letters, such as a bookmark: it waits here until the writer comes to its place.

/** Each mark is given once. */
export class StoryMarks {
  readonly #waiting = new Map<number, string[]>();
  #places: readonly number[] | undefined;

  add(cp: number, markup: string): void {
    const there = this.#waiting.get(cp);
    if (there) there.push(markup);
    else this.#waiting.set(cp, [markup]);
    this.#places = undefined;
  }

  /** The rising positions at which marks were added. */
  get markCps(): readonly number[] {
    this.#places ??= [...this.#waiting.keys()].sort((one, other) => one - other);
    return this.#places;
  }

  /** The first position behind `cp` at which a mark may wait. */
  next(cp: number): number {
    return this.markCps[this.#firstFrom(cp + 1)] ?? Number.POSITIVE_INFINITY;
  }

  takeMarks(cp: number): string {
    const there = this.#waiting.get(cp);
    if (!there || there.length === 0) return '';
    this.#waiting.set(cp, []);
    return there.join('');
  }

  /** All that wait from `start` up to and with `end`, in their order. */
  takeMarksIn(start: number, end: number): string {
    const found: string[] = [];
    const places = this.markCps;
    for (let index = this.#firstFrom(start); index < places.length && places[index]! <= end; index++)
      found.push(this.takeMarks(places[index]!));
    return found.join('');
  }

  #firstFrom(cp: number): number {
    const places = this.markCps;
    let [low, high] = [0, places.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (places[middle]! < cp) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}
