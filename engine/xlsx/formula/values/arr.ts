// Values with two dimensions: what an area holds, an array constant, or the result of a function.
import { ERR, type FormulaError } from './errors.ts';

/** The most cells that an array may have. */
export const MAX_CELLS = 10_000_000;

/** One value; null stands for an empty cell or an omitted argument. */
export type Scalar = number | string | boolean | null | FormulaError;

/** Anything that a formula can give. */
export type FormulaValue = Scalar | Arr;

/** An array is a value: nothing changes it once it is made. */
export class Arr {
  readonly rows: number;
  readonly cols: number;
  /** Row by row; the element of row r and column c, both from 0, stands at `r * cols + c`. */
  readonly data: readonly Scalar[];

  constructor(rows: number, cols: number, data: readonly Scalar[]) {
    this.rows = rows;
    this.cols = cols;
    this.data = data;
  }

  static scalar(value: Scalar): Arr {
    return new Arr(1, 1, [value]);
  }

  static filled(rows: number, cols: number, value: Scalar): Arr {
    const [height, width] = [Math.max(rows, 1), Math.max(cols, 1)];
    return new Arr(height, width, new Array(height * width).fill(value));
  }

  /** The values one below the other; none give #CALC!, since an array is never empty. */
  static column(values: readonly Scalar[]): Arr {
    return values.length > 0 ? new Arr(values.length, 1, values) : Arr.scalar(ERR.calc);
  }

  static row(values: readonly Scalar[]): Arr {
    return values.length > 0 ? new Arr(1, values.length, values) : Arr.scalar(ERR.calc);
  }

  /** Nothing when the rows are empty or of different lengths. */
  static fromRows(rows: readonly (readonly Scalar[])[]): Arr | undefined {
    const width = rows[0]?.length ?? 0;
    if (width === 0 || rows.some(row => row.length !== width)) return undefined;
    return new Arr(rows.length, width, rows.flat());
  }

  /** The element, or nothing outside of the array. */
  get(row: number, column: number): Scalar | undefined {
    if (row < 0 || column < 0 || row >= this.rows || column >= this.cols) return undefined;
    return this.data[row * this.cols + column];
  }

  /** As operators see it: a single row or column repeats, and past other edges stands #N/A. */
  getBroadcast(row: number, column: number): Scalar {
    const r = this.rows === 1 ? 0 : row;
    const c = this.cols === 1 ? 0 : column;
    return r < this.rows && c < this.cols ? this.data[r * this.cols + c] : ERR.na;
  }

  transpose(): Arr {
    const data: Scalar[] = [];
    for (let column = 0; column < this.cols; column++) {
      for (let row = 0; row < this.rows; row++) data.push(this.data[row * this.cols + column]);
    }
    return new Arr(this.cols, this.rows, data);
  }

  rowAt(row: number): Scalar[] {
    return this.data.slice(row * this.cols, (row + 1) * this.cols);
  }

  columnAt(column: number): Scalar[] {
    return Array.from({ length: this.rows }, (_, row) => this.data[row * this.cols + column]);
  }
}

/** A single value: of an array its first element. */
export function scalarOf(value: FormulaValue): Scalar {
  return value instanceof Arr ? (value.data[0] ?? null) : value;
}

export function asArray(value: FormulaValue): Arr {
  return value instanceof Arr ? value : Arr.scalar(value);
}
