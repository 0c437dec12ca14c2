// IF and its kin: only the branch that is chosen is calculated.

import { type BuiltIn, type Evaluation, type RawValue, Ref } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, MAX_CELLS, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { tryBool, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { isEqual } from '#xlsx/formula/values/compare.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { zip2 } from '#xlsx/formula/values/operators.ts';

/** The result of a branch; one that is left empty gives 0. */
function branch(evaluation: Evaluation, node: FormulaNode): RawValue {
  // The result stays unread, so a reference chosen by IF or CHOOSE can be handed on as a
  // reference.
  return node.k === 'missing' ? 0 : evaluation.eval(node);
}

/**
 * For choices made element by element, which need values and not references.
 */
const branchValue = (evaluation: Evaluation, node: FormulaNode): FormulaValue =>
  evaluation.read(branch(evaluation, node));

/** A condition may be a range: in formulas that spill, each of its cells decides for itself. */
function conditionOf(evaluation: Evaluation, node: FormulaNode): FormulaValue {
  // The unary plus has the node evaluated as an operand, so a reference comes back as a value or
  // an array and never as a Ref.
  return evaluation.value({ k: 'un', op: '+', e: node });
}

/** The first argument of IF or CHOOSE. */
function choiceOf(evaluation: Evaluation, args: readonly FormulaNode[]): FormulaValue {
  const once = evaluation.decidesOnce(args);
  const value = conditionOf(evaluation, args[0]);
  // Where one decision counts for the whole formula, an array is cut to a single value, which
  // leads the callers down the path that calculates just the chosen branch.
  return once ? scalarOf(value) : value;
}

const IF: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 3) return ERR.value;
  const condition = choiceOf(evaluation, args);
  if (condition instanceof Arr) {
    const [yes, no] = [args[1], args[2]];
    // Elements may go either way, so both branches are calculated, once each, before any element
    // picks.
    return eachIf(
      condition,
      yes ? branchValue(evaluation, yes) : true,
      no ? branchValue(evaluation, no) : false,
    );
  }
  const truth = tryBool(condition);
  if (truth instanceof FormulaError) return truth;
  // A branch that isn't there gives the truth itself: IF(FALSE, 5) is FALSE. One that is there but
  // empty, as in IF(FALSE, 5, ), gives 0 through branch.
  const chosen = args[truth ? 1 : 2];
  return chosen ? branch(evaluation, chosen) : truth;
};

/** Every element picks one of the values, of which it takes the element at its own place. */
function pickedByEach(
  chooser: Arr,
  values: readonly FormulaValue[],
  pick: (element: Scalar) => FormulaValue,
): FormulaValue {
  // Single values don't affect the shape; they repeat in every place. The size is checked before
  // the loop so that two long arrays crossing each other can't fill memory.
  const shapes = [chooser, ...values.filter(value => value instanceof Arr)];
  const rows = Math.max(...shapes.map(shape => shape.rows));
  const columns = Math.max(...shapes.map(shape => shape.cols));
  if (rows * columns > MAX_CELLS) return ERR.num;
  const data: Scalar[] = [];
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const value = pick(chooser.getBroadcast(row, column));
      data.push(value instanceof Arr ? value.getBroadcast(row, column) : value);
    }
  }
  return new Arr(rows, columns, data);
}

/** IF for a condition of several elements. */
function eachIf(condition: Arr, yes: FormulaValue, no: FormulaValue): FormulaValue {
  return pickedByEach(condition, [yes, no], element => {
    const truth = tryBool(element);
    // An error in the condition stays in its own place and leaves the other elements alone.
    if (truth instanceof FormulaError) return truth;
    return truth ? yes : no;
  });
}

/**
 * Looks at the first area alone; more than one cell makes a range.
 */
const isRange = ({ areas: [{ top, left, bottom, right }] }: Ref): boolean => top !== bottom || left !== right;

function ifError(isCaught: (value: Scalar) => boolean): BuiltIn {
  return (evaluation, args) => {
    if (args.length !== 2) return ERR.value;
    // The unread result is kept beside its value: the value decides whether an error is caught,
    // while the unread one can be returned, so a reference to a single cell remains a reference.
    const first = evaluation.eval(args[0]);
    const value = first instanceof Ref ? conditionOf(evaluation, args[0]) : evaluation.read(first);
    if (!(value instanceof Arr)) {
      if (isCaught(value)) return branch(evaluation, args[1]);
      // Of a range, an old formula takes one cell.
      return first instanceof Ref && isRange(first) ? value : first;
    }
    // With nothing to catch, the fallback is never calculated. Otherwise it is calculated once and
    // supplies just the places that hold a caught error.
    if (!value.data.some(isCaught)) return first;
    const fallback = evaluation.read(branch(evaluation, args[1]));
    return zip2(value, fallback, (element, other) => (isCaught(element) ? other : element));
  };
}

const CHOOSE: BuiltIn = (evaluation, args) => {
  if (args.length < 2) return ERR.value;
  const wanted = choiceOf(evaluation, args);
  if (wanted instanceof Arr) {
    // Any choice may be picked by some element, so all are calculated first. Indexes lose their
    // fraction: 2.9 picks the second.
    const choices = args.slice(1).map(node => evaluation.value(node));
    return pickedByEach(wanted, choices, element => {
      const index = tryNumber(element);
      return index instanceof FormulaError ? index : (choices[Math.trunc(index) - 1] ?? ERR.value);
    });
  }
  const index = tryNumber(wanted);
  if (index instanceof FormulaError) return index;
  // The index fits args directly because args[0] is the index itself. That is also why it must be
  // at least 1: 0.5 would be cut to 0 and choose the index as its own result.
  const chosen = index >= 1 ? args[Math.trunc(index)] : undefined;
  return chosen ? branch(evaluation, chosen) : ERR.value;
};

/** Whether a case of SWITCH is met: the values must be of one kind; a blank is like 0 and like the empty text. */
function meets(value: Scalar, wanted: Scalar): boolean {
  // The number 1 doesn't meet the text "1", as their types differ. Callers sort out errors before
  // they come here.
  if (value !== null && wanted !== null) return typeof value === typeof wanted && isEqual(value, wanted);
  const other = value ?? wanted;
  return other === null || other === 0 || other === '';
}

const SWITCH: BuiltIn = (evaluation, args) => {
  if (args.length < 3) return ERR.value;
  const value = conditionOf(evaluation, args[0]);
  if (value instanceof FormulaError) return value;
  if (value instanceof Arr) return eachSwitch(evaluation, value, args);
  // Stops at the first case met, so later cases and the results of the others aren't calculated.
  for (let at = 1; at + 1 < args.length; at += 2) {
    const wanted = evaluation.single(args[at]);
    if (wanted instanceof FormulaError) return wanted;
    if (meets(value, wanted)) return branch(evaluation, args[at + 1]);
  }
  // The value and its pairs make an odd count, so an even one means a default at the end.
  return args.length % 2 === 0 ? branch(evaluation, args[args.length - 1]) : ERR.na;
};

/** SWITCH for several values: the last case is decided first, so that earlier ones go before it. */
function eachSwitch(evaluation: Evaluation, value: Arr, args: readonly FormulaNode[]): FormulaValue {
  const hasDefault = args.length % 2 === 0;
  let result: FormulaValue = hasDefault ? branchValue(evaluation, args[args.length - 1]) : ERR.na;
  // Starts at the last case: with six arguments the default is at 5 and the cases at 3 and 1. Each
  // round lays its result over the one so far, so an earlier match also replaces an error left by
  // a later case.
  for (let at = args.length - (hasDefault ? 3 : 2); at > 0; at -= 2) {
    const met = zip2(value, conditionOf(evaluation, args[at]), (one, wanted) => {
      if (one instanceof FormulaError) return one;
      return wanted instanceof FormulaError ? wanted : meets(one, wanted);
    });
    result = eachIf(met as Arr, branchValue(evaluation, args[at + 1]), result);
  }
  return result;
}

const IFS: BuiltIn = (evaluation, args) => {
  if (args.length < 2 || args.length % 2 !== 0) return ERR.value;
  for (let at = 0; at < args.length; at += 2) {
    const condition = conditionOf(evaluation, args[at]);
    if (condition instanceof Arr) {
      // The remaining pairs are worked out as an IFS of their own and serve the elements whose
      // condition is false. Two arguments are taken off each time, so the count stays even.
      const others = at + 2 < args.length ? IFS(evaluation, args.slice(at + 2)) : ERR.na;
      return eachIf(condition, branchValue(evaluation, args[at + 1]), evaluation.read(others));
    }
    const truth = tryBool(condition);
    if (truth instanceof FormulaError) return truth;
    if (truth) return branch(evaluation, args[at + 1]);
  }
  return ERR.na;
};

/**
 * IFNA compares the code and not the object, so an #N/A created anywhere is caught.
 */
export const controlFunctions = {
  IF,
  IFS,
  IFERROR: ifError(value => value instanceof FormulaError),
  IFNA: ifError(value => value instanceof FormulaError && value.code === ERR.na.code),
  CHOOSE,
  SWITCH,
} satisfies Readonly<Record<string, BuiltIn>>;
