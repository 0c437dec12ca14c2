// Where the lines of a stored sheet stand now, after rows and columns were inserted and deleted.
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { LineShift } from '#xlsx/model/sheet.ts';

interface Run {
  /** Stored lines. */
  readonly from: number;
  readonly to: number;
  /** How far they moved. */
  readonly by: number;
}

export class MovedLines {
  readonly #runs: readonly Run[];

  constructor(shifts: readonly LineShift[], axis: LineShift['axis']) {
    const limit = axis === 'row' ? lastRow : lastColumn;
    this.#runs = shifts
      .filter(shift => shift.axis === axis)
      .reduce<Run[]>(
        (runs, shift) => runs.flatMap(run => shifted(run, shift, limit)),
        [{ from: 1, to: limit, by: 0 }],
      );
  }

  /** Whether every line stands where it is stored. */
  get areInPlace(): boolean {
    return this.#runs.length === 1 && this.#runs[0].by === 0;
  }

  /** The line's place now, or 0 when it is gone. */
  now(stored: number): number {
    const run = this.#runs.find(each => each.to >= stored);
    return run && run.from <= stored ? stored + run.by : 0;
  }

  /** The lines up to `last` that are still there, in ascending order. */
  *moves(last: number): Generator<{ readonly from: number; readonly to: number }> {
    for (const { from, to, by } of this.#runs) {
      for (let line = from; line <= Math.min(to, last); line++) yield { from: line, to: line + by };
    }
  }
}

function shifted(run: Run, { at, count }: LineShift, limit: number): Run[] {
  const cut = (from: number, to: number, by: number): Run[] => {
    const end = Math.min(to, limit - by);
    return from <= end ? [{ from, to: end, by }] : [];
  };
  const { from, to, by } = run;
  // In stored lines: where what moves begins, and where what stays ends.
  const moving = Math.max(from, (count > 0 ? at : at - count) - by);
  return [...cut(from, Math.min(to, at - by - 1), by), ...cut(moving, to, by + count)];
}
