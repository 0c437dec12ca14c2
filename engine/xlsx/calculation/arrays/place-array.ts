// Puts the result of an array formula into the cells that it covers.
import { withResult } from '#xlsx/calculation/cell-result.ts';
import type { Arr, Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import {
  cellCount,
  lastColumn,
  lastRow,
  type Range,
  rangeHolds,
  rangesTouch,
  samePosition,
} from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** The most cells that a formula may fill. */
const mostCells = 2_000_000;

export interface SpillTarget {
  readonly sheet: Sheet;
  readonly grid: CellGrid;
  /** Areas of other arrays that the user chose: what stands there is theirs. */
  readonly taken: readonly Range[];
  /** The cells that a result of that size takes up; where nothing is said, these alone. */
  readonly reach?: (range: Range) => Range;
  /** The grid to write to; asked for only when something changes. */
  write(): CellGrid;
}

/** Writes the values; gives the areas whose cells came or went beside the formula's own. */
export function placeArray(cell: Cell, result: Arr, target: SpillTarget): Range[] {
  return cell.array?.dynamic
    ? placeDynamic(cell, result, target)
    : placeFixed(cell, cell.array!.range, result, target);
}

/** An area that the user chose is filled whatever the size of the result; one that no memory holds says so in its corner. */
function placeFixed(
  cell: Cell,
  { top, left, bottom, right }: Range,
  result: Arr,
  target: SpillTarget,
): Range[] {
  if ((bottom - top + 1) * (right - left + 1) > mostCells) {
    put(cell, ERR.num, target);
    return [];
  }
  for (let row = top; row <= bottom; row++) {
    for (let column = left; column <= right; column++) {
      const value = result.getBroadcast(row - top, column - left);
      const own = row === cell.row && column === cell.column;
      put(own ? cell : { ...cellOrBlank(target, row, column), spilled: true }, value, target);
    }
  }
  return [];
}

function placeDynamic(cell: Cell, result: Arr, target: SpillTarget): Range[] {
  const { row, column } = cell;
  const before = cell.array!.range;
  const wanted = { top: row, left: column, bottom: row + result.rows - 1, right: column + result.cols - 1 };
  const single = { top: row, left: column, bottom: row, right: column };
  const blocked = result.data.length > 1 && isBlocked(wanted, cell, target);
  const range = blocked ? single : wanted;
  const same =
    range.bottom === before.bottom &&
    range.right === before.right &&
    before.top === row &&
    before.left === column;
  if (!same) clearOutput(before, range, cell, target);
  const anchor = withResult(cell, blocked ? ERR.spill : (result.data[0] ?? null));
  if (anchor !== cell || !same) {
    target.write().set(same ? anchor : { ...anchor, array: { range, dynamic: true } });
  }
  if (blocked) return same ? [] : [before];
  for (let at = 1; at < result.data.length; at++) {
    const place = [row + Math.floor(at / result.cols), column + (at % result.cols)] as const;
    put({ ...cellOrBlank(target, ...place), spilled: true }, result.data[at], target);
  }
  return same ? [] : [before, range];
}

function isBlocked(shown: Range, anchor: Cell, { grid, sheet, taken, reach }: SpillTarget): boolean {
  if (shown.bottom > lastRow || shown.right > lastColumn) return true;
  const cells = cellCount(shown);
  const range = reach?.(shown) ?? shown;
  if (cells > mostCells || rangesTouch(sheet.merges, range) || rangesTouch(taken, range)) return true;
  if (sheet.tables.some(table => rangeHolds(table.range, anchor.row, anchor.column))) return true;
  const before = anchor.array!.range;
  let blocked = false;
  grid.forEachIn(range, cell => {
    const own = samePosition(cell, anchor);
    const old = cell.spilled && rangeHolds(before, cell.row, cell.column);
    const isEmptyText = cell.value === '' && cell.formula === undefined;
    if (!own && !old && !isBlank(cell) && !isEmptyText) blocked = true;
  });
  return blocked;
}

/** Empties the cells that the formula no longer fills. */
function clearOutput(before: Range, kept: Range, anchor: Cell, target: SpillTarget): void {
  const gone: Cell[] = [];
  target.grid.forEachIn(before, cell => {
    const isOthers = target.taken.some(range => rangeHolds(range, cell.row, cell.column));
    if (cell.spilled && !isOthers && !rangeHolds(kept, cell.row, cell.column)) gone.push(cell);
  });
  for (const cell of gone) {
    if (samePosition(cell, anchor)) continue;
    const { spilled, ...rest } = cell;
    target.write().set({ ...rest, value: null, valueType: 'n' });
  }
}

/** Writes the results of a What-If data table, row by row; tells whether any of them changed. */
export function placeTable(cell: Cell, results: Arr, target: SpillTarget): boolean {
  let isChanged = false;
  placeFixed(cell, cell.dataTable!.range, results, {
    ...target,
    write() {
      isChanged = true;
      return target.write();
    },
  });
  return isChanged;
}

function put(cell: Cell, value: Scalar, target: SpillTarget): void {
  const next = withResult(cell, value);
  const plain =
    next.formula === undefined && next.valueType === 'str' ? { ...next, valueType: 's' as const } : next;
  const old = target.grid.at(cell.row, cell.column);
  const isSame =
    old?.value === plain.value &&
    old.valueType === plain.valueType &&
    old.spilled === plain.spilled &&
    !old.uncached;
  if (!isSame) target.write().set(plain);
}

function cellOrBlank({ grid, sheet }: SpillTarget, row: number, column: number): Cell {
  const { richText, sharedString, ...plain } = grid.at(row, column) ?? blankCell(sheet, row, column);
  return plain;
}
