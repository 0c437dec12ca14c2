// Arrays as lists of lines. What works on columns turns the array, works on rows and turns the result back.
import { Arr, asArray, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { toBool, toNumber } from '#xlsx/formula/values/coercion.ts';
import { compare } from '#xlsx/formula/values/compare.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { fifteenDigits } from '#xlsx/formula/values/rounding.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';

export type Line = readonly Scalar[];

export const mostResultCells = 10_000_000;

/** #NUM! for a result that no sheet could hold. Ask before the memory is spent. */
export function checkOutputSize(rows: number, cols: number): void {
  if (rows > lastRow || cols > lastColumn) throw ERR.num;
  checkCells(rows * cols);
}

function checkCells(count: number): void {
  if (count > mostResultCells) throw ERR.num;
}

export function rowsOf(source: Arr): Line[] {
  return Array.from({ length: source.rows }, (_, row) => source.rowAt(row));
}

/**
 * Lines of different length are filled up with `pad`; an array without cells is #CALC!. It may be wider than a sheet:
 * what works on columns has them as rows meanwhile.
 */
export function fromRows(lines: readonly Line[], pad: Scalar): Arr {
  const width = lines.reduce((most, line) => Math.max(most, line.length), 0);
  if (width === 0) throw ERR.calc;
  checkCells(lines.length * width);
  const data: Scalar[] = new Array(lines.length * width).fill(pad);
  lines.forEach((line, row) => {
    for (let column = 0; column < line.length; column++) data[row * width + column] = line[column];
  });
  return new Arr(lines.length, width, data);
}

/** What `change` makes of the array's rows, or of its columns. */
export function alongRows(source: Arr, byColumn: boolean, change: (rows: Arr) => Arr): Arr {
  return byColumn ? change(source.transpose()).transpose() : change(source);
}

/** Equal for lines whose values are equal: texts by their letters, numbers by 15 digits. */
export function lineKey(line: Line): string {
  return line
    .map(value => {
      if (typeof value === 'string') return `"${value.length}:${value.toLowerCase()}`;
      if (typeof value === 'number') return fifteenDigits(value);
      return value instanceof FormulaError ? value.code : String(value);
    })
    .join();
}

/** 1 for ascending, -1 for descending. */
export type Order = 1 | -1;

export function orderOf(value: number): Order {
  const order = Math.trunc(value);
  if (order !== 1 && order !== -1) throw ERR.value;
  return order;
}

/** Compares the keys of two lines one after the other. Empty cells come last in either order. */
export function cmpKeys(one: Line, other: Line, orders: readonly Order[]): number {
  for (let at = 0; at < orders.length; at++) {
    const [a, b] = [one[at], other[at]];
    if (a === undefined || b === undefined || a === b) continue;
    if (a === null || b === null) return a === null ? 1 : -1;
    const difference = compare(a, b) * orders[at];
    if (difference !== 0) return difference;
  }
  return 0;
}

/** The whole numbers of an argument that may hold several. */
export function wholeNumbers(value: FormulaValue): number[] {
  return asArray(value).data.map(each => Math.trunc(toNumber(each)));
}

/** Whether a cell of an including array lets its line pass. */
export const isTruthy = (value: Scalar): boolean => toBool(value);
