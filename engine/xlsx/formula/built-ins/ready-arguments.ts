// Library functions whose arguments are made ready before they are read.
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import { type BuiltIn, Ref } from '#xlsx/formula/evaluate/context.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { numberValue } from '#xlsx/formula/values/coercion.ts';
import { criterionOf } from '#xlsx/functions/criteria/criterion.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';

const resizedValues = '\0values';

/** The range of values begins where it is written and has the size of the range of criteria. */
const sized =
  (name: string): BuiltIn =>
  (evaluation, args) => {
    if (args.length !== 3 || args[2].k === 'missing') return evaluation.callLibrary(name, args);
    const [criteria, values] = [evaluation.eval(args[0]), evaluation.eval(args[2])];
    if (!(criteria instanceof Ref) || !(values instanceof Ref)) return evaluation.callLibrary(name, args);
    const [range, { sheet, top, left }] = [criteria.areas[0], values.areas[0]];
    const bottom = Math.min(top + range.bottom - range.top, lastRow);
    const right = Math.min(left + range.right - range.left, lastColumn);
    const value = new Ref([{ sheet, top, left, bottom, right }]);
    const third: FormulaNode = { k: 'name', name: resizedValues };
    return evaluation.bound({ name: resizedValues, value, outer: evaluation.bindings }, () =>
      evaluation.callLibrary(name, [args[0], args[1], third]),
    );
  };

/** The total may be a function's bare name: GROUPBY(A:A,B:B,SUM). */
const withNamedTotal =
  (name: string, at: number): BuiltIn =>
  (evaluation, args) =>
    evaluation.callLibrary(
      name,
      args.map((node, index) =>
        index === at && node.k === 'name' ? { k: 'str', v: node.name.replace(/^_xleta\./i, '') } : node,
      ),
    );

/** The sum of a range is the host's: it knows that of the row before, from which a running total goes on. */
const SUM: BuiltIn = (evaluation, args) => {
  const value = args.length === 1 && args[0].k === 'ref' ? evaluation.eval(args[0]) : undefined;
  if (!(value instanceof Ref) || value.areas.length !== 1) return evaluation.callLibrary('SUM', args);
  const sum = evaluation.host.sum(cutToUsed(value.areas[0], evaluation.host).area);
  return typeof sum === 'number' ? numberValue(sum) : sum;
};

/** Counts of one cell's value in a range are the host's too: "the how manieth is this?" is asked row by row. */
const COUNTIF: BuiltIn = (evaluation, args) => {
  const inLibrary = () => evaluation.callLibrary('COUNTIF', args);
  if (args.length !== 2 || args[0].k !== 'ref' || args[1].k !== 'ref' || args[1].ref.end) return inLibrary();
  const [range, wanted] = [evaluation.eval(args[0]), evaluation.eval(args[1])];
  if (!(range instanceof Ref) || !(wanted instanceof Ref)) return inLibrary();
  if (range.areas.length !== 1 || wanted.areas.length !== 1) return inLibrary();
  const [{ sheet, top, left }] = wanted.areas;
  const { equals } = criterionOf(evaluation.host.value(sheet, top, left));
  if (equals === undefined) return inLibrary();
  return evaluation.host.countEqual(cutToUsed(range.areas[0], evaluation.host).area, equals) ?? inLibrary();
};

export const readyArguments: Readonly<Record<string, BuiltIn>> = {
  SUM,
  COUNTIF,
  SUMIF: sized('SUMIF'),
  AVERAGEIF: sized('AVERAGEIF'),
  GROUPBY: withNamedTotal('GROUPBY', 2),
  PIVOTBY: withNamedTotal('PIVOTBY', 3),
};
