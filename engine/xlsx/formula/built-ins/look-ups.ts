// Look-ups in ranges of cells: only the keys are read, and then the one cell that was found, so that the range of results may
// hold the formula itself. XLOOKUP gives a reference, of which a range can be made. All other forms are library functions.
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import { type BuiltIn, type Evaluation, Ref, type SheetArea } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, asArray, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';
import { lookupVectorMatch, matchInTable, xmatch } from '#xlsx/functions/lookup/functions.ts';
import { columnOf, rowOf } from '#xlsx/functions/lookup/vectors.ts';
import type { Range } from '#xlsx/model/address.ts';

/** The only area that an argument refers to, or nothing. */
function areaOf(evaluation: Evaluation, node: FormulaNode | undefined): SheetArea | undefined {
  // Calculated arrays, single values and references of several areas all give undefined, on which
  // the callers fall back to the library function.
  const value = node && node.k !== 'missing' ? evaluation.eval(node) : undefined;
  return value instanceof Ref && value.areas.length === 1 ? value.areas[0] : undefined;
}

/** An argument that stands for one value; a range that stays one gives an array. */
function argument(evaluation: Evaluation, node: FormulaNode): FunctionArgument {
  if (node.k === 'missing') return { value: null, fromRef: false, omitted: true };
  // Under a unary plus the node is evaluated as an operand, so a value comes back and not a
  // reference. That value no longer tells where it came from, so fromRef is taken from the node as
  // written.
  return { value: evaluation.value({ k: 'un', op: '+', e: node }), fromRef: node.k === 'ref' };
}

/** The cells of a part of an area, counted from its first one; #N/A outside. */
function within(area: SheetArea, part: Range): Ref {
  // Parts count from 0: in B2:D9 the part at row 1 and column 2 is D3.
  const [top, left] = [area.top + part.top, area.left + part.left];
  const [bottom, right] = [area.top + part.bottom, area.left + part.right];
  // Only the far edges are checked, so callers must pass offsets of 0 or more. The error is
  // thrown, which ends the look-up from any depth.
  if (bottom > area.bottom || right > area.right) throw ERR.na;
  return new Ref([{ sheet: area.sheet, top, left, bottom, right }]);
}

/**
 * Row and column count from 0 within the area. An empty cell that was found gives 0.
 */
function cellAt(evaluation: Evaluation, area: SheetArea, row: number, column: number): FormulaValue {
  return evaluation.read(within(area, { top: row, bottom: row, left: column, right: column })) ?? 0;
}

/**
 * VLOOKUP and HLOOKUP are the same search turned by a quarter: with down the keys are the table's
 * first column and the result is in a column beside it, otherwise the keys are its first row and
 * the result is in a row below.
 */
const inTable =
  (name: string, down: boolean): BuiltIn =>
  (evaluation, args) => {
    const table = args.length === 3 || args.length === 4 ? areaOf(evaluation, args[1]) : undefined;
    if (!table) return evaluation.callLibrary(name, args);
    // The table's place is held by an empty value so that the other arguments keep their positions
    // for matchInTable without the table being read.
    const given = args.map(
      (node, index): FunctionArgument =>
        index === 1 ? { value: null, fromRef: true } : argument(evaluation, node),
    );
    // An array of keys or of column numbers has many results, which the library function works
    // out.
    if (given.some(({ value }) => value instanceof Arr)) return evaluation.callLibrary(name, args);
    const [height, width] = [table.bottom - table.top, table.right - table.left];
    const keyCells = within(table, { top: 0, left: 0, bottom: down ? height : 0, right: down ? 0 : width });
    const keys = asArray(evaluation.read(keyCells));
    // Width and height are differences of edges, so the count of lines is one more: A1:C10 has
    // width 2 and three columns to choose from.
    const { at, line } = matchInTable(
      given,
      down ? columnOf(keys, 0) : rowOf(keys, 0),
      (down ? width : height) + 1,
    );
    // The match is a row when searching down and a column when searching across, so the two
    // offsets change places.
    return down ? cellAt(evaluation, table, at, line) : cellAt(evaluation, table, line, at);
  };

const LOOKUP: BuiltIn = (evaluation, args) => {
  // The form with two arguments has no range of results of its own and goes to the library.
  const results = args.length === 3 ? areaOf(evaluation, args[2]) : undefined;
  const key = results && argument(evaluation, args[0]);
  if (!results || !key || key.value instanceof Arr) return evaluation.callLibrary('LOOKUP', args);
  // The keys may be calculated, as in LOOKUP(2,1/(A1:A9>0),B1:B9), so they are evaluated with
  // arrays allowed. Only the range of results stays unread.
  const keys = evaluation.withArrays(() => evaluation.value(args[1]));
  const { at, length } = lookupVectorMatch([key, { value: keys, fromRef: true }]);
  // A single row of results is counted along, everything else down its first column.
  if (results.top === results.bottom) return cellAt(evaluation, results, 0, at);
  // A block of several rows and columns must have at least as many rows as there are keys. A
  // single column isn't measured: there #N/A comes only when the match itself lies beyond its end.
  if (results.left !== results.right && results.bottom - results.top + 1 < length) return ERR.na;
  return cellAt(evaluation, results, at, 0);
};

const XLOOKUP: BuiltIn = (evaluation, args) => {
  const library = () => evaluation.callLibrary('XLOOKUP', args);
  const [keys, results] = [areaOf(evaluation, args[1]), areaOf(evaluation, args[2])];
  if (args.length > 6 || !keys || !results) return library();
  // A single cell of keys is neither down nor across. It then fails the test of length and goes to
  // the library.
  const down = keys.left === keys.right && keys.top !== keys.bottom;
  const across = keys.top === keys.bottom && keys.left !== keys.right;
  const sameLength = down
    ? results.bottom - results.top === keys.bottom - keys.top
    : across && results.right - results.left === keys.right - keys.left;
  const key = argument(evaluation, args[0]);
  if (!sameLength || key.value instanceof Arr) return library();
  // The cut comes after the lengths were compared, because that needs the range as written. What
  // was cut off is passed to xmatch as beyond.
  const { area, beyond } = cutToUsed(keys, evaluation.host);
  const modes = args.slice(4).map(node => argument(evaluation, node));
  const values = { value: evaluation.read(new Ref([area])), fromRef: true, beyond };
  let at: number;
  try {
    // xmatch counts from 1, the parts of an area from 0.
    at = xmatch([key, values, ...modes]) - 1;
  } catch (error) {
    const fallback = args[3] && args[3].k !== 'missing' ? args[3] : undefined;
    // ERR.na is one shared object, so comparing identity is enough. Only "not found" leads to the
    // fallback, which is evaluated no earlier than here; other errors go on up.
    if (error !== ERR.na || !fallback) throw error;
    return evaluation.eval(fallback);
  }
  const [height, width] = [results.bottom - results.top, results.right - results.left];
  // The whole line of results is given as a reference: with keys in A1:A9 and results in C1:E9, a
  // match at the third key gives C3:E3.
  return within(
    results,
    down ? { top: at, bottom: at, left: 0, right: width } : { top: 0, bottom: height, left: at, right: at },
  );
};

/** The value that a PivotTable shows for a value field and pairs of a field and an item. */
const GETPIVOTDATA: BuiltIn = (evaluation, args) => {
  if (args.length < 2) return ERR.value;
  const valueField = toText(evaluation.single(args[0]));
  const table = evaluation.eval(args[1]);
  // After the value field and the table come pairs, so an odd count would leave a field without
  // its item.
  if (!(table instanceof Ref) || args.length % 2 !== 0) return ERR.ref;
  const [{ sheet, top, left }] = table.areas;
  // Each even position starts a pair and takes the node after it as the item; odd positions add
  // nothing.
  const items = args.slice(2).flatMap((node, index, nodes) => {
    if (index % 2 === 1) return [];
    return [{ field: toText(evaluation.single(node)), item: evaluation.single(nodes[index + 1]) }];
  });
  const found = evaluation.host.pivotCell(sheet, top, left, valueField, items);
  // A place that the PivotTable shows empty gives 0, while one that it doesn't show gives #REF!.
  return found ? (evaluation.host.value(sheet, found.row, found.column) ?? 0) : ERR.ref;
};

export const lookUps = {
  VLOOKUP: inTable('VLOOKUP', true),
  HLOOKUP: inTable('HLOOKUP', false),
  LOOKUP,
  XLOOKUP,
  GETPIVOTDATA,
} satisfies Readonly<Record<string, BuiltIn>>;
