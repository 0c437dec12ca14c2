// DSUM and its kin: a worksheet function over one field of chosen records.
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import type { FunctionContext, FunctionSpec, FunctionTable } from '#xlsx/functions/contract.ts';
import { sumFunctions } from '#xlsx/functions/math/sums.ts';
import { averageFunctions } from '#xlsx/functions/statistics/averages.ts';
import { spreadFunctions } from '#xlsx/functions/statistics/spread.ts';
import { type Selection, select } from './records.ts';

function ofRecords(run: (selection: Selection, context: FunctionContext) => FormulaValue): FunctionSpec {
  return {
    min: 3,
    max: 3,
    scalar: [false],
    run: (args, context) => run(select(args, context), context),
  };
}

const like = (spec: FunctionSpec) =>
  ofRecords(({ values }, context) => {
    if (!values) throw ERR.value;
    const value = values.length > 0 ? Arr.column(values) : null;
    return spec.run([{ value, fromRef: true }], context);
  });

/** Without a field these count records. */
const counting = (spec: FunctionSpec) =>
  ofRecords(({ values, count }, context) =>
    values && values.length > 0 ? spec.run([{ value: Arr.column(values), fromRef: true }], context) : count,
  );

export const databaseFunctions: FunctionTable = {
  DSUM: like(sumFunctions.SUM),
  DPRODUCT: like(sumFunctions.PRODUCT),
  DAVERAGE: like(averageFunctions.AVERAGE),
  DMAX: like(averageFunctions.MAX),
  DMIN: like(averageFunctions.MIN),
  DCOUNT: counting(averageFunctions.COUNT),
  DCOUNTA: counting(averageFunctions.COUNTA),
  DSTDEV: like(spreadFunctions['STDEV.S']),
  DSTDEVP: like(spreadFunctions['STDEV.P']),
  DVAR: like(spreadFunctions['VAR.S']),
  DVARP: like(spreadFunctions['VAR.P']),
  DGET: ofRecords(({ values }) => {
    if (!values || values.length === 0) throw ERR.value;
    if (values.length > 1) throw ERR.num;
    return values[0] ?? '';
  }),
};
