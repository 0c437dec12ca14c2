// Operators on values: on two single ones, and element by element on arrays.

import { Arr, type FormulaValue, MAX_CELLS, type Scalar } from './arr.ts';
import { numberValue, tryNumber, tryText } from './coercion.ts';
import { compare, isEqual } from './compare.ts';
import { ERR, FormulaError } from './errors.ts';

export type BinaryOperator =
  ':' | ' ' | ',' | '^' | '*' | '/' | '+' | '-' | '&' | '=' | '<>' | '<' | '>' | '<=' | '>=';

/** Combines two values; a single row or column repeats along the other array. */
export function zip2(
  one: FormulaValue,
  other: FormulaValue,
  combine: (one: Scalar, other: Scalar) => Scalar,
): FormulaValue {
  const [a, b] = [one instanceof Arr ? one : undefined, other instanceof Arr ? other : undefined];
  if (!a && !b) return combine(one as Scalar, other as Scalar);
  const rows = Math.max(a?.rows ?? 1, b?.rows ?? 1);
  const cols = Math.max(a?.cols ?? 1, b?.cols ?? 1);
  // Checked before the result is allocated: a column of 10,000 against a row of 2,000 would need
  // 20,000,000 elements.
  if (rows * cols > MAX_CELLS) return ERR.num;
  const data: Scalar[] = new Array(rows * cols);
  // A single value fits every size. When both sides fit, one index serves both, without the
  // broadcast arithmetic for each element.
  const fits = (array: Arr | undefined) => !array || (array.rows === rows && array.cols === cols);
  if (fits(a) && fits(b)) {
    for (let at = 0; at < data.length; at++) {
      data[at] = combine(a ? a.data[at] : (one as Scalar), b ? b.data[at] : (other as Scalar));
    }
    return new Arr(rows, cols, data);
  }
  // A 3×1 column with a 1×2 row gives 3×2. With 2 rows against 3, the shorter side supplies #N/A
  // for the third row, and `combine` gets that as an operand.
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < cols; column++) {
      const left = a ? a.getBroadcast(row, column) : (one as Scalar);
      data[row * cols + column] = combine(left, b ? b.getBroadcast(row, column) : (other as Scalar));
    }
  }
  return new Arr(rows, cols, data);
}

export function mapValue(value: FormulaValue, change: (element: Scalar) => Scalar): FormulaValue {
  return value instanceof Arr ? new Arr(value.rows, value.cols, value.data.map(change)) : change(value);
}

const longestText = 131_068;

/** One operator on two single values. Errors come first, the left one before the right one. */
export function binaryScalar(op: BinaryOperator, a: Scalar, b: Scalar): Scalar {
  // Two numbers need no error checks or conversion. Comparisons and `&` get undefined here and go
  // on to the switch.
  if (typeof a === 'number' && typeof b === 'number') {
    const quick = arithmetic(op, a, b);
    if (quick !== undefined) return quick;
  }
  if (a instanceof FormulaError) return a;
  if (b instanceof FormulaError) return b;
  switch (op) {
    case '+':
    case '-':
    case '*':
    case '/':
    case '^': {
      // The left operand is converted and checked first, so its #VALUE! wins over one from the
      // right. An empty cell counts as 0 and TRUE as 1.
      const left = tryNumber(a);
      if (left instanceof FormulaError) return left;
      const right = tryNumber(b);
      if (right instanceof FormulaError) return right;
      return arithmetic(op, left, right) ?? ERR.value;
    }
    case '&': {
      // Errors have returned above, so both conversions give real text here.
      const text = `${tryText(a)}${tryText(b)}`;
      return text.length > longestText ? ERR.value : text;
    }
    case '=':
      return isEqual(a, b);
    case '<>':
      return !isEqual(a, b);
    case '<':
      return compare(a, b) < 0;
    case '>':
      return compare(a, b) > 0;
    case '<=':
      return compare(a, b) <= 0;
    case '>=':
      return compare(a, b) >= 0;
    // The reference operators `:`, space and `,` have no result on plain values.
    default:
      return ERR.value;
  }
}

/**
 * Undefined means that `op` isn't arithmetic; failed calculations give an error value instead.
 */
function arithmetic(op: BinaryOperator, a: number, b: number): Scalar | undefined {
  switch (op) {
    case '+':
      return numberValue(a + b);
    case '-':
      return numberValue(a - b);
    case '*':
      return numberValue(a * b);
    case '/':
      // Tested first, since the infinite quotient would otherwise become #NUM!.
      return b === 0 ? ERR.div0 : numberValue(a / b);
    case '^':
      // JavaScript gives 1 for 0 ** 0, so this case has to be caught before the power is taken.
      if (a === 0 && b === 0) return ERR.num;
      return a === 0 && b < 0 ? ERR.div0 : numberValue(a ** b);
    default:
      return undefined;
  }
}

export function binaryValues(op: BinaryOperator, a: FormulaValue, b: FormulaValue): FormulaValue {
  if (!(a instanceof Arr) && !(b instanceof Arr)) return binaryScalar(op, a, b);
  return zip2(a, b, (left, right) => binaryScalar(op, left, right));
}

/** Differences below this share of the operands are the noise of binary numbers, not of their 15 digits. */
const nearZero = 2 ** -50;

/** The last plus or minus of a formula: totals that are equal in 15 digits differ by exactly 0. */
export function finalSum(op: BinaryOperator, a: FormulaValue, b: FormulaValue): FormulaValue {
  const result = binaryValues(op, a, b);
  // Array results leave here unchanged, as do single results that aren't numbers.
  if (typeof result !== 'number' || result === 0 || (op !== '+' && op !== '-')) return result;
  const [left, right] = [tryNumber(a), tryNumber(b)];
  if (typeof left !== 'number' || typeof right !== 'number') return result;
  // 3.3000000000000003-3.3 leaves about 4.4e-16, below 3.3 × 2^-50 (about 2.9e-15), and becomes 0.
  // 1.0000000000001-1 leaves about 1e-13 and stays.
  return Math.abs(result) < Math.max(Math.abs(left), Math.abs(right)) * nearZero ? 0 : result;
}
