// What-If data tables: each result is what a formula beside the table gives once other values stand in the input cells.
import type { Paced } from '#core/bytes/paced.ts';
import { CalculationPass, type CalculationTarget } from '#xlsx/calculation/calculation-pass.ts';
import type { DirtyCells } from '#xlsx/calculation/changes/dirty-cells.ts';
import { scratchOf } from '#xlsx/calculation/scratch-book.ts';
import type { HostOptions } from '#xlsx/calculation/workbook-host.ts';
import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { positionIn, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt } from '#xlsx/model/cells/moved-cells.ts';
import type { CellPlace, Workbook } from '#xlsx/model/workbook.ts';

export interface StoredTable {
  readonly sheet: number;
  /** The first of the results, which carries the settings. */
  readonly cell: Cell;
}

/** One setting of the input cells. */
export interface Trial {
  /** Each input cell takes what stands in another cell. */
  readonly inputs: readonly { readonly place: CellPlace; readonly from: CellPlace }[];
  /** The formulas whose results are wanted; `at` counts the table's cells row by row. */
  readonly results: readonly { readonly formula: CellPlace; readonly at: number }[];
}

/** The row and the column that hold the table's formulas and the values to try. */
export function edgesOf({ cell }: StoredTable): readonly Range[] {
  const { top, left, bottom, right } = cell.dataTable!.range;
  return [
    { top: top - 1, left: left - 1, bottom: top - 1, right },
    { top: top - 1, left: left - 1, bottom, right: left - 1 },
  ];
}

/** None when the table has lost an input cell, holds one itself, or has no room for its formulas. */
export function trialsOf({ sheet, cell }: StoredTable): readonly Trial[] {
  const { range, twoInputs, rowInput, firstInput, secondInput } = cell.dataTable!;
  const { top, left, bottom, right } = range;
  const first = inputPlace(sheet, firstInput);
  const second = inputPlace(sheet, secondInput);
  if (!first || (twoInputs && !second) || top === 1 || left === 1) return [];
  const whole = { top: top - 1, left: left - 1, bottom, right };
  // With one input, nothing of the table stands in the corner.
  const isFree = ({ row, column }: CellPlace) =>
    !rangeHolds(whole, row, column) || (!twoInputs && row === whole.top && column === whole.left);
  if ([first, second].some(place => place && !isFree(place))) return [];
  const rows = numbersBetween(top, bottom);
  const columns = numbersBetween(left, right);
  const above = (column: number): CellPlace => ({ sheet, row: top - 1, column });
  const beside = (row: number): CellPlace => ({ sheet, row, column: left - 1 });
  const resultOf = (formula: CellPlace, row: number, column: number) => ({
    formula,
    at: (row - top) * columns.length + column - left,
  });
  if (twoInputs) {
    return rows.flatMap(row =>
      columns.map(column => ({
        inputs: [
          { place: first, from: above(column) },
          { place: second!, from: beside(row) },
        ],
        results: [resultOf(above(left - 1), row, column)],
      })),
    );
  }
  if (rowInput) {
    return columns.map(column => ({
      inputs: [{ place: first, from: above(column) }],
      results: rows.map(row => resultOf(beside(row), row, column)),
    }));
  }
  return rows.map(row => ({
    inputs: [{ place: first, from: beside(row) }],
    results: columns.map(column => resultOf(above(column), row, column)),
  }));
}

/**
 * Runs the trials in a copy of the workbook. `reached` are the cells that depend on the input cells; of these, only what
 * the table's formulas read is calculated.
 */
export function* triedResults(
  { sheet, cell }: StoredTable,
  trials: readonly Trial[],
  { book, reached, options }: { book: Workbook; reached: DirtyCells; options: HostOptions },
): Paced<Arr> {
  const scratch = scratchOf(book);
  const cells = book.sheets.find(({ id }) => id === sheet)!.cells;
  const results: Scalar[] = [];
  for (const [index, trial] of trials.entries()) {
    setInputs(trial, cells, scratch);
    const pass = new CalculationPass(scratch, reached.settled(), options);
    for (const { formula, at } of trial.results) results[at] = pass.resultOf(formula);
    yield index / trials.length;
  }
  const { top, left, bottom, right } = cell.dataTable!.range;
  return new Arr(bottom - top + 1, right - left + 1, results);
}

function setInputs({ inputs }: Trial, cells: CellGrid, scratch: CalculationTarget): void {
  for (const { place, from } of inputs) {
    const tried = cells.at(from.row, from.column);
    const written = scratch.writableCells(place.sheet);
    if (!tried) {
      written.delete(place.row, place.column);
      continue;
    }
    const { formula, array, dataTable, spilled, uncached, ...plain } = cellAt(tried, place.row, place.column);
    written.set(plain);
  }
}

function inputPlace(sheet: number, address: string | undefined): CellPlace | undefined {
  const place = positionIn(address);
  return place && { sheet, ...place };
}

const numbersBetween = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => from + at);
