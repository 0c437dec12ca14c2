// What a worksheet function is: a body over evaluated arguments, and how its arguments may come.
//
// A body gives its result or throws an error value (a member of `ERR`, or an error that it met); anything else that it
// throws is a fault. It knows nothing of cells, sheets or the evaluator.
import type { DateSystem } from '#formats/dates/serials.ts';
import type { Arr, FormulaValue } from '#xlsx/formula/values/arr.ts';

export interface FunctionArgument {
  /** A range is read already: one cell gives its value, several an array. An omitted argument is null. */
  readonly value: FormulaValue;
  /** The value was read from cells. Texts and truth values in cells don't count in sums; typed ones do. */
  readonly fromRef: boolean;
  /** The argument's place was left empty between two commas. */
  readonly omitted?: true;
  /** Of a range that was read only as far as its sheet is used: the blank rows and columns that it has beyond. */
  readonly beyond?: { readonly rows: number; readonly columns: number };
}

export interface FunctionContext {
  readonly dateSystem: DateSystem;
  /** Whether a character such as an emoji counts as one; else it counts as two. */
  readonly wholeCharacters: boolean;
  /** The current moment as a date serial in local time. */
  now(): number;
  /** From 0 to below 1. */
  random(): number;
  /**
   * For database functions: whether a record meets the formula in a cell of the criteria range; nothing when that
   * cell has no formula.
   */
  computedCriterion?(row: number, column: number, database: Arr, record: number): boolean | undefined;
}

export interface FunctionSpec {
  readonly min: number;
  readonly max: number;
  /**
   * For each position, whether the function wants a single value there: given an array, it is run for each of its
   * elements. The last entry stands for all later positions; none means that all take arrays whole.
   */
  readonly scalar: readonly boolean[];
  run(args: readonly FunctionArgument[], context: FunctionContext): FormulaValue;
}

/** Functions by their names in capitals. */
export type FunctionTable = Readonly<Record<string, FunctionSpec>>;

const one = [true];
const whole = [false];

/** A function of single values: an array argument gives an array of results. */
export function scalarFunction(min: number, max: number, run: FunctionSpec['run']): FunctionSpec {
  return { min, max, scalar: one, run };
}

/** A function that takes ranges and arrays whole. */
export function rangeFunction(min: number, max: number, run: FunctionSpec['run']): FunctionSpec {
  return { min, max, scalar: whole, run };
}
