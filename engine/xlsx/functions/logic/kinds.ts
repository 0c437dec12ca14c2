// What kind of value something is.
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, errorNumber, FormulaError } from '#xlsx/formula/values/errors.ts';
import { num } from '#xlsx/functions/arguments.ts';
import {
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
  scalarFunction,
} from '#xlsx/functions/contract.ts';

/** These look at errors instead of passing them on. */
const is = (test: (value: Scalar) => boolean): FunctionBody =>
  scalarFunction(args => test(scalarOf(args[0].value)));

const isError = (value: Scalar) => value instanceof FormulaError;

/**
 * An empty cell's null matches none of the checks and gives 1, the same as a number. An array is
 * answered as a whole, whatever its cells hold.
 */
function typeNumber(value: FormulaValue): number {
  if (value instanceof Arr) return 64;
  if (value instanceof FormulaError) return 16;
  if (typeof value === 'boolean') return 4;
  return typeof value === 'string' ? 2 : 1;
}

/**
 * Numbers and errors stay as they are, TRUE becomes 1, and the rest, text and empty cells
 * included, becomes 0. Text that looks like a number is not parsed: "7" gives 0.
 */
const asNumber = (value: Scalar): Scalar =>
  typeof value === 'number' || value instanceof FormulaError ? value : Number(value === true);

const parity = (odd: boolean) =>
  scalarFunction(args => {
    // Refused before `num` gets to see it, so TRUE is an error here and not an odd 1.
    if (typeof args[0].value === 'boolean') throw ERR.value;
    // The fraction is cut off first, so 2.9 counts as 2 and is even. `Math.abs` is needed because
    // -3 % 2 is -1 in JavaScript, and a comparison with 1 would call -3 even.
    return (Math.abs(Math.trunc(num(args, 0))) % 2 === 1) === odd;
  });

/**
 * The body wrapper decides what a function gets to see. N and TYPE use `rangeFunction` because
 * their answer depends on having the whole array, and the others work on single values. Functions
 * built with `is` return a plain boolean even for an error. ISERR and ISNA tell #N/A apart by
 * comparing with the shared `ERR.na` object, so an equal copy of that error would not be
 * recognised.
 */
export const kindFunctions: FunctionTable = {
  ISBLANK: {
    args: 'value',
    purpose: 'Whether a cell is empty',
    family: 'information',
    german: 'ISTLEER',
    body: is(value => value === null),
  },
  ISNUMBER: {
    args: 'value',
    purpose: 'Whether a value is a number',
    family: 'information',
    german: 'ISTZAHL',
    body: is(value => typeof value === 'number'),
  },
  ISTEXT: {
    args: 'value',
    purpose: 'Whether a value is text',
    family: 'information',
    german: 'ISTTEXT',
    body: is(value => typeof value === 'string'),
  },
  ISNONTEXT: {
    args: 'value',
    purpose: 'Whether a value is anything but text',
    family: 'information',
    german: 'ISTKTEXT',
    body: is(value => typeof value !== 'string'),
  },
  ISLOGICAL: {
    args: 'value',
    purpose: 'Whether a value is TRUE or FALSE',
    family: 'information',
    german: 'ISTLOG',
    body: is(value => typeof value === 'boolean'),
  },
  ISERROR: {
    args: 'value',
    purpose: 'Whether a value is an error',
    family: 'information',
    german: 'ISTFEHLER',
    body: is(isError),
  },
  ISERR: {
    args: 'value',
    purpose: 'Whether a value is an error other than #N/A',
    family: 'information',
    german: 'ISTFEHL',
    body: is(value => isError(value) && value !== ERR.na),
  },
  ISNA: {
    args: 'value',
    purpose: 'Whether a value is #N/A',
    family: 'information',
    german: 'ISTNV',
    body: is(value => value === ERR.na),
  },
  ISEVEN: {
    args: 'number',
    purpose: 'Whether a number is even',
    family: 'information',
    german: 'ISTGERADE',
    body: parity(false),
  },
  ISODD: {
    args: 'number',
    purpose: 'Whether a number is odd',
    family: 'information',
    german: 'ISTUNGERADE',
    body: parity(true),
  },
  NA: {
    args: '',
    purpose: 'The error #N/A',
    family: 'information',
    german: 'NV',
    body: scalarFunction(() => ERR.na),
  },
  N: {
    args: 'value',
    purpose: 'A value as a number',
    family: 'information',
    body: rangeFunction(([{ value, fromRef }]) =>
      // Of several cells only the first counts, while A1:A9>4 has a number for each.
      value instanceof Arr && !fromRef
        ? new Arr(value.rows, value.cols, value.data.map(asNumber))
        : asNumber(scalarOf(value)),
    ),
  },
  TYPE: {
    args: 'value',
    purpose: "The number of a value's type",
    family: 'information',
    german: 'TYP',
    body: rangeFunction(args => typeNumber(args[0].value)),
  },
  'ERROR.TYPE': {
    args: 'error_val',
    purpose: 'The number of an error',
    family: 'information',
    german: 'FEHLER.TYP',
    body: scalarFunction(args => {
      // The error is read from the argument as a value, since it is the thing to be examined here
      // and not a reason to stop.
      const value = scalarOf(args[0].value);
      // A value that is no error has no number, and #N/A says so. An argument that is itself #N/A
      // goes on to `errorNumber` instead.
      if (!(value instanceof FormulaError)) throw ERR.na;
      return errorNumber(value);
    }),
  },
};
