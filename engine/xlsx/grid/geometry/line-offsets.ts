// Where rows or columns lie: their edges counted from the sheet's corner.
import type { LineRun } from '#xlsx/model/line-map.ts';

interface Stretch {
  /** The first line whose size isn't that of the lines before it. */
  readonly from: number;
  readonly size: number;
  /** The edge of that line. */
  readonly start: number;
}

/** Sizes of all lines of a sheet, told by runs; whatever the number of lines, a look-up costs a binary search. */
export class LineOffsets {
  readonly last: number;
  readonly #stretches: readonly Stretch[];

  /** `runs` are in ascending order and don't overlap; lines outside of them have the default size. */
  constructor(last: number, defaultSize: number, runs: Iterable<LineRun<number>>) {
    this.last = last;
    const stretches: Stretch[] = [];
    let line = 1;
    let start = 0;
    const add = (to: number, size: number) => {
      if (to < line) return;
      if (stretches.at(-1)?.size !== size) stretches.push({ from: line, size, start });
      start += (to - line + 1) * size;
      line = to + 1;
    };
    for (const run of runs) {
      add(run.from - 1, defaultSize);
      add(Math.min(run.to, last), run.value);
    }
    add(last, defaultSize);
    this.#stretches = stretches;
  }

  /** The same lines with other sizes, as at another zoom; hidden lines stay hidden. */
  scaled(sizeOf: (size: number) => number): LineOffsets {
    const runs = this.#stretches.map(({ from, size }, at) => ({
      from,
      to: (this.#stretches[at + 1]?.from ?? this.last + 1) - 1,
      value: size > 0 ? sizeOf(size) : 0,
    }));
    return new LineOffsets(this.last, 0, runs);
  }

  /** The first visible line at or after the given one; one past the last line where there is none. */
  nextVisible(line: number): number {
    for (let at = line; at <= this.last; ) {
      const stretch = this.#stretchIndex(each => each.from <= at);
      if (this.#stretches[stretch].size > 0) return at;
      at = this.#stretches[stretch + 1]?.from ?? this.last + 1;
    }
    return this.last + 1;
  }

  /** The last visible line at or before the given one; 0 where there is none. */
  previousVisible(line: number): number {
    for (let at = line; at >= 1; ) {
      const stretch = this.#stretches[this.#stretchIndex(each => each.from <= at)];
      if (stretch.size > 0) return at;
      at = stretch.from - 1;
    }
    return 0;
  }

  /** The size that all these lines have; nothing where they differ. */
  commonSize(from: number, to: number): number | undefined {
    const stretch = this.#stretchIndex(each => each.from <= from);
    const next = this.#stretches[stretch + 1];
    return next && next.from <= to ? undefined : this.#stretches[stretch].size;
  }

  /** The size of a line; 0 for a hidden one. */
  size(line: number): number {
    return this.#stretchOf(stretch => stretch.from <= line).size;
  }

  /** The edge before a line; that of one past the last line is the sheet's end. */
  start(line: number): number {
    const { from, size, start } = this.#stretchOf(stretch => stretch.from <= line);
    return start + (line - from) * size;
  }

  /** The line that covers a position; the first or last one outside of the sheet. */
  at(position: number): number {
    const { from, size, start } = this.#stretchOf(stretch => stretch.start <= position);
    const line = size > 0 ? from + Math.floor((position - start) / size) : from;
    return Math.min(Math.max(line, 1), this.last);
  }

  /** The last stretch for which the test holds; it holds for a first part of them, and for the first at least. */
  #stretchOf(test: (stretch: Stretch) => boolean): Stretch {
    return this.#stretches[this.#stretchIndex(test)];
  }

  #stretchIndex(test: (stretch: Stretch) => boolean): number {
    let low = 0;
    let high = this.#stretches.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (test(this.#stretches[middle])) low = middle + 1;
      else high = middle;
    }
    return Math.max(low - 1, 0);
  }
}
