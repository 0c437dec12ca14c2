// Many texts made one: CONCAT, TEXTJOIN, ARRAYTOTEXT, VALUETOTEXT.
import { type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, boolean, int } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import { cellText } from './characters.ts';

/**
 * The list may be a slice of a call's arguments, so an index counts from the start of the list
 * that is passed along with it.
 */
type Args = readonly FunctionArgument[];

/**
 * A range or array gives its values row by row, so CONCAT({1,2;3,4},TRUE) is 1234TRUE.
 */
const textsOf = (args: Args): string[] =>
  args.flatMap((_, index) => array(args, index).data.map(value => toText(value)));

function textJoin(args: Args): string {
  // The first argument may hold several delimiters, which textJoin then uses in turn.
  const delimiters = textsOf(args.slice(0, 1));
  const skipsEmpty = boolean(args, 1);
  // Empty texts go before the items are numbered, so a skipped one uses up no delimiter.
  const items = textsOf(args.slice(2)).filter(item => !skipsEmpty || item !== '');
  // The item at index 1 takes delimiter 0, and the remainder starts the delimiters over: {",",";"}
  // with a, b, c, d gives a,b;c,d.
  const parts = items.map((item, index) =>
    index === 0 ? item : delimiters[(index - 1) % delimiters.length] + item,
  );
  return cellText(parts.join(''));
}

/** Strict texts read as the formula that gives the value. */
function valueText(value: Scalar, strict: boolean): string {
  // An error in the data is written as its code, so one bad cell doesn't turn the whole text into
  // an error.
  if (value instanceof FormulaError) return value.code;
  // Quotes inside a strict text are doubled, as a formula needs them: a"b becomes "a""b".
  return strict && typeof value === 'string' ? `"${value.replaceAll('"', '""')}"` : toText(value);
}

function isStrict(args: Args): boolean {
  // A format that is left out counts as 0, the plain form; anything but 0 and 1 is #VALUE!.
  const format = int(args, 1, 0);
  if (format !== 0 && format !== 1) throw ERR.value;
  return format === 1;
}

function arrayText(args: Args): FormulaValue {
  const strict = isStrict(args);
  const source = array(args, 0);
  const texts = source.data.map(value => valueText(value, strict));
  // The plain form drops the shape: the values of all rows follow each other in one list.
  if (!strict) return cellText(texts.join(', '));
  // The data lies row by row, so with 2 columns row 1 takes the texts 2 and 3. Commas part columns
  // and semicolons rows, as in {"a",1;TRUE,#N/A}.
  const rows = Array.from({ length: source.rows }, (_, row) =>
    texts.slice(row * source.cols, (row + 1) * source.cols).join(','),
  );
  return cellText(`{${rows.join(';')}}`);
}

export const joinFunctions: FunctionTable = {
  CONCAT: {
    args: 'text1, [text2], …',
    purpose: 'Texts and ranges joined',
    family: 'text',
    german: 'TEXTKETTE',
    stored: '_xlfn.',
    body: rangeFunction(args => cellText(textsOf(args).join(''))),
  },
  TEXTJOIN: {
    args: 'delimiter, ignore_empty, text1, [text2], …',
    purpose: 'Texts joined with a delimiter between them',
    family: 'text',
    german: 'TEXTVERKETTEN',
    stored: '_xlfn.',
    body: rangeFunction(textJoin),
  },
  ARRAYTOTEXT: {
    args: 'array, [format]',
    purpose: 'All values of an array in one text',
    family: 'text',
    stored: '_xlfn.',
    takesArrays: true,
    body: rangeFunction(arrayText),
  },
  VALUETOTEXT: {
    args: 'value, [format]',
    purpose: 'A value as text',
    family: 'text',
    german: 'WERTZUTEXT',
    stored: '_xlfn.',
    body: {
      scalar: [true],
      run: args => valueText(scalarOf(args[0].value), isStrict(args)),
    },
  },
};
