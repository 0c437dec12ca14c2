// VLOOKUP, HLOOKUP, LOOKUP, MATCH, XMATCH, XLOOKUP and ADDRESS.

import { Arr, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, emptyToZero, has, int, num, range, scalar, text } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { columnName, lastColumn, lastRow } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { findExact } from './exact-search.ts';
import { beyondAlong, xfind } from './match-modes.ts';
import { bsearchLast } from './sorted-search.ts';
import { columnOf, rowOf, type Vector, vectorOf } from './vectors.ts';

type Args = readonly FunctionArgument[];

/** The value that is looked for: a blank cell looks for 0. */
const needle = (args: Args): Scalar => scalar(args, 0) ?? 0;

/** The line of a table in which VLOOKUP (columns) and HLOOKUP (rows) look up their result. */
function resultLine(args: Args, lines: number): number {
  // The number is tested with its fraction and truncated only at the end: 0.9 is below 1 and
  // refused, while 2.99 becomes index 1, the second line.
  const number = tryNumber(args[2].value);
  if (typeof number !== 'number') throw ERR.ref;
  if (number < 1) throw ERR.value;
  if (number >= lines + 1) throw ERR.ref;
  return Math.trunc(number) - 1;
}

/** Where the arguments of VLOOKUP (`down`) or HLOOKUP lead: the place among the keys, and the line of the result. */
export function matchInTable(
  args: Args,
  keys: Vector,
  lines: number,
): { readonly at: number; readonly line: number } {
  const wanted = needle(args);
  // Left out, the last argument asks for a sorted search; left empty after its comma, for an exact one.
  const sorted = args.length < 4 || boolean(args, 3);
  // A text in a cell is no truth value here, whatever it spells.
  if (args[3]?.fromRef && typeof args[3].value === 'string') throw ERR.value;
  // The line is settled before the search, so a bad index is reported even where the value
  // wouldn't be found.
  const line = resultLine(args, lines);
  // The sorted search takes the last key that isn't past the wanted one: 5 among 1, 3, "x", 7
  // lands on 3. The exact search finds nothing there, but is the one that understands wildcards,
  // so "X*" finds "x".
  const at = sorted ? bsearchLast(wanted, keys, false) : findExact(wanted, keys, true, false);
  if (at === undefined) throw ERR.na;
  return { at, line };
}

/**
 * With down, the keys are the first column and the result is read from the row of the match;
 * otherwise the keys are the first row and the result comes from the column of the match.
 */
const tableLookUp = (down: boolean): FunctionBody => ({
  scalar: [true, false, true],
  run: args => {
    const table = range(args, 1);
    const keys = down ? columnOf(table, 0) : rowOf(table, 0);
    const { at, line } = matchInTable(args, keys, down ? table.cols : table.rows);
    // The table is asked by row and then column, so place and line change their order between the
    // two functions. A blank result is shown as 0.
    return emptyToZero((down ? table.get(at, line) : table.get(line, at)) ?? null);
  },
});

/** The place in LOOKUP's vector; a table is searched along its longer side. */
export function lookupVectorMatch(args: Args): { readonly at: number; readonly length: number } {
  const table = range(args, 1);
  // Only a table wider than it is high is searched along its first row; a square one is searched
  // down its first column. lookUp repeats this comparison and has to agree with it.
  const keys = table.cols > table.rows ? rowOf(table, 0) : columnOf(table, 0);
  const at = bsearchLast(needle(args), keys, false);
  if (at === undefined) throw ERR.na;
  return { at, length: keys.length };
}

function lookUp(args: Args): FormulaValue {
  const { at, length } = lookupVectorMatch(args);
  // Without a result vector the partner lies on the opposite edge of the table. In {1,2,3;4,5,6}
  // the 2 is found at place 1 of the first row, and place 1 of the last row holds 5.
  if (args.length < 3) {
    const table = range(args, 1);
    const across = table.cols > table.rows;
    return emptyToZero((across ? table.get(table.rows - 1, at) : table.get(at, table.cols - 1)) ?? null);
  }
  const results = range(args, 2);
  const single = results.rows === 1 || results.cols === 1;
  // A single row or column of results is read by place alone, so it may run across the direction
  // of the keys; a place past its end is undefined and gives #N/A. A block gives its first column,
  // provided that it has at least as many rows as there are keys.
  const found = single ? results.data[at] : results.rows >= length ? results.get(at, 0) : undefined;
  if (found === undefined) throw ERR.na;
  return emptyToZero(found);
}

function match(args: Args): number {
  const list = vectorOf(range(args, 1));
  // A block of several rows and columns is #N/A here, while XMATCH and XLOOKUP answer it with
  // #VALUE!.
  if (!list) throw ERR.na;
  const wanted = needle(args);
  const type = num(args, 2, 1);
  // Only the sign of the type counts. Below 0 the list has to fall, so 5 in {7,5,3} is found at
  // index 1 and given as 2.
  const at = type === 0 ? findExact(wanted, list, true, false) : bsearchLast(wanted, list, type < 0);
  if (at === undefined) throw ERR.na;
  return at + 1;
}

/** XMATCH: the place from 1, which may lie in the blank cells behind what was read. */
export function xmatch(args: Args): number {
  scalar(args, 0);
  const keys = range(args, 1);
  const list = vectorOf(keys);
  if (!list) throw ERR.value;
  // The whole argument is handed over instead of its value, because xfind needs fromRef to let a
  // blank cell look for a blank cell.
  const at = xfind(args[0], list, int(args, 2, 0), int(args, 3, 1), beyondAlong(args[1], keys));
  if (at === undefined) throw ERR.na;
  return at + 1;
}

function xlookup(args: Args): FormulaValue {
  scalar(args, 0);
  const [keys, results] = [range(args, 1), range(args, 2)];
  const list = vectorOf(keys);
  if (!list) throw ERR.value;
  const single = keys.rows === 1 && keys.cols === 1;
  // A lone key has no direction, so the results decide: one row of them is given back as a row,
  // one column of several cells as a column. Otherwise keys in one column mean that each row of
  // the results belongs to a key.
  const down = single ? results.rows === 1 || results.cols > 1 : keys.cols === 1;
  // Blank cells that weren't read count as well, so that A:A and B:B are equally long even if a
  // different number of rows was read from each.
  const full = (arg: FunctionArgument, { rows, cols }: Arr) =>
    down ? rows + (arg.beyond?.rows ?? 0) : cols + (arg.beyond?.columns ?? 0);
  if (full(args[1], keys) !== full(args[2], results)) throw ERR.value;
  const at = xfind(args[0], list, int(args, 4, 0), int(args, 5, 1), beyondAlong(args[1], keys));
  if (at === undefined) {
    if (!has(args, 3)) throw ERR.na;
    // The substitute is given back as it is, without turning a blank into 0.
    return args[3].value;
  }
  const width = down ? results.cols : results.rows;
  // The match may lie in the unread tail of the keys, or past the rows or columns that were read
  // of the results. What belongs to it there is blank, so zeros take its place.
  const behind = at >= (down ? results.rows : results.cols);
  const line = behind ? new Array(width).fill(0) : down ? results.rowAt(at) : results.columnAt(at);
  // One cell comes back as a plain value. A wider line keeps its direction: a match down A1:A4
  // with results in A1:B4 gives the row 3, "three".
  if (width === 1) return emptyToZero(line[0]);
  return down ? Arr.row(line) : Arr.column(line);
}

function address(args: Args): string {
  const [row, column, kind] = [int(args, 0), int(args, 1), int(args, 2, 1)];
  const inSheet = row >= 1 && row <= lastRow && column >= 1 && column <= lastColumn;
  if (!inSheet || kind < 1 || kind > 4) throw ERR.value;
  // Kind 1 fixes both parts, 2 the row, 3 the column and 4 neither: row 2, column 3 and kind 2
  // give C$2.
  const [rowFixed, columnFixed] = [kind <= 2, kind % 2 === 1];
  const place = boolean(args, 3, true)
    ? `${columnFixed ? '$' : ''}${columnName(column)}${rowFixed ? '$' : ''}${row}`
    : `R${rowFixed ? row : `[${row}]`}C${columnFixed ? column : `[${column}]`}`;
  // A sheet argument that is given but empty still puts the exclamation mark before the place.
  if (!has(args, 4)) return place;
  const sheet = text(args, 4);
  // A workbook before the sheet's name needs no quotes by itself.
  const [, book = '', name] = /^(\[[^\]]*\])?(.*)$/s.exec(sheet)!;
  // Only the name decides about quotes, so [Book1]Sheet1 stays bare. Where quotes are needed they
  // enclose book and name together, and apostrophes inside are doubled.
  const plain = sheet === '' || sheetPrefixText(name) === name;
  return `${plain ? sheet : `'${(book + name).replaceAll("'", "''")}'`}!${place}`;
}

export const lookupFunctions: FunctionTable = {
  VLOOKUP: {
    args: 'lookup_value, table_array, col_index_num, [range_lookup]',
    purpose: "Finds a value in a table's first column and gives one beside it",
    family: 'lookup',
    german: 'SVERWEIS',
    body: tableLookUp(true),
  },
  HLOOKUP: {
    args: 'lookup_value, table_array, row_index_num, [range_lookup]',
    purpose: "Finds a value in a table's first row and gives one below it",
    family: 'lookup',
    german: 'WVERWEIS',
    body: tableLookUp(false),
  },
  LOOKUP: {
    args: 'lookup_value, lookup_vector, [result_vector]',
    purpose: 'Finds a value in a sorted list and gives its partner',
    family: 'lookup',
    german: 'VERWEIS',
    takesArrays: true,
    body: { scalar: [true, false], run: lookUp },
  },
  MATCH: {
    args: 'lookup_value, lookup_array, [match_type]',
    purpose: 'The place of a value in a list',
    family: 'lookup',
    german: 'VERGLEICH',
    body: { scalar: [true, false, true], run: match },
  },
  XMATCH: {
    args: 'lookup_value, lookup_array, [match_mode], [search_mode]',
    purpose: 'The place of a value in a range',
    family: 'lookup',
    german: 'XVERGLEICH',
    stored: '_xlfn.',
    takesArrays: true,
    body: { scalar: [true, false, true], run: xmatch },
  },
  XLOOKUP: {
    args: 'lookup_value, lookup_array, return_array, [if_not_found], [match_mode], [search_mode]',
    purpose: 'Finds a value in a range and gives its partner in another',
    family: 'lookup',
    german: 'XVERWEIS',
    stored: '_xlfn.',
    takesArrays: true,
    body: { scalar: [true, false, false, false, true], run: xlookup },
  },
  ADDRESS: {
    args: 'row_num, column_num, [abs_num], [a1], [sheet_text]',
    purpose: 'The address of a cell as text',
    family: 'lookup',
    german: 'ADRESSE',
    body: scalarFunction(address),
  },
  /** The cell shows the friendly name; where it leads, the window reads from the formula. */
  HYPERLINK: {
    args: 'link_location, [friendly_name]',
    purpose: 'A link to a document, page or cell',
    family: 'lookup',
    body: scalarFunction(args => (has(args, 1) ? emptyToZero(scalar(args, 1)) : text(args, 0))),
  },
};
