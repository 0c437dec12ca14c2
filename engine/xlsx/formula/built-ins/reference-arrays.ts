// OFFSET and INDIRECT with arrays for arguments give several references at once. The function around them is then
// calculated for each: SUBTOTAL(3,OFFSET(A1,ROW(1:9)-1,0)) tells of every row whether it shows.

import type { Evaluation, RawValue } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, MAX_CELLS, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { indirect, offset } from './moved-references.ts';

/**
 * The items lie row by row, so the one at row r and column c has the index r * cols + c. An item
 * may be an error in place of a reference.
 */
interface ReferenceArray {
  readonly rows: number;
  readonly cols: number;
  readonly items: readonly RawValue[];
}

/** The references of an argument that gives more than one; nothing for any other argument. */
function referenceArray(evaluation: Evaluation, node: FormulaNode): ReferenceArray | undefined {
  if (node.k === 'paren') return referenceArray(evaluation, node.e);
  if (node.k !== 'call' || (node.name !== 'OFFSET' && node.name !== 'INDIRECT')) return undefined;
  const [first, ...rest] = node.args;
  // The base of OFFSET is passed on as written, and of INDIRECT only the text may vary; its second
  // argument stays one for all.
  const varying = node.name === 'OFFSET' ? rest : [first];
  const isPlain = (arg: FormulaNode | undefined) => !arg || ['num', 'str', 'missing', 'bool'].includes(arg.k);
  // Constants can't give arrays, so the usual call leaves here before anything is evaluated.
  if (varying.every(isPlain)) return undefined;
  // The null only keeps the place of a left-out argument. Further down its own node is put back,
  // so that offset still applies its defaults.
  const values = varying.map(arg => (arg.k === 'missing' ? null : evaluation.value(arg)));
  const arrays = values.filter(value => value instanceof Arr);
  const rows = Math.max(0, ...arrays.map(array => array.rows));
  const cols = Math.max(0, ...arrays.map(array => array.cols));
  // Without arrays both sizes are 0, and an array of one element gives a single reference: both
  // are left to the ordinary call, as is a result too large to hold.
  if (rows * cols <= 1 || rows * cols > MAX_CELLS) return undefined;
  const items = Array.from({ length: rows * cols }, (_, at): RawValue => {
    const picked = values.map((value, index): FormulaNode => {
      const element =
        value instanceof Arr ? value.getBroadcast(Math.floor(at / cols), at % cols) : scalarOf(value);
      return varying[index].k === 'missing' ? varying[index] : literal(element);
    });
    try {
      // Each element becomes a literal node, so the ordinary functions run once for every position
      // and know nothing of arrays.
      return node.name === 'OFFSET'
        ? offset(evaluation, [first, ...picked])
        : indirect(evaluation, [...picked, ...rest]);
    } catch (error) {
      // A formula error belongs to its own position only, and the others are still calculated.
      // Anything else ends the whole call.
      if (error instanceof FormulaError) return error;
      throw error;
    }
  });
  return { rows, cols, items };
}

function literal(value: Scalar): FormulaNode {
  if (typeof value === 'number') return { k: 'num', v: value };
  if (typeof value === 'string') return { k: 'str', v: value };
  if (typeof value === 'boolean') return { k: 'bool', v: value };
  // An empty element counts as 0, and an error is put into the node so that evaluating it gives
  // the error again.
  return value === null ? { k: 'num', v: 0 } : { k: 'err', v: value };
}

/**
 * The results of a call for each of the references that its arguments give; nothing when they give one each, as nearly
 * always.
 */
export function callOverReferences(
  evaluation: Evaluation,
  args: readonly FormulaNode[],
  call: (args: readonly FormulaNode[]) => RawValue,
): FormulaValue | undefined {
  // The list keeps a place for each argument, so that the index of an argument also finds its
  // references and its name.
  const lists = args.map(node => referenceArray(evaluation, node));
  const given = lists.filter(list => list !== undefined);
  if (given.length === 0) return undefined;
  const rows = Math.max(...given.map(list => list.rows));
  const cols = Math.max(...given.map(list => list.cols));
  // The names begin with a NUL character, which XML can't hold, so none can clash with a name from
  // a workbook's file.
  const names = args.map(
    (node, index): FormulaNode => (lists[index] ? { k: 'name', name: `\0${index}` } : node),
  );
  // The call is made once for each position. In SUBTOTAL(3,OFFSET(A1,ROW(1:9)-1,0)) the offsets
  // are a column of 0 to 8, the references are A1 to A9, and the result has nine rows and one
  // column.
  const data = Array.from({ length: rows * cols }, (_, at): Scalar => {
    // Each position starts again from the bindings around the call, so that nothing remains of the
    // position before.
    let bindings = evaluation.bindings;
    lists.forEach((list, index) => {
      if (!list) return;
      // A list of one row or one column is repeated across the result. A larger one that is still
      // too short gives #N/A outside its size.
      const row = list.rows === 1 ? 0 : Math.floor(at / cols);
      const column = list.cols === 1 ? 0 : at % cols;
      const inside = row < list.rows && column < list.cols;
      const value = inside ? list.items[row * list.cols + column] : ERR.na;
      bindings = { name: `\0${index}`, value, outer: bindings };
    });
    // The result must be read while its names are still of use, and only one value is kept for
    // each position, even when the call gives an array.
    return scalarOf(evaluation.read(evaluation.bound(bindings, () => call(names))));
  });
  return new Arr(rows, cols, data);
}
