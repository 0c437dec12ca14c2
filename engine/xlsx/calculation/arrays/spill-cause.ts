// Why a dynamic array shows #SPILL!, and which cells stand in its way.

import { leavesSheet, wholeReach } from '#xlsx/calculation/spills/whole-lines.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { programOf } from '#xlsx/formula/parser/program.ts';
import { asArray } from '#xlsx/formula/values/arr.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import {
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeHolds,
  rangesMeet,
} from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export type SpillCause =
  /** The formula stands in a table, where nothing may spill. */
  | { readonly cause: 'table' }
  /** The result would run over the sheet's edge. */
  | { readonly cause: 'tooBig' }
  /** Filled cells, or merged ones, in the order in which they are read. */
  | { readonly cause: 'notBlank' | 'merged'; readonly obstructions: readonly Position[] };

/** The cause for a cell that shows #SPILL!; nothing for any other cell, and when nothing stands in the way any more. */
export function spillCause(book: Workbook, sheet: Sheet, anchor: Cell): SpillCause | undefined {
  if (anchor.value !== '#SPILL!' || anchor.valueType !== 'e' || anchor.formula === undefined)
    return undefined;
  if (sheet.tables.some(({ range }) => rangeHolds(range, anchor.row, anchor.column)))
    return { cause: 'table' };
  const { formula, row, column } = anchor;
  if (leavesSheet(programOf(formula, row, column).expr, row, column)) return { cause: 'tooBig' };
  const range = wantedRange(book, sheet, anchor);
  if (!range) return undefined;
  if (range.bottom > lastRow || range.right > lastColumn) return { cause: 'tooBig' };
  const filled: Position[] = [];
  sheet.cells.forEachIn(range, cell => {
    if (cell.address !== anchor.address && !isBlank(cell))
      filled.push({ row: cell.row, column: cell.column });
  });
  if (filled.length > 0) return { cause: 'notBlank', obstructions: filled };
  const merged = sheet.merges
    .filter(merge => rangesMeet(merge, range))
    .map(({ top, left }) => ({ row: top, column: left }))
    .sort((one, other) => one.row - other.row || one.column - other.column);
  return merged.length > 0 ? { cause: 'merged', obstructions: merged } : undefined;
}

/** Where the array would go if it had room. */
function wantedRange(book: Workbook, { id }: Sheet, { formula, row, column }: Cell): Range | undefined {
  try {
    const { rows, cols } = asArray(
      evaluateFormulaValue(formula!, new WorkbookHost(book), { sheet: id, row, column }),
    );
    const shown = { top: row, left: column, bottom: row + rows - 1, right: column + cols - 1 };
    return wholeReach(programOf(formula!, row, column).expr, shown);
  } catch (error) {
    if (error instanceof UnsupportedFormula) return undefined;
    throw error;
  }
}
