// Formulas that were filled down a column: the file holds them once, and the other cells name the first one's number.
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';

/** How a cell's formula is stored; the first of the group says for which cells it stands. */
export interface SharedFormula {
  readonly si: number;
  readonly ref?: string;
}

/** Cells of a column, one below the other, that share the formula of the first. */
interface Group {
  readonly top: number;
  readonly bottom: number;
  /** Its number among the new groups. */
  readonly index: number;
}

export class SharedFormulas {
  readonly #columns = new Map<number, Group[]>();
  /** How many groups there are. */
  size = 0;
  /** The number of the first one in the file. */
  first = 0;

  /** Groups of a column come from top to bottom. */
  add(column: number, top: number, bottom: number): void {
    const groups = this.#columns.get(column);
    const group = { top, bottom, index: this.size++ };
    if (groups) groups.push(group);
    else this.#columns.set(column, [group]);
  }

  at(row: number, column: number): SharedFormula | undefined {
    const groups = this.#columns.get(column) ?? [];
    let low = 0;
    let high = groups.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (groups[middle].bottom < row) low = middle + 1;
      else high = middle;
    }
    const group = groups[low];
    if (!group || group.top > row) return undefined;
    const { top, bottom, index } = group;
    const si = this.first + index;
    return top === row ? { si, ref: rangeText({ top, bottom, left: column, right: column }) } : { si };
  }
}

/** Other programs share no formula that names another sheet, a table or an error. */
const isShareable = ({ formula, array, dataTable }: Cell) =>
  formula !== undefined && !array && !dataTable && !/[![#]/.test(formula);

interface Run {
  readonly top: number;
  bottom: number;
  readonly at: (rows: number, columns: number) => string;
}

/**
 * Those of the `formulas` that share one. `isNew` tells whether a cell's formula is written at all; `firstNumber` gives the
 * first number that no group of the file has.
 */
export function* sharingFormulas(
  formulas: readonly Cell[],
  isNew: (cell: Cell) => boolean,
  firstNumber: () => Generator<undefined, number>,
): Generator<undefined, SharedFormulas> {
  const runs = new Map<number, Run>();
  const shared = new SharedFormulas();
  const end = (column: number) => {
    const run = runs.get(column);
    runs.delete(column);
    if (run && run.top < run.bottom) shared.add(column, run.top, run.bottom);
  };
  let work = 0;
  for (const cell of formulas.toSorted((one, other) => one.row - other.row)) {
    if (++work % 1024 === 0) yield;
    if (!isShareable(cell) || !isNew(cell)) continue;
    const { row, column, formula } = cell;
    const run = runs.get(column);
    // A cell may have come twice.
    if (row === run?.bottom) continue;
    if (run && row === run.bottom + 1 && run.at(row - run.top, 0) === formula) run.bottom = row;
    else {
      end(column);
      runs.set(column, { top: row, bottom: row, at: formulaTranslator(formula!) });
    }
  }
  for (const column of [...runs.keys()]) end(column);
  if (shared.size > 0) shared.first = yield* firstNumber();
  return shared;
}
