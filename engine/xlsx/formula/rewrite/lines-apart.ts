// Lines that come or go at several places of a sheet at once: everything on the sheet follows in one go.

/** So many lines that go from `at` on, or come before it, as lines were counted before. */
export interface LinePart {
  readonly at: number;
  readonly count: number;
}

export class LinesApart {
  /** In ascending order; they don't meet. */
  readonly parts: readonly LinePart[];
  /** How many lines there are in the parts before each, and at the end in all of them. */
  readonly #sums: readonly number[];

  constructor(parts: readonly LinePart[]) {
    this.parts = parts;
    const sums = [0];
    for (const { count } of parts) sums.push(sums.at(-1)! + count);
    this.#sums = sums;
  }

  get count(): number {
    return this.#sums.at(-1)!;
  }

  /** How many of the lines that go stand before this one. */
  goneBefore(line: number): number {
    const index = this.#partsBefore(line);
    if (index === 0) return 0;
    const { at, count } = this.parts[index - 1]!;
    return this.#sums[index - 1]! + Math.min(line - at, count);
  }

  /** How many new lines come before this one. */
  comeBefore(line: number): number {
    return this.#sums[this.#partsBefore(line + 1)]!;
  }

  /** The number of parts that begin before the line. */
  #partsBefore(line: number): number {
    let [low, high] = [0, this.parts.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.parts[middle]!.at < line) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}
