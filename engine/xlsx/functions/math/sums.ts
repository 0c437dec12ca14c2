// Sums, products, and sums over the elements of several arrays.

import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { binaryScalar } from '#xlsx/formula/values/operators.ts';
import { array, eachNumber, num, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import { eachPair } from '#xlsx/functions/statistics/pairs.ts';

/**
 * A total with the numbers of some cells added one after the other: another order could change its last digit. The first
 * error among them takes its place.
 */
export function addedNumbers(total: number, cells: readonly Scalar[]): number | FormulaError {
  let sum = total;
  for (let at = 0; at < cells.length; at++) {
    const cell = cells[at];
    // What is neither a number nor an error is passed over, so a total of 1 and the cells 2, "x"
    // and 3 give 6.
    if (typeof cell === 'number') sum += cell;
    else if (cell instanceof FormulaError) return cell;
  }
  return sum;
}

/**
 * Arrays go through addedNumbers with the running total handed in and taken back, not with a
 * subtotal of their own, so the additions run in the order of the arguments and round as one long
 * sum would.
 */
function sumOf(args: readonly FunctionArgument[]): number {
  let sum = 0;
  for (const arg of args) {
    if (arg.value instanceof Arr) {
      const next = addedNumbers(sum, arg.value.data);
      // addedNumbers returns an error as a value; thrown here, it ends the sum before later
      // arguments are looked at.
      if (next instanceof FormulaError) throw next;
      sum = next;
    } else {
      // The argument goes in as a list of its own, so that its numbers join the total at its place
      // among the arguments.
      eachNumber([arg], value => {
        sum += value;
      });
    }
  }
  return sum;
}

/** The product of the elements at one place; what is no number makes it 0, a typed text is an error. */
function productAt(args: readonly FunctionArgument[], arrays: readonly Arr[], at: number): number {
  let product = 1;
  for (let index = 0; index < arrays.length; index++) {
    const element = arrays[index].data[at];
    // The loop doesn't stop once the product is 0, so an error in a later array still comes
    // through.
    if (typeof element === 'number') product *= element;
    else if (element instanceof FormulaError) throw element;
    else if (typeof element === 'string' && !(args[index].value instanceof Arr)) throw ERR.value;
    else product = 0;
  }
  return product;
}

/**
 * All arguments become arrays first and must agree in their full size; then the products of equal
 * places are added. With 1, 2 and 3, 4 that is 1 * 3 + 2 * 4 = 11.
 */
function sumProduct(args: readonly FunctionArgument[]): number {
  const arrays = args.map((_, index) => array(args, index));
  const [first] = arrays;
  const [rows, cols] = fullSize(args[0], first);
  const isLike = (each: Arr, index: number) => {
    const size = fullSize(args[index], each);
    return size[0] === rows && size[1] === cols;
  };
  // The full sizes are compared, not those that were read: 3 rows with 7 more beyond them go
  // together with 10 rows that were read to their end.
  if (!arrays.every(isLike)) throw ERR.value;
  // Ranges on sheets of different length are read to different ends; what lies behind is blank.
  const common = arrays.every(each => each.rows === first.rows && each.cols === first.cols);
  // One index runs through the data of all arrays, so it means the same cell only where they are
  // equally wide. A number that the cut drops had a blank for a partner, which productAt would
  // count as 0.
  const aligned = common ? arrays : arrays.map(each => cut(each, arrays));
  let sum = 0;
  for (let at = 0; at < aligned[0].data.length; at++) sum += productAt(args, aligned, at);
  return sum;
}

/**
 * Rows and columns that were read plus those that `beyond` reports; without it nothing is added.
 */
function fullSize({ beyond }: FunctionArgument, { rows, cols }: Arr): readonly [number, number] {
  return [rows + (beyond?.rows ?? 0), cols + (beyond?.columns ?? 0)];
}

function cut(source: Arr, arrays: readonly Arr[]): Arr {
  // Height and width are taken separately and may come from different arrays: 5 by 2 and 3 by 4
  // are both cut to 3 by 2.
  const rows = Math.min(...arrays.map(each => each.rows));
  const cols = Math.min(...arrays.map(each => each.cols));
  const data: Scalar[] = [];
  // Written row by row, as every array here is, so that equal indexes stay equal places after the
  // cut.
  for (let row = 0; row < rows; row++) data.push(...source.rowAt(row).slice(0, cols));
  return new Arr(rows, cols, data);
}

/**
 * Makes the body of a function of two arrays: eachPair hands over x from the first argument and y
 * from the second, and `term` says what each pair adds.
 */
const pairSum = (term: (x: number, y: number) => number) =>
  rangeFunction(args => {
    let sum = 0;
    const count = eachPair(args, 0, 1, (x, y) => {
      sum += term(x, y);
    });
    // The count tells a missing pair from a sum that happens to be 0: the pair 3, 3 gives SUMXMY2
    // a proper 0, no pair at all an error.
    if (count === 0) throw ERR.div0;
    return numVal(sum);
  });

export const sumFunctions: FunctionTable = {
  SUM: {
    args: 'number1, [number2], …',
    purpose: 'The sum of numbers',
    family: 'math',
    german: 'SUMME',
    body: rangeFunction(args => numVal(sumOf(args))),
  },
  PRODUCT: {
    args: 'number1, [number2], …',
    purpose: 'The product of numbers',
    family: 'math',
    german: 'PRODUKT',
    body: rangeFunction(args => {
      let product = 1;
      let count = 0;
      eachNumber(args, value => {
        product *= value;
        count++;
      });
      // Without any number the product would still be its starting 1; the result is 0 instead.
      return count === 0 ? 0 : numVal(product);
    }),
  },
  SUMSQ: {
    args: 'number1, [number2], …',
    purpose: 'The sum of squares',
    family: 'math',
    german: 'QUADRATESUMME',
    body: rangeFunction(args => {
      let sum = 0;
      eachNumber(args, value => {
        sum += value * value;
      });
      return numVal(sum);
    }),
  },
  SUMPRODUCT: {
    args: 'array1, [array2], …',
    purpose: 'The sum of products of arrays',
    family: 'math',
    german: 'SUMMENPRODUKT',
    takesArrays: true,
    body: rangeFunction(args => numVal(sumProduct(args))),
  },
  SUMX2MY2: {
    args: 'array_x, array_y',
    purpose: 'The sum of differences of squares',
    family: 'math',
    german: 'SUMMEX2MY2',
    takesArrays: true,
    body: pairSum((x, y) => x * x - y * y),
  },
  SUMX2PY2: {
    args: 'array_x, array_y',
    purpose: 'The sum of sums of squares',
    family: 'math',
    german: 'SUMMEX2PY2',
    takesArrays: true,
    body: pairSum((x, y) => x * x + y * y),
  },
  SUMXMY2: {
    args: 'array_x, array_y',
    purpose: 'The sum of squared differences',
    family: 'math',
    german: 'SUMMEXMY2',
    takesArrays: true,
    body: pairSum((x, y) => (x - y) ** 2),
  },
  SERIESSUM: {
    args: 'x, n, m, coefficients',
    purpose: 'The sum of a power series',
    family: 'math',
    german: 'POTENZREIHE',
    body: {
      scalar: [true, true, true, false],
      // Each coefficient is multiplied by x to the power n + index * m. With x = 2, n = 1, m = 2
      // and the coefficients 3 and 5 that is 3 * 2 + 5 * 8 = 46.
      run: args => {
        const [x, n, m] = [num(args, 0), num(args, 1), num(args, 2)];
        let sum = 0;
        array(args, 3).data.forEach((coefficient, index) => {
          if (coefficient instanceof FormulaError) throw coefficient;
          // Unlike in a SUM over cells, a blank or a text isn't passed over but ends the
          // calculation.
          if (typeof coefficient !== 'number') throw ERR.value;
          const power = binaryScalar('^', x, n + index * m);
          // The operator hands back its error as a value, which must be thrown to become the
          // result.
          if (typeof power !== 'number') throw power;
          sum += coefficient * power;
        });
        return numVal(sum);
      },
    },
  },
};
