// What rows or columns have: heights, widths, formats. Neighbors mostly have the same, so runs of lines are kept.

export interface LineRun<T> {
  readonly from: number;
  readonly to: number;
  readonly value: T;
}

/** Values by row or column number. It never changes: `patch` and its kin give a new map that shares the runs. */
export class LineMap<T> {
  readonly #runs: readonly LineRun<T>[];

  private constructor(runs: readonly LineRun<T>[]) {
    this.#runs = runs;
  }

  static readonly empty: LineMap<never> = new LineMap<never>([]);

  /** From runs in any order; where they overlap, the later one holds. */
  static of<T>(runs: Iterable<LineRun<T>>): LineMap<T> {
    const list = [...runs];
    const ascending = list.every((run, at) => at === 0 || list[at - 1].to < run.from);
    if (ascending) return new LineMap(joined(list));
    return (LineMap.empty as LineMap<T>).patch(list);
  }

  /** The number of lines that have a value. */
  get size(): number {
    return this.#runs.reduce((sum, run) => sum + run.to - run.from + 1, 0);
  }

  get(line: number): T | undefined {
    const run = this.#runs[this.#firstEndingAt(line)];
    return run && run.from <= line ? run.value : undefined;
  }

  has(line: number): boolean {
    const run = this.#runs[this.#firstEndingAt(line)];
    return run !== undefined && run.from <= line;
  }

  /** The runs in ascending order; they don't overlap, and neighbors of equal value are one run. */
  runs(): readonly LineRun<T>[] {
    return this.#runs;
  }

  /** The runs that reach into the given lines, cut to them. */
  *runsIn(from: number, to: number): Generator<LineRun<T>> {
    for (let at = this.#firstEndingAt(from); at < this.#runs.length; at++) {
      const run = this.#runs[at];
      if (run.from > to) return;
      yield { from: Math.max(run.from, from), to: Math.min(run.to, to), value: run.value };
    }
  }

  /** With the given runs put in; a run whose value is undefined takes the values of its lines away. */
  patch(changes: readonly LineRun<T | undefined>[]): LineMap<T> {
    if (changes.length === 0) return this;
    const ascending = changes.every((run, at) => at === 0 || changes[at - 1].to < run.from);
    if (ascending) return new LineMap(joined(overlaid(this.#runs, changes)));
    return changes.reduce<LineMap<T>>((map, change) => map.patch([change]), this);
  }

  /** After `count` lines were inserted before line `at`; the new lines have the given value, or none. */
  inserted(at: number, count: number, value?: T): LineMap<T> {
    const moved = this.#runs.flatMap((run): LineRun<T>[] => {
      if (run.to < at) return [run];
      if (run.from >= at) return [{ ...run, from: run.from + count, to: run.to + count }];
      return [
        { ...run, to: at - 1 },
        { ...run, from: at + count, to: run.to + count },
      ];
    });
    const map = new LineMap(joined(moved));
    return value === undefined ? map : map.patch([{ from: at, to: at + count - 1, value }]);
  }

  /** After `count` lines from line `at` on were deleted. */
  removed(at: number, count: number): LineMap<T> {
    const end = at + count;
    const moved = this.#runs.flatMap((run): LineRun<T>[] => {
      const from = run.from < at ? run.from : Math.max(run.from, end) - count;
      const to = run.to < at ? run.to : Math.max(run.to, end - 1) - count;
      return from <= to ? [{ ...run, from, to }] : [];
    });
    return new LineMap(joined(moved));
  }

  #firstEndingAt(line: number): number {
    return firstEndingAt(this.#runs, line);
  }
}

/** The runs with the changes, which are in ascending order, put over them. */
function overlaid<T>(runs: readonly LineRun<T>[], changes: readonly LineRun<T | undefined>[]): LineRun<T>[] {
  const list: LineRun<T>[] = [];
  let at = 0;
  let rest = runs[0];
  const next = () => {
    rest = runs[++at];
  };
  for (const { from, to, value } of changes) {
    while (rest && rest.to < from) {
      list.push(rest);
      next();
    }
    if (rest && rest.from < from) list.push({ ...rest, to: from - 1 });
    if (value !== undefined) list.push({ from, to, value });
    while (rest && rest.to <= to) next();
    if (rest && rest.from <= to) rest = { ...rest, from: to + 1 };
  }
  while (rest) {
    list.push(rest);
    next();
  }
  return list;
}

/** The index of the first run that ends at the line or after it. */
function firstEndingAt(runs: readonly LineRun<unknown>[], line: number): number {
  let low = 0;
  let high = runs.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (runs[middle].to < line) low = middle + 1;
    else high = middle;
  }
  return low;
}

function joined<T>(runs: readonly LineRun<T>[]): readonly LineRun<T>[] {
  const list: LineRun<T>[] = [];
  for (const run of runs) {
    const last = list.at(-1);
    if (last && last.to + 1 === run.from && last.value === run.value) {
      list[list.length - 1] = { ...last, to: run.to };
    } else list.push(run);
  }
  return list;
}
