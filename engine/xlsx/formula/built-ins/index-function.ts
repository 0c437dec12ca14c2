// INDEX: a cell, row or column of a range or an array. Of a range it gives a reference.
import { type BuiltIn, type Evaluation, Lambda, type RawValue, Ref } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { argNum } from './moved-references.ts';

export const indexFunction: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 4) return ERR.value;
  // The source stays unread, since a range must still be a Ref for indexOne to return a reference
  // into it.
  const source = evaluation.withArrays(() => evaluation.eval(args[0]));
  const row = selector(evaluation, args[1]);
  const column = selector(evaluation, args[2]);
  const area = argNum(evaluation, args, 3, 1);
  const pick = (r: Scalar, c: Scalar) => {
    const [rowNumber, columnNumber] = [tryNumber(r), tryNumber(c)];
    if (rowNumber instanceof FormulaError) return rowNumber;
    if (columnNumber instanceof FormulaError) return columnNumber;
    return indexOne(source, Math.trunc(rowNumber), Math.trunc(columnNumber), area, args.length === 2);
  };
  // With single numbers the pick is returned as it is, reference included. Arrays of numbers give
  // an array of values instead.
  if (!(row instanceof Arr) && !(column instanceof Arr)) return pick(row, column);
  // Row and column numbers are stretched over a common shape: {1;2} with {1,3} gives 2×2, whose
  // last element is row 2, column 3.
  const rows = Math.max(row instanceof Arr ? row.rows : 1, column instanceof Arr ? column.rows : 1);
  const cols = Math.max(row instanceof Arr ? row.cols : 1, column instanceof Arr ? column.cols : 1);
  const at = (value: FormulaValue, r: number, c: number) =>
    value instanceof Arr ? value.getBroadcast(r, c) : value;
  const data = Array.from({ length: rows * cols }, (_, index): Scalar => {
    const [r, c] = [Math.floor(index / cols), index % cols];
    const value = evaluation.read(pick(at(row, r, c), at(column, r, c)));
    // A number of 0 may pick a whole row or column, which doesn't fit one element.
    return value instanceof Arr ? ERR.calc : value;
  });
  return new Arr(rows, cols, data);
};

function selector(evaluation: Evaluation, node: FormulaNode | undefined): FormulaValue {
  // An argument left out counts as 0, which stands for all rows or all columns.
  if (!node || node.k === 'missing') return 0;
  return evaluation.value({ k: 'un', op: '+', e: node });
}

/** `two`: only one number was given, which counts along a single row too. */
function indexOne(source: RawValue, row: number, column: number, areaNumber: number, two: boolean): RawValue {
  if (source instanceof FormulaError) return source;
  if (row < 0 || column < 0 || source instanceof Lambda) return ERR.value;
  if (source instanceof Ref) {
    // Areas are counted from 1; a number without an area gives #REF!.
    const area = source.areas[areaNumber - 1];
    if (!area) return ERR.ref;
    // A block of cells needs both numbers; a constant array gives its row.
    if (two && area.top !== area.bottom && area.left !== area.right) return ERR.ref;
    // In a single row the lone number is a column: INDEX(A1:D1, 3) becomes row 0, column 3 and
    // gives C1.
    const [r, c] = two && area.top === area.bottom ? [0, row] : [row, column];
    if (r > area.bottom - area.top + 1 || c > area.right - area.left + 1) return ERR.ref;
    // A 0 keeps the full extent in its direction. INDEX(B2:D5, 2, 0) has top and bottom 2 + 2 - 1
    // = 3 and gives B3:D3.
    return new Ref([
      {
        sheet: area.sheet,
        top: r === 0 ? area.top : area.top + r - 1,
        bottom: r === 0 ? area.bottom : area.top + r - 1,
        left: c === 0 ? area.left : area.left + c - 1,
        right: c === 0 ? area.right : area.left + c - 1,
      },
    ]);
  }
  // A single value acts as an array of one cell, so 0 and 1 both reach it.
  if (!(source instanceof Arr)) return row <= 1 && column <= 1 ? source : ERR.ref;
  const [r, c] = two && source.rows === 1 ? [0, row] : [row, column];
  if (r > source.rows || c > source.cols) return ERR.ref;
  // Zeros are dealt with before the final get, which subtracts 1 from both numbers. Results of one
  // element come back as plain values, not as 1×1 arrays; from {1,2;3,4}, row 2 and column 0 give
  // {3,4}.
  if (r === 0 && c === 0) return source.rows * source.cols === 1 ? source.data[0] : source;
  if (r === 0) return source.rows === 1 ? source.data[c - 1] : Arr.column(source.columnAt(c - 1));
  if (c === 0) return source.cols === 1 ? source.data[r - 1] : Arr.row(source.rowAt(r - 1));
  return source.get(r - 1, c - 1) ?? ERR.ref;
}
