// Where the formulas of a run stand after lines came or went.

import type { Reads } from '#xlsx/calculation/readers/reads.ts';
import type { Program } from '#xlsx/formula/parser/program.ts';
import { shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { LineMove } from './changed-areas.ts';

export interface FormulaRun {
  readonly sheet: number;
  readonly column: number;
  readonly from: number;
  readonly to: number;
  readonly program: Program;
  readonly reads: Reads;
  /** The area of an array formula: its results stand there too, and a change of them calls for the formula. */
  readonly output: Range | undefined;
  /** An array that found no room: it is tried again whenever something changes. */
  readonly blocked: boolean;
}

interface Stretch {
  readonly column: number;
  readonly from: number;
  readonly to: number;
}

/**
 * The rows of a run now, from top to bottom, in stretches within which all formulas still say the same seen from their
 * cells. They part where a formula and what it reads were on different sides of the moved lines.
 */
export function* movedStretches(run: FormulaRun, { sheet, shift }: LineMove): Generator<Stretch> {
  const moves = run.sheet === sheet;
  if (shift.axis === 'column') {
    const column = moves ? shiftSpan(run.column, run.column, shift)?.[0] : run.column;
    if (column !== undefined) yield { column, from: run.from, to: run.to };
    return;
  }
  let from = run.from;
  for (const to of [...lastRows(run, sheet, shift.at, shift.count), run.to]) {
    const rows = moves ? shiftSpan(from, to, shift) : ([from, to] as const);
    if (rows) yield { column: run.column, from: rows[0], to: rows[1] };
    from = to + 1;
  }
}

/** The rows in the run before which and behind which lines move in another way, for its cells or for what they read. */
function lastRows(run: FormulaRun, sheet: number, at: number, count: number): readonly number[] {
  const { reads, from, to } = run;
  if (from === to) return [];
  // These may name cells that they don't read.
  if (reads.seesPlaces) return Array.from({ length: to - from }, (_, index) => from + index);
  const distances = new Set(run.sheet === sheet ? [0] : []);
  const edges = new Set<number>();
  for (const { sheet: read = run.sheet, top, bottom } of reads.areas) {
    if (read !== sheet) continue;
    const isOneRow = top.relative === bottom.relative && top.at === bottom.at;
    for (const { at: distance, relative } of [top, bottom]) {
      if (!relative) continue;
      distances.add(distance);
      // Ranges that lose their first or last lines all end at the same one: each is another distance away from its formula.
      const [first, end] = [Math.max(at - distance, from), Math.min(at - count - distance, to)];
      if (!isOneRow) for (let row = first; row < end; row++) edges.add(row);
    }
  }
  for (const distance of distances) {
    edges.add(at - 1 - distance);
    if (count < 0) edges.add(at - count - 1 - distance);
  }
  return [...edges].filter(row => row >= from && row < to).sort((one, other) => one - other);
}
