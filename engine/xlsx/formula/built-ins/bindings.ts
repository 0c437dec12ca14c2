// LET, LAMBDA and the functions that take a LAMBDA.
import { type BuiltIn, type Evaluation, Lambda, type RawValue } from '#xlsx/formula/evaluate/context.ts';
import { parameterPrefix } from '#xlsx/formula/language/bound-names.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, asArray, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { toNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { checkSize } from '#xlsx/formula/values/rounding.ts';
import { lookup } from '#xlsx/functions/registry.ts';

const LET: BuiltIn = (evaluation, args) => {
  // Pairs of name and value plus the final expression make an odd count of at least three.
  if (args.length < 3 || args.length % 2 === 0) return ERR.value;
  let bindings = evaluation.bindings;
  for (let at = 0; at + 1 < args.length; at += 2) {
    const name = args[at];
    if (name.k !== 'name') return ERR.name;
    // Each value is calculated with the names before it in place, so LET(x, 2, y, x*3, x+y) binds
    // y to 6 and gives 8.
    const value = evaluation.withBindings(bindings, args[at + 1]);
    // A new link goes in front and the older chain stays unchanged, so a LAMBDA that has captured
    // that chain keeps the names it was made with.
    bindings = { name: name.name.toLowerCase(), value, outer: bindings };
  }
  return evaluation.withBindings(bindings, args[args.length - 1]);
};

const LAMBDA: BuiltIn = (evaluation, args) => {
  const body = args.at(-1);
  // Arguments that are no parameter drop out here, and the shorter list then fails the count on
  // the next line.
  const parameters = args.slice(0, -1).flatMap(node => parameterOf(node) ?? []);
  if (!body || parameters.length !== args.length - 1) return ERR.value;
  const required = parameters.filter(each => !each.optional).length;
  // The names are captured where the LAMBDA is written, not where it is called, so its body sees
  // the LET around it even when it is called elsewhere.
  const outer = evaluation.bindings;
  return new Lambda(
    parameters.map(each => each.name),
    given => {
      if (given.length > parameters.length || given.length < required) return ERR.value;
      let bindings = outer;
      // Values fill the parameters from the left, and those without one get the omitted marker.
      // With LAMBDA(x, [y], …) called with one value, x takes it and y is marked.
      parameters.forEach(({ name }, index) => {
        bindings = { name, value: given[index] ?? omitted, outer: bindings };
      });
      return evaluation.withBindings(bindings, body);
    },
  );
};

/** A name; in brackets it may be left out by the caller. */
function parameterOf(node: FormulaNode): { name: string; optional: boolean } | undefined {
  if (node.k === 'name') return { name: node.name.toLowerCase(), optional: false };
  // A bracketed name such as [y] arrives as a structured reference without a table, whose first
  // column is the parameter's name.
  const bracketed = node.k === 'struct' && node.ref.table === '' ? node.ref.columns?.[0] : undefined;
  return bracketed === undefined
    ? undefined
    : { name: bracketed.replace(parameterPrefix, '').toLowerCase(), optional: true };
}

/** What a parameter holds that the call left out; ISOMITTED knows it again. */
const omitted = new FormulaError('#VALUE!');

/** The LAMBDA of an argument; a worksheet function may be given by its name. */
function lambdaArg(evaluation: Evaluation, node: FormulaNode | undefined, arity: number): Lambda {
  const name = node?.k === 'name' ? node.name.replace(/^_xleta\./i, '').toUpperCase() : '';
  // A function's name is wrapped in a Lambda whose body is an ordinary call of that function on
  // made-up parameter names. BYROW(A1:C2, SUM) thus calls SUM(_xleta.0) with _xleta.0 bound to
  // each row in turn. The caller's arity fixes how many arguments are passed.
  if (name && lookup(name)) {
    const parameters = Array.from({ length: arity }, (_, index) => `_xleta.${index}`);
    const args = parameters.map((parameter): FormulaNode => ({ k: 'name', name: parameter }));
    return new Lambda(parameters, given => {
      let bindings = evaluation.bindings;
      parameters.forEach((parameter, index) => {
        bindings = { name: parameter, value: given[index] ?? null, outer: bindings };
      });
      return evaluation.withBindings(bindings, { k: 'call', name, args, unprefixed: false });
    });
  }
  const value = node && evaluation.eval(node);
  // Failures are thrown since callers expect a Lambda back and apply it without a check.
  if (value instanceof FormulaError) throw value;
  if (!(value instanceof Lambda)) throw ERR.value;
  return value;
}

/** What a LAMBDA gives for one place of an array. */
function element(evaluation: Evaluation, value: RawValue): Scalar {
  const read = evaluation.read(value);
  if (!(read instanceof Arr)) return read;
  // An array of one element counts as that element; a larger or empty one can't fit a single place
  // and gives #CALC!.
  return read.data.length === 1 ? read.data[0] : ERR.calc;
}

const MAP: BuiltIn = (evaluation, args) => {
  const arrays = args.slice(0, -1).map(node => asArray(evaluation.value(node)));
  if (arrays.length === 0) return ERR.value;
  const lambda = lambdaArg(evaluation, args.at(-1), arrays.length);
  // The result takes the most rows and the most columns of the arrays. A 3×1 and a 1×2 array give
  // 3×2, where place 3 is the second row and second column, both counted from 0 as 1 and 1.
  const rows = Math.max(...arrays.map(array => array.rows));
  const cols = Math.max(...arrays.map(array => array.cols));
  const data = Array.from({ length: rows * cols }, (_, at) =>
    element(
      evaluation,
      lambda.apply(arrays.map(array => array.getBroadcast(Math.floor(at / cols), at % cols))),
    ),
  );
  return new Arr(rows, cols, data);
};

/** REDUCE gives the last value, SCAN all of them. */
function folded(evaluation: Evaluation, args: readonly FormulaNode[]) {
  if (args.length !== 3) throw ERR.value;
  const array = asArray(evaluation.value(args[1]));
  const lambda = lambdaArg(evaluation, args[2], 2);
  let value: FormulaValue = args[0].k === 'missing' ? null : evaluation.value(args[0]);
  const steps = array.data.map((each, index) => {
    // Without a start value the first element becomes the running value and the LAMBDA isn't
    // called for it. Adding over {1,2,3} gives the steps 1, 3, 6; with a start of 10 they are 11,
    // 13, 16.
    const first = index === 0 && args[0].k === 'missing';
    value = first ? each : evaluation.read(lambda.apply([value, each]));
    return value;
  });
  return { array, steps, value };
}

const SCAN: BuiltIn = (evaluation, args) => {
  const { array, steps } = folded(evaluation, args);
  // The running value itself may be an array, which REDUCE returns whole; here each step must fit
  // one place, so element turns larger ones into #CALC!.
  return new Arr(
    array.rows,
    array.cols,
    steps.map(step => element(evaluation, step)),
  );
};

function byLine(isRow: boolean): BuiltIn {
  return (evaluation, args) => {
    if (args.length !== 2) return ERR.value;
    const array = asArray(evaluation.value(args[0]));
    const lambda = lambdaArg(evaluation, args[1], 1);
    const count = isRow ? array.rows : array.cols;
    const results = Array.from({ length: count }, (_, index) => {
      // The line keeps its direction as an array of one row or one column. The results then stand
      // across it: one per row gives a column, one per column gives a row.
      const line = isRow ? Arr.row(array.rowAt(index)) : Arr.column(array.columnAt(index));
      return element(evaluation, lambda.apply([line]));
    });
    return isRow ? Arr.column(results) : Arr.row(results);
  };
}

const MAKEARRAY: BuiltIn = (evaluation, args) => {
  if (args.length !== 3) return ERR.value;
  // The size is checked before the LAMBDA is looked at or any element is calculated.
  const [rows, cols] = checkSize(toNumber(evaluation.single(args[0])), toNumber(evaluation.single(args[1])));
  const lambda = lambdaArg(evaluation, args[2], 2);
  // The LAMBDA gets row and column counted from 1: in a 2×3 array, place 4 is row 2, column 2.
  const data = Array.from({ length: rows * cols }, (_, at) =>
    element(evaluation, lambda.apply([Math.floor(at / cols) + 1, (at % cols) + 1])),
  );
  return new Arr(rows, cols, data);
};

export const bindingFunctions = {
  LET,
  LAMBDA,
  MAP,
  REDUCE: (evaluation, args) => folded(evaluation, args).value,
  SCAN,
  BYROW: byLine(true),
  BYCOL: byLine(false),
  MAKEARRAY,
  // Compared by identity, so an ordinary #VALUE! passed by the caller isn't mistaken for a
  // parameter left out.
  ISOMITTED: (evaluation, [node]) => node !== undefined && evaluation.eval(node) === omitted,
} satisfies Readonly<Record<string, BuiltIn>>;
