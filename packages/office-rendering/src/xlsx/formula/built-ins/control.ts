// IF and its kin: only the branch that is chosen is calculated.
import { type BuiltIn, type Evaluation, type RawValue, Ref } from '#xlsx/formula/evaluate/context.ts';
import { zip2 } from '#xlsx/formula/operators/values.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { tryBool, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { isEqual } from '#xlsx/formula/values/compare.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';

/** The result of a branch; one that is left empty gives 0. */
function branch(evaluation: Evaluation, node: FormulaNode): RawValue {
  // An argument left empty, as the second in IF(A1,,2), still has a node, so callers can tell it
  // from an argument that isn't there.
  return node.k === 'missing' ? 0 : evaluation.eval(node);
}

/** A condition may be a range: in formulas that spill, each of its cells decides for itself. */
function conditionOf(evaluation: Evaluation, node: FormulaNode): FormulaValue {
  // The added unary plus sends a reference through an operator instead of leaving it a bare range.
  // Callers must be ready for an array as well as for a single value.
  return evaluation.value({ k: 'un', op: '+', e: node });
}

/**
 * A single condition calculates one branch and returns it unread, so a reference stays a
 * reference. Where the chosen branch isn't given, the truth value itself is the result: IF(1>2,5)
 * gives FALSE. An array of conditions goes to eachIf.
 */
const IF: BuiltIn = (evaluation, args) => {
  if (args.length < 1 || args.length > 3) return ERR.value;
  const condition = conditionOf(evaluation, args[0]);
  if (condition instanceof Arr) return eachIf(evaluation, condition, args);
  const truth = tryBool(condition);
  if (truth instanceof FormulaError) return truth;
  const chosen = args[truth ? 1 : 2];
  return chosen ? branch(evaluation, chosen) : truth;
};

/**
 * Unlike a single condition, an array needs both branches: each is calculated once beforehand,
 * even if no element chooses it.
 */
function eachIf(evaluation: Evaluation, condition: Arr, args: readonly FormulaNode[]): FormulaValue {
  const branchValue = (index: number, fallback: boolean) =>
    args[index] ? evaluation.read(branch(evaluation, args[index])) : fallback;
  const yes = branchValue(1, true);
  const no = branchValue(2, false);
  // First every element chooses its branch, then the chosen branch is looked up at its place.
  const choices = zip2(
    zip2(condition, shapeOf(yes), element => element),
    shapeOf(no),
    element => element,
  ) as Arr;
  const pick = (value: FormulaValue, row: number, column: number) =>
    value instanceof Arr ? value.getBroadcast(row, column) : value;
  // The flat index is turned into row and column of the widened shape: with 3 columns, place 7 is
  // row 2, column 1, counted from 0. An error in the condition stays at its own place and leaves
  // the others alone.
  const data = choices.data.map((element, at): Scalar => {
    const truth = tryBool(element);
    if (truth instanceof FormulaError) return truth;
    return pick(truth ? yes : no, Math.floor(at / choices.cols), at % choices.cols);
  });
  return new Arr(choices.rows, choices.cols, data);
}

/**
 * Only the shape of a branch matters to zip2 here, as its callback drops the second value. A
 * single value has no shape to add, so null stands for it.
 */
function shapeOf(value: FormulaValue): FormulaValue {
  return value instanceof Arr ? value : null;
}

/**
 * Builds IFERROR and IFNA. What is tested is the value, but what is returned when nothing is
 * caught is the first result as it came, so a reference isn't lost.
 */
function ifError(isCaught: (value: Scalar) => boolean): BuiltIn {
  return (evaluation, args) => {
    if (args.length !== 2) return ERR.value;
    const first = evaluation.eval(args[0]);
    const value = first instanceof Ref ? conditionOf(evaluation, args[0]) : evaluation.read(first);
    if (!(value instanceof Arr)) return isCaught(value) ? branch(evaluation, args[1]) : first;
    // The fallback is calculated only once some element needs it; a clean array never touches the
    // second argument.
    if (!value.data.some(isCaught)) return first;
    const fallback = evaluation.read(branch(evaluation, args[1]));
    return zip2(value, fallback, (element, other) => (isCaught(element) ? other : element));
  };
}

/**
 * With a single index only the chosen argument is calculated; with an array of them all choices
 * are calculated first, since each element may pick another.
 */
const CHOOSE: BuiltIn = (evaluation, args) => {
  if (args.length < 2) return ERR.value;
  const wanted = conditionOf(evaluation, args[0]);
  if (wanted instanceof Arr) {
    const choices = args.slice(1).map(node => evaluation.value(node));
    const data = wanted.data.map((element, at): Scalar => {
      const index = tryNumber(element);
      if (index instanceof FormulaError) return index;
      // The choices were cut off from the index argument, so index 1 is place 0. An index of 0.5
      // becomes place -1, finds nothing and gives #VALUE! for this element alone.
      const choice = choices[Math.trunc(index) - 1];
      if (choice === undefined) return ERR.value;
      const [row, column] = [Math.floor(at / wanted.cols), at % wanted.cols];
      return choice instanceof Arr ? choice.getBroadcast(row, column) : choice;
    });
    return new Arr(wanted.rows, wanted.cols, data);
  }
  const index = tryNumber(wanted);
  if (index instanceof FormulaError) return index;
  // Here args still begins with the index argument, so index 1 fits as it is and 2.9 picks the
  // second choice. Without the lower bound, 0.5 would be cut to 0 and return the index argument
  // itself.
  const chosen = index >= 1 ? args[Math.trunc(index)] : undefined;
  return chosen ? branch(evaluation, chosen) : ERR.value;
};

/** Whether a case of SWITCH is met: the values must be of one kind; a blank is like 0 and like the empty text. */
function meets(value: Scalar, wanted: Scalar): boolean {
  if (value !== null && wanted !== null) return typeof value === typeof wanted && isEqual(value, wanted);
  const other = value ?? wanted;
  // Two blanks leave null here and meet. FALSE isn't in the list, so a blank doesn't meet it.
  return other === null || other === 0 || other === '';
}

/**
 * Cases are calculated in order up to the first that is met; an error in one that is reached ends
 * the search.
 */
const SWITCH: BuiltIn = (evaluation, args) => {
  if (args.length < 3) return ERR.value;
  const value = evaluation.single(args[0]);
  if (value instanceof FormulaError) return value;
  for (let at = 1; at + 1 < args.length; at += 2) {
    const wanted = evaluation.single(args[at]);
    if (wanted instanceof FormulaError) return wanted;
    if (meets(value, wanted)) return branch(evaluation, args[at + 1]);
  }
  // After the value come pairs, so an even count leaves one argument over as the default:
  // SWITCH(A1,1,"a","b") has four, the loop stops after the pair, and "b" is left.
  return args.length % 2 === 0 ? branch(evaluation, args[args.length - 1]) : ERR.na;
};

/**
 * Conditions and results must come in pairs. Conditions after the first true one aren't
 * calculated, so an error there does no harm; if none is true the result is #N/A.
 */
const IFS: BuiltIn = (evaluation, args) => {
  if (args.length < 2 || args.length % 2 !== 0) return ERR.value;
  for (let at = 0; at < args.length; at += 2) {
    const truth = tryBool(scalarOf(evaluation.single(args[at])));
    if (truth instanceof FormulaError) return truth;
    if (truth) return branch(evaluation, args[at + 1]);
  }
  return ERR.na;
};

export const controlFunctions: Readonly<Record<string, BuiltIn>> = {
  IF,
  IFS,
  IFERROR: ifError(value => value instanceof FormulaError),
  IFNA: ifError(value => value instanceof FormulaError && value.code === ERR.na.code),
  CHOOSE,
  SWITCH,
};
