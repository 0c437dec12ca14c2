// What a worksheet function is: a record with its arguments, its names and its body over evaluated arguments.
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

/** How a function calculates. */
export interface FunctionBody {
  /**
   * For each position, whether the function wants a single value there: given an array, it is run for each of its
   * elements. The last entry stands for all later positions; none means that all take arrays whole.
   */
  readonly scalar: readonly boolean[];
  run(args: readonly FunctionArgument[], context: FunctionContext): FormulaValue;
}

/** How many arguments a call takes. */
export interface ArgumentCounts {
  readonly min: number;
  readonly max: number;
}

/** A function as it is called: its body, and how many arguments that gets. */
export interface FunctionSpec extends FunctionBody, ArgumentCounts {}

export const functionFamilies = [
  'math',
  'statistics',
  'lookup',
  'date',
  'text',
  'logical',
  'information',
  'financial',
  'engineering',
  'database',
  'compatibility',
] as const;
export type FunctionFamily = (typeof functionFamilies)[number];

/** All that there is to say of a worksheet function. Its name is the key in the table of its family. */
export interface FunctionRecord {
  /**
   * As they are shown while a call is typed: optional ones stand in brackets, "…" says that the ones of the last number
   * may be repeated. They also tell how many a call takes.
   */
  readonly args: string;
  /** What it gives, in a few English words; its translation stands with those of all texts. */
  readonly purpose: string;
  /** Where the ribbon and the dialog list it. */
  readonly family: FunctionFamily;
  /** What it is called in German, where that is another name. */
  readonly german?: string;
  /** What stands before its name in files, whose format is older than the function. */
  readonly stored?: '_xlfn.' | '_xlfn._xlws.';
  /** It calculates with each cell of a range, wherever that stands among its arguments. */
  readonly takesArrays?: true;
  /** Its result is an array by its nature. */
  readonly givesArray?: true;
  /** Its result may change although nothing did that it reads. */
  readonly isVolatile?: true;
  readonly body: FunctionBody;
}

/** Functions by their names in capitals. */
export type FunctionTable = Readonly<Record<string, FunctionRecord>>;

const one = [true];
const whole = [false];

/** A function of single values: an array argument gives an array of results. */
export function scalarFunction(run: FunctionBody['run']): FunctionBody {
  return { scalar: one, run };
}

/** A function that takes ranges and arrays whole. */
export function rangeFunction(run: FunctionBody['run']): FunctionBody {
  return { scalar: whole, run };
}
