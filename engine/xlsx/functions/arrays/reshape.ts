// Arrays joined, cut and laid out anew.
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, boolean, has, int } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import {
  alongRows,
  checkOutputSize,
  fromRows,
  type Line,
  mostResultCells,
  rowsOf,
  wholeNumbers,
} from './lines.ts';

type Args = readonly FunctionArgument[];

/** What fills places for which there is no value. */
const padding = (args: Args, index: number): Scalar =>
  has(args, index) ? scalarOf(args[index].value) : ERR.na;

/**
 * Joins downwards only. For HSTACK each array is turned first and the result turned back, so
 * `rows` and `cols` below mean the turned layout.
 */
function stack(args: Args, across: boolean): Arr {
  let cells = 0;
  const arrays = args.map((_, index) => {
    const each = array(args, index);
    cells += each.data.length;
    // Asked after each argument, so that too many cells stop the work before the next array is
    // read or turned.
    if (cells > mostResultCells) throw ERR.num;
    return across ? each.transpose() : each;
  });
  const rows = arrays.reduce((sum, each) => sum + each.rows, 0);
  const cols = Math.max(...arrays.map(each => each.cols));
  // Swapped for HSTACK, because the limits for rows and columns apply to the result as the sheet
  // gets it.
  checkOutputSize(across ? cols : rows, across ? rows : cols);
  const data: Scalar[] = [];
  for (const each of arrays) {
    for (let row = 0; row < each.rows; row++) {
      // A blank cell and a place past the array's width both reach `missing`, which tells them
      // apart by the column. HSTACK({1;2},3) gathers 1, 2, 3, #N/A here and becomes {1,3;2,#N/A}
      // when turned back.
      for (let column = 0; column < cols; column++) data.push(each.get(row, column) ?? missing(each, column));
    }
  }
  const stacked = new Arr(rows, cols, data);
  return across ? stacked.transpose() : stacked;
}

const missing = ({ cols }: Arr, column: number): Scalar => (column < cols ? null : ERR.na);

/** All cells in one line, without blanks (1), errors (2) or both (3). */
function flat(args: Args): Line {
  const ignored = int(args, 1, 0);
  if (ignored < 0 || ignored > 3) throw ERR.value;
  const source = array(args, 0);
  // `data` runs row by row, so turning the array first gives the order by columns: {1,2;3,4} is
  // read as 1, 3, 2, 4.
  const { data } = boolean(args, 2, false) ? source.transpose() : source;
  // Nothing may be left; for TOROW `fromRows` then throws #CALC!.
  return data.filter(
    value => !(ignored % 2 === 1 && value === null) && !(ignored >= 2 && value instanceof FormulaError),
  );
}

/**
 * Lays the list out in rows of `wrap_count`; WRAPCOLS turns that result, so one count serves as
 * width there and as height here.
 */
function wrap(args: Args): Arr {
  const source = array(args, 0);
  if (source.rows > 1 && source.cols > 1) throw ERR.value;
  const count = int(args, 1);
  // Written as a negation so that NaN fails too.
  if (!(count >= 1) || !Number.isFinite(count)) throw ERR.num;
  const { data } = source;
  // A count above the list's length makes one line without padding, as in WRAPROWS({1,2,3},5), and
  // a huge count costs no memory.
  const width = Math.min(count, data.length);
  const lines = Array.from({ length: Math.ceil(data.length / width) }, (_, line) => {
    const cells = data.slice(line * width, (line + 1) * width);
    // Only the last line can be short: three values at width 2 give two lines, the second with one
    // place to fill.
    return [...cells, ...new Array<Scalar>(width - cells.length).fill(padding(args, 2))];
  });
  return fromRows(lines, null);
}

const choose = (byColumn: boolean) =>
  rangeFunction(args =>
    alongRows(array(args, 0), byColumn, source => {
      // Each further argument may hold several numbers. Their order is kept, and a number given
      // twice gives its line twice.
      const lines = args.slice(1).flatMap(({ value }) =>
        wholeNumbers(value).map(number => {
          // Negative numbers count from the end: of 4 rows, -1 is 4 + 1 - 1 = 4, the last one, and
          // -5 gives 0, which is refused.
          const place = number > 0 ? number : source.rows + 1 + number;
          if (number === 0 || place < 1 || place > source.rows) throw ERR.value;
          return place - 1;
        }),
      );
      // Repeated numbers can make the result larger than the source, so the size is checked before
      // the lines are gathered.
      if (lines.length * source.cols > mostResultCells) throw ERR.num;
      return fromRows(
        lines.map(line => source.rowAt(line)),
        null,
      );
    }),
  );

/** From where to where a side is kept by TAKE or DROP; negative counts tell of the end. */
type Span = (size: number, count: number) => readonly [from: number, to: number];

/**
 * Of 4 lines, -2 keeps [2, 4] and 9 keeps [0, 4]. A count of 0 keeps none, which ends as #CALC!.
 */
const taken: Span = (size, count) =>
  count >= 0 ? [0, Math.min(count, size)] : [Math.max(size + count, 0), size];
/**
 * Of 4 lines, 1 keeps [1, 4] and -1 keeps [0, 3]. A count as large as the side leaves an empty
 * span instead of running past it.
 */
const dropped: Span = (size, count) =>
  count >= 0 ? [Math.min(count, size), size] : [0, Math.max(size + count, 0)];

function cut(span: Span): FunctionBody {
  return rangeFunction(args => {
    const source = array(args, 0);
    // A side that isn't given stays whole. Reading it as 0 would make TAKE keep nothing.
    const [top, bottom] = has(args, 1) ? span(source.rows, int(args, 1)) : [0, source.rows];
    const [left, right] = has(args, 2) ? span(source.cols, int(args, 2)) : [0, source.cols];
    return fromRows(
      rowsOf(source)
        .slice(top, bottom)
        .map(line => line.slice(left, right)),
      null,
    );
  });
}

function expand(args: Args): Arr {
  const source = array(args, 0);
  const [rows, cols] = [int(args, 1, source.rows), int(args, 2, source.cols)];
  // The array can only grow; a smaller side would lose values or write them into the wrong row.
  if (rows < source.rows || cols < source.cols) throw ERR.value;
  checkOutputSize(rows, cols);
  const pad = padding(args, 3);
  // Every place gets the padding first and the source is written over it, so blank cells of the
  // source stay blank.
  const data: Scalar[] = new Array(rows * cols).fill(pad);
  source.data.forEach((value, at) => {
    // Finds row and column by the old width and places them by the new one: from width 2 to 3,
    // index 3 is row 1, column 1 and moves to 1 * 3 + 1 = 4.
    data[Math.floor(at / source.cols) * cols + (at % source.cols)] = value;
  });
  return new Arr(rows, cols, data);
}

/** An argument that is an error gives it; an array may hold some. */
const passingErrors =
  (run: (args: Args) => FormulaValue): FunctionBody['run'] =>
  args => {
    // `array` would wrap the error as an array of one element, so it has to be thrown before `run`
    // reads the argument.
    if (args[0].value instanceof FormulaError) throw args[0].value;
    return run(args);
  };

/**
 * Pairs share one body: WRAPCOLS turns what `wrap` gives, TAKE and DROP differ only in their span,
 * and TOROW is `flat` as a single line.
 */
export const reshapeFunctions: FunctionTable = {
  TRANSPOSE: {
    args: 'array',
    purpose: 'An array with rows and columns exchanged',
    family: 'lookup',
    german: 'MTRANS',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(passingErrors(args => array(args, 0).transpose())),
  },
  HSTACK: {
    args: 'array1, [array2], …',
    purpose: 'Arrays joined side by side',
    family: 'lookup',
    german: 'HSTAPELN',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => stack(args, true)),
  },
  VSTACK: {
    args: 'array1, [array2], …',
    purpose: 'Arrays joined one below the other',
    family: 'lookup',
    german: 'VSTAPELN',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => stack(args, false)),
  },
  TOROW: {
    args: 'array, [ignore], [scan_by_column]',
    purpose: 'An array as one row',
    family: 'lookup',
    german: 'ZUZEILE',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => fromRows([flat(args)], null)),
  },
  TOCOL: {
    args: 'array, [ignore], [scan_by_column]',
    purpose: 'An array as one column',
    family: 'lookup',
    german: 'ZUSPALTE',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => Arr.column(flat(args))),
  },
  WRAPROWS: {
    args: 'vector, wrap_count, [pad_with]',
    purpose: 'A list wrapped into rows',
    family: 'lookup',
    german: 'ZEILENUMBRUCH',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(wrap),
  },
  WRAPCOLS: {
    args: 'vector, wrap_count, [pad_with]',
    purpose: 'A list wrapped into columns',
    family: 'lookup',
    german: 'SPALTENUMBRUCH',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => wrap(args).transpose()),
  },
  CHOOSEROWS: {
    args: 'array, row_num1, …',
    purpose: 'Some rows of an array',
    family: 'lookup',
    german: 'ZEILENWAHL',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: choose(false),
  },
  CHOOSECOLS: {
    args: 'array, col_num1, …',
    purpose: 'Some columns of an array',
    family: 'lookup',
    german: 'SPALTENWAHL',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: choose(true),
  },
  TAKE: {
    args: 'array, rows, [columns]',
    purpose: 'The first or last rows and columns of an array',
    family: 'lookup',
    german: 'ÜBERNEHMEN',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: cut(taken),
  },
  DROP: {
    args: 'array, rows, [columns]',
    purpose: 'An array without its first or last rows and columns',
    family: 'lookup',
    german: 'WEGLASSEN',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: cut(dropped),
  },
  EXPAND: {
    args: 'array, rows, [columns], [pad_with]',
    purpose: 'An array enlarged to some rows and columns',
    family: 'lookup',
    german: 'ERWEITERN',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(expand),
  },
};
