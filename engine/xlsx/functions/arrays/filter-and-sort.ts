// FILTER, SORT, SORTBY and UNIQUE: lines chosen and put in order.
import type { Arr, FormulaValue } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { array, boolean, has, num } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import {
  alongRows,
  cmpKeys,
  fromRows,
  isTruthy,
  type Line,
  lineKey,
  type Order,
  orderOf,
  rowsOf,
  wholeNumbers,
} from './lines.ts';

type Args = readonly FunctionArgument[];

/**
 * The shape of `include` decides the direction: one column as high as the source picks rows, one
 * row as wide as the source picks columns, anything else is #VALUE!.
 */
function filter(args: Args): FormulaValue {
  const [source, include] = [array(args, 0), array(args, 1)];
  const ofRows = include.cols === 1 && include.rows === source.rows;
  if (!ofRows && !(include.rows === 1 && include.cols === source.cols)) throw ERR.value;
  const kept = include.data.map(isTruthy);
  if (!kept.includes(true)) {
    // Must come before the lines are filtered, since `fromRows` throws #CALC! for no lines and the
    // `if_empty` value would never be returned.
    if (!has(args, 2)) throw ERR.calc;
    return args[2].value;
  }
  return alongRows(source, !ofRows, lines =>
    fromRows(
      rowsOf(lines).filter((_, index) => kept[index]),
      null,
    ),
  );
}

/** The lines by their keys; those with equal keys stay as they stand. */
function ordered(lines: readonly Line[], keys: readonly Line[], orders: readonly Order[]): Arr {
  // Sorts positions instead of the lines, so that each line stays paired with its key. The
  // built-in sort is stable, which keeps ties in their order.
  const places = lines.map((_, index) => index);
  places.sort((one, other) => cmpKeys(keys[one], keys[other], orders));
  return fromRows(
    places.map(place => lines[place]),
    null,
  );
}

function sort(args: Args): Arr {
  const columns = has(args, 1) ? wholeNumbers(args[1].value) : [1];
  const orders = has(args, 2) ? wholeNumbers(args[2].value).map(orderOf) : [1 as Order];
  // A single order holds for all columns; several must match the columns one to one.
  if (orders.length > 1 && orders.length !== columns.length) throw ERR.value;
  return alongRows(array(args, 0), boolean(args, 3, false), source => {
    // Checked in here because `source` is already turned when sorting by column, so `cols` is then
    // the number of rows in the argument.
    if (columns.some(column => column < 1 || column > source.cols)) throw ERR.value;
    const lines = rowsOf(source);
    const keys = lines.map(line => columns.map(column => line[column - 1]));
    return ordered(
      lines,
      keys,
      columns.map((_, index) => orders[index] ?? orders[0]),
    );
  });
}

/**
 * Arguments after the first come in pairs of key array and order; an order that isn't given is 1.
 * The first key array sets the direction, and the others must have exactly its shape.
 */
function sortBy(args: Args): Arr {
  const source = array(args, 0);
  const keys: Arr[] = [];
  const orders: Order[] = [];
  for (let at = 1; at < args.length; at += 2) {
    keys.push(array(args, at));
    orders.push(orderOf(num(args, at + 1, 1)));
  }
  const [{ rows, cols }] = keys;
  const ofRows = cols === 1 && rows === source.rows;
  if (!ofRows && !(rows === 1 && cols === source.cols)) throw ERR.value;
  if (keys.some(key => key.rows !== rows || key.cols !== cols)) throw ERR.value;
  // Builds one key per line with a value from each key array. With B1:B4 as the only one the keys
  // are [1], [2], [3], [1]; descending, that puts the lines at 2, 1, 0, 3.
  return alongRows(source, !ofRows, lines =>
    ordered(
      rowsOf(lines),
      keys[0].data.map((_, index) => keys.map(key => key.data[index])),
      orders,
    ),
  );
}

function unique(args: Args): Arr {
  const byColumn = boolean(args, 1, false);
  const once = boolean(args, 2, false);
  const { beyond } = args[0];
  // How many lines lie past those that were read, in the direction that is compared.
  const tail = (byColumn ? beyond?.columns : beyond?.rows) ?? 0;
  return alongRows(array(args, 0), byColumn, source => {
    const lines = rowsOf(source);
    // The unread end of a whole column counts as so many blank lines.
    if (tail > 0) lines.push(new Array(source.cols).fill(null));
    const counts = new Map<string, number>();
    const keys = lines.map(lineKey);
    for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
    // The one blank line added above has been counted once already. With a tail of 5 it gets 4
    // more, so `exactly_once` drops blanks as repeated.
    if (tail > 1) counts.set(keys.at(-1)!, counts.get(keys.at(-1)!)! + tail - 1);
    const seen = new Set<string>();
    // Keeps the first line of each key. For b, a, blank, B the counts are 2, 1, 1: normally b, a
    // and blank remain, with `once` only a and blank.
    const found = lines.filter((_, index) => {
      const key = keys[index];
      if (seen.has(key) || (once && counts.get(key) !== 1)) return false;
      seen.add(key);
      return true;
    });
    return fromRows(found, null);
  });
}

/**
 * The `args` texts follow the form that `argumentCounts` reads: SORTBY's list gives 2 to 255, as
 * its last two arguments share the number 1 and repeat together.
 */
export const filterAndSortFunctions: FunctionTable = {
  FILTER: {
    args: 'array, include, [if_empty]',
    purpose: 'The rows or columns that meet a condition',
    family: 'lookup',
    stored: '_xlfn._xlws.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(filter),
  },
  SORT: {
    args: 'array, [sort_index], [sort_order], [by_col]',
    purpose: 'The rows or columns in order',
    family: 'lookup',
    german: 'SORTIEREN',
    stored: '_xlfn._xlws.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(sort),
  },
  SORTBY: {
    args: 'array, by_array1, [sort_order1], …',
    purpose: 'The rows or columns in the order of other values',
    family: 'lookup',
    german: 'SORTIERENNACH',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(sortBy),
  },
  UNIQUE: {
    args: 'array, [by_col], [exactly_once]',
    purpose: 'The distinct rows or columns',
    family: 'lookup',
    german: 'EINDEUTIG',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(unique),
  },
};
