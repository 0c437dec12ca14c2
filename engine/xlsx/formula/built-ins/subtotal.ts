// SUBTOTAL and AGGREGATE: totals that pass over hidden rows, errors and other totals.
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import { call } from '#xlsx/formula/evaluate/call.ts';
import { type BuiltIn, type Evaluation, Lambda, Ref } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { Arr, type FormulaValue, type Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { numberedTotals } from '#xlsx/functions/grouping/numbered-totals.ts';
import { lookup } from '#xlsx/functions/registry.ts';
import { argNum } from './moved-references.ts';

/**
 * When both hidden and filtered are set, hidden decides: a row is then left out whoever hid it,
 * otherwise only a filter's rows are.
 */
interface Skipped {
  readonly hidden: boolean;
  readonly filtered: boolean;
  readonly errors: boolean;
  readonly totals: boolean;
}

const SUBTOTAL: BuiltIn = (evaluation, args) => {
  if (args.length < 2) return ERR.value;
  const given = argNum(evaluation, args, 0, 0);
  // 109 becomes total 9 with hidden set, while a plain 9 leaves out filtered rows alone. 100 isn't
  // reduced and fails the range check.
  const number = given > 100 ? given - 100 : given;
  if (number < 1 || number > 11) return ERR.value;
  const skipped = { hidden: given > 100, filtered: true, errors: false, totals: true };
  return total(evaluation, number, args.slice(1), skipped);
};

const AGGREGATE: BuiltIn = (evaluation, args) => {
  if (args.length < 3) return ERR.value;
  const number = argNum(evaluation, args, 0, 0);
  const options = argNum(evaluation, args, 1, 0);
  if (number < 1 || number > 19 || options < 0 || options > 7) return ERR.value;
  // The option is a set of choices in one digit: 3 passes over hidden rows, errors and other
  // totals, 5 over hidden rows alone, 6 over errors alone.
  const skipped = {
    hidden: options % 2 === 1,
    filtered: false,
    errors: [2, 3, 6, 7].includes(options),
    totals: options < 4,
  };
  if (number < 14) return total(evaluation, number, args.slice(2), skipped);
  // From 14 on a function needs one source and a rank, so exactly four arguments. Reading inside
  // withArrays lets a condition such as A1:A3/(B1:B3>1) give an array instead of one value.
  if (args.length !== 4) return ERR.value;
  return evaluation.withArrays(() => total(evaluation, number, [args[2]], skipped, args[3]));
};

function total(
  evaluation: Evaluation,
  number: number,
  nodes: readonly FormulaNode[],
  skipped: Skipped,
  rank?: FormulaNode,
): FormulaValue {
  const values = nodes.flatMap(node => collected(evaluation, node, skipped));
  const error = values.find(value => value instanceof FormulaError);
  // The first error becomes the total, except for 2 and 3 (COUNT and COUNTA), whose own function
  // has to deal with errors among its values.
  if (error && number !== 2 && number !== 3) return error as FormulaError;
  const name = numberedTotals[number - 1];
  const spec = lookup(name);
  if (!spec) throw new UnsupportedFormula(name);
  const all = { value: values.length > 0 ? Arr.column(values) : null, fromRef: true };
  const args = rank ? [all, { value: evaluation.value(rank), fromRef: false }] : [all];
  const { host } = evaluation;
  return call(spec, args, {
    dateSystem: host.dateSystem,
    wholeCharacters: host.wholeCharacters,
    now: () => host.now(),
    random: () => host.random(),
  });
}

/**
 * Rows and nested totals can be tested only where cells are known, so a calculated array loses at
 * most its errors.
 */
function collected(evaluation: Evaluation, node: FormulaNode, skipped: Skipped): Scalar[] {
  const value = evaluation.eval(node);
  const keeps = (each: Scalar) => !(skipped.errors && each instanceof FormulaError);
  if (value instanceof Lambda) return [ERR.value];
  if (value instanceof Arr) return value.data.filter(keeps);
  if (!(value instanceof Ref)) return [value];
  const { host } = evaluation;
  const found: Scalar[] = [];
  for (const whole of value.areas) {
    // Without the cut a reference such as A:A would walk through each row of the sheet.
    const { sheet, top, left, bottom, right } = cutToUsed(whole, host).area;
    for (let row = top; row <= bottom; row++) {
      // A filter hides rows too, and hidden rows don't tell by whom.
      if ((skipped.hidden || skipped.filtered) && host.rowHidden(sheet, row, !skipped.hidden)) continue;
      for (let column = left; column <= right; column++) {
        const formula = skipped.totals ? host.formula(sheet, row, column) : undefined;
        // The formula's text decides, wherever the name stands in it: =1+SUBTOTAL(9,A1:A3) is
        // passed over too, so that a grand total doesn't count the same cells twice.
        if (formula && /(?:SUBTOTAL|AGGREGATE)\(/i.test(formula)) continue;
        const each = host.value(sheet, row, column);
        if (keeps(each)) found.push(each);
      }
    }
  }
  return found;
}

export const aggregateFunctions = { SUBTOTAL, AGGREGATE } satisfies Readonly<Record<string, BuiltIn>>;
