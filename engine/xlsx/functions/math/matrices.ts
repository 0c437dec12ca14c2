// MMULT, MDETERM and MINVERSE.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';

/**
 * The largest number of cells that a product may have.
 */
const mostCells = 10_000_000;
/**
 * The largest number of multiplications for one product, so that two big matrices can't stall the
 * calculation.
 */
const mostSteps = 2_000_000_000;

/** Row by row; whoever asks for one may overwrite it. */
interface Matrix {
  readonly rows: number;
  readonly cols: number;
  readonly numbers: Float64Array;
}

/**
 * Copies the argument into a new array, which is what lets `determinant` and `inverse` work in
 * place without changing the values of the caller.
 */
function matrixOf(args: readonly FunctionArgument[], index: number): Matrix {
  const { rows, cols, data } = array(args, index);
  const numbers = Float64Array.from(data, value => {
    // An error within the matrix becomes the result as it is, the first one in the order of the
    // data. Anything else that isn't a number, a numeric text included, gives #VALUE!.
    if (value instanceof FormulaError) throw value;
    if (typeof value !== 'number') throw ERR.value;
    return value;
  });
  return { rows, cols, numbers };
}

function squareOf(args: readonly FunctionArgument[]): Matrix {
  const matrix = matrixOf(args, 0);
  if (matrix.rows !== matrix.cols) throw ERR.value;
  return matrix;
}

function product(a: Matrix, b: Matrix): Arr {
  if (a.cols !== b.rows) throw ERR.value;
  const [rows, cols] = [a.rows, b.cols];
  // Checked before the result is allocated. Two matrices of 2000 by 2000 pass the first limit with
  // 4 million cells but fail the second with 8 billion steps.
  if (rows * cols > mostCells || rows * cols * a.cols > mostSteps) throw ERR.num;
  const result = new Float64Array(rows * cols);
  for (let row = 0; row < rows; row++) {
    for (let inner = 0; inner < a.cols; inner++) {
      // With the column innermost, both `b` and the result are read along their rows. For
      // {1,2;3,4} and {5;6} the first row collects 1*5, then 2*6, which makes 17.
      const factor = a.numbers[row * a.cols + inner];
      if (factor === 0) continue;
      for (let column = 0; column < cols; column++) {
        result[row * cols + column] += factor * b.numbers[inner * cols + column];
      }
    }
  }
  return new Arr(rows, cols, Array.from(result, numVal));
}

/** From the diagonal down, the row with the largest number of a column. */
function pivotRow({ cols, numbers }: Matrix, column: number): number {
  let best = column;
  for (let row = column + 1; row < cols; row++) {
    if (Math.abs(numbers[row * cols + column]) > Math.abs(numbers[best * cols + column])) best = row;
  }
  return best;
}

function swapRows({ cols, numbers }: Matrix, one: number, other: number): void {
  if (one === other) return;
  // The row has to be copied first, because the next line overwrites it.
  const kept = numbers.slice(one * cols, (one + 1) * cols);
  numbers.copyWithin(one * cols, other * cols, (other + 1) * cols);
  numbers.set(kept, other * cols);
}

/** Takes a multiple of one row off another, from a column on. */
function reduceRow({ cols, numbers }: Matrix, row: number, by: number, factor: number, from: number): void {
  for (let column = from; column < cols; column++) {
    numbers[row * cols + column] -= factor * numbers[by * cols + column];
  }
}

/**
 * Eliminates below the diagonal and multiplies the pivots; the matrix is used up by it. For
 * {0,1;1,0} the rows are swapped once, both pivots are 1, and the result is -1.
 */
function determinant(matrix: Matrix): number {
  const { cols: size, numbers } = matrix;
  let result = 1;
  for (let column = 0; column < size; column++) {
    const pivot = pivotRow(matrix, column);
    const value = numbers[pivot * size + column];
    // The pivot is the largest left in its column, so a zero means that the whole rest is zero. In
    // {1,2;2,4} the second pivot is 2-0.5*4=0.
    if (value === 0) return 0;
    // Swapping two rows turns the sign of a determinant.
    if (pivot !== column) result = -result;
    swapRows(matrix, pivot, column);
    result *= value;
    for (let row = column + 1; row < size; row++) {
      const factor = numbers[row * size + column] / value;
      if (factor !== 0) reduceRow(matrix, row, column, factor, column);
    }
  }
  return result;
}

/**
 * A reduction, since spreading a large array into `Math.max` can exceed the number of arguments a
 * call may have.
 */
const largest = (numbers: Float64Array) =>
  numbers.reduce((most, value) => Math.max(most, Math.abs(value)), 0);

/**
 * Gauss-Jordan elimination: whatever turns the matrix into the identity turns the identity beside
 * it into the inverse. The matrix is overwritten on the way.
 */
function inverse(matrix: Matrix): Arr {
  const { cols: size, numbers } = matrix;
  const result: Matrix = { rows: size, cols: size, numbers: new Float64Array(size * size) };
  // Steps along the diagonal: for size 3 these are the places 0, 4 and 8.
  for (let index = 0; index < size; index++) result.numbers[index * (size + 1)] = 1;
  // Taken before the elimination changes the numbers. The limit follows their size, so a pivot
  // counts as zero only beside the largest one: for a single 1E+16 it is 10.
  const smallest = Math.max(largest(numbers), 1e-300) * 1e-15;
  for (let column = 0; column < size; column++) {
    const pivot = pivotRow(matrix, column);
    const value = numbers[pivot * size + column];
    if (Math.abs(value) <= smallest) throw ERR.num;
    for (const each of [matrix, result]) {
      swapRows(each, pivot, column);
      for (let at = column * size; at < (column + 1) * size; at++) each.numbers[at] /= value;
    }
    // Clears the rows above the pivot as well as those below, so that no substitution backward is
    // needed afterwards.
    for (let row = 0; row < size; row++) {
      // Read before the row is reduced, which clears this very cell; the second matrix needs the
      // same factor.
      const factor = numbers[row * size + column];
      if (row === column || factor === 0) continue;
      reduceRow(matrix, row, column, factor, 0);
      reduceRow(result, row, column, factor, 0);
    }
  }
  // What is left of rounding is small beside the largest number, not beside 1.
  const noise = largest(result.numbers) * 1e-15;
  return new Arr(
    size,
    size,
    Array.from(result.numbers, value => (Math.abs(value) < noise ? 0 : numVal(value))),
  );
}

export const matrixFunctions: FunctionTable = {
  MMULT: {
    args: 'array1, array2',
    purpose: 'The product of two matrices',
    family: 'math',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => product(matrixOf(args, 0), matrixOf(args, 1))),
  },
  MDETERM: {
    args: 'array',
    purpose: 'The determinant of a matrix',
    family: 'math',
    german: 'MDET',
    takesArrays: true,
    body: rangeFunction(args => numVal(determinant(squareOf(args)))),
  },
  MINVERSE: {
    args: 'array',
    purpose: 'The inverse of a matrix',
    family: 'math',
    german: 'MINV',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => inverse(squareOf(args))),
  },
};
