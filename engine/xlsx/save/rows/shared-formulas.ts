// Formulas that were filled down a column: the file holds them once, and the other cells name the first one's number.
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { ChangedRows } from './changed-rows.ts';

/** How a cell's formula is stored; the first of the group says for which cells it stands. */
export interface SharedFormula {
  readonly si: number;
  readonly ref?: string;
}

/** Other programs share no formula that names another sheet, a table or an error. */
const isShareable = ({ formula, array, dataTable }: Cell) =>
  formula !== undefined && !array && !dataTable && !/[![#]/.test(formula);

/** One below the other. */
interface Run {
  readonly cells: Cell[];
  readonly at: (rows: number, columns: number) => string;
}

/**
 * The changed cells that share a formula. `isNew` tells whether a cell's formula is written at all; `firstNumber` gives the
 * first number that no group of the file has.
 */
export function* sharingFormulas(
  changed: ChangedRows,
  isNew: (cell: Cell) => boolean,
  firstNumber: () => number,
): Generator<undefined, ReadonlyMap<Cell, SharedFormula>> {
  const runs = new Map<number, Run>();
  const groups: (readonly Cell[])[] = [];
  const end = (column: number) => {
    const cells = runs.get(column)?.cells ?? [];
    if (cells.length > 1) groups.push(cells);
    runs.delete(column);
  };
  let work = 0;
  for (const row of [...changed.keys()].sort((one, other) => one - other)) {
    for (const [column, cell] of changed.get(row)!) {
      if (!cell || !isShareable(cell) || !isNew(cell)) {
        end(column);
        continue;
      }
      const run = runs.get(column);
      const first = run?.cells[0];
      const isNext = first && row === first.row + run.cells.length;
      if (isNext && run.at(row - first.row, 0) === cell.formula) run.cells.push(cell);
      else {
        end(column);
        runs.set(column, { cells: [cell], at: formulaTranslator(cell.formula!) });
      }
    }
    if (++work % 1024 === 0) yield;
  }
  for (const column of [...runs.keys()]) end(column);
  const shared = new Map<Cell, SharedFormula>();
  let si = groups.length > 0 ? firstNumber() : 0;
  for (const cells of groups) {
    const [{ row: top, column: left }] = cells as readonly [Cell, ...Cell[]];
    const ref = rangeText({ top, left, bottom: top + cells.length - 1, right: left });
    for (const [at, cell] of cells.entries()) shared.set(cell, at === 0 ? { si, ref } : { si });
    si++;
  }
  return shared;
}
