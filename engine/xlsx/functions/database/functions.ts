// DSUM and its kin: a worksheet function over one field of chosen records.
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import type { FunctionBody, FunctionContext, FunctionTable } from '#xlsx/functions/contract.ts';
import { sumFunctions } from '#xlsx/functions/math/sums.ts';
import { averageFunctions } from '#xlsx/functions/statistics/averages.ts';
import { spreadFunctions } from '#xlsx/functions/statistics/spread.ts';
import { type Selection, select } from './records.ts';

/**
 * The single `false` holds for all positions, so database, field and criteria arrive whole and
 * `select` runs once per call. The context goes to it as well, because criteria that are formulas
 * are answered through `computedCriterion`.
 */
function ofRecords(run: (selection: Selection, context: FunctionContext) => FormulaValue): FunctionBody {
  return {
    scalar: [false],
    run: (args, context) => run(select(args, context), context),
  };
}

/**
 * Gives the chosen values to the body of an ordinary worksheet function as if they were one range.
 * `run` is called directly, so the `scalar` of that function plays no part.
 */
const like = (spec: FunctionBody) =>
  ofRecords(({ values }, context) => {
    // `values` is missing when no field was given, and only the counting functions can do without
    // one.
    if (!values) throw ERR.value;
    // When no record is chosen, the body gets null, as from one blank cell, instead of an array
    // without rows. `fromRef` keeps the rule for cells: texts and truth values among the values
    // don't count in sums.
    const value = values.length > 0 ? Arr.column(values) : null;
    return spec.run([{ value, fromRef: true }], context);
  });

/** Without a field these count records. */
const counting = (spec: FunctionBody) =>
  ofRecords(({ values, count }, context) =>
    values && values.length > 0 ? spec.run([{ value: Arr.column(values), fromRef: true }], context) : count,
  );

/**
 * The bodies are taken from the other tables while this module loads, so those modules must be
 * ready by then; an import from them back to here could break that. DCOUNT and DCOUNTA use
 * `counting`, which passes the values on only if there are some and otherwise gives the number of
 * chosen records.
 */
export const databaseFunctions: FunctionTable = {
  DSUM: {
    args: 'database, field, criteria',
    purpose: 'The sum of a field of chosen records',
    family: 'database',
    german: 'DBSUMME',
    body: like(sumFunctions.SUM.body),
  },
  DPRODUCT: {
    args: 'database, field, criteria',
    purpose: 'The product of a field of chosen records',
    family: 'database',
    german: 'DBPRODUKT',
    body: like(sumFunctions.PRODUCT.body),
  },
  DAVERAGE: {
    args: 'database, field, criteria',
    purpose: 'The mean of a field of chosen records',
    family: 'database',
    german: 'DBMITTELWERT',
    body: like(averageFunctions.AVERAGE.body),
  },
  DMAX: {
    args: 'database, field, criteria',
    purpose: 'The largest value of chosen records',
    family: 'database',
    german: 'DBMAX',
    body: like(averageFunctions.MAX.body),
  },
  DMIN: {
    args: 'database, field, criteria',
    purpose: 'The smallest value of chosen records',
    family: 'database',
    german: 'DBMIN',
    body: like(averageFunctions.MIN.body),
  },
  DCOUNT: {
    args: 'database, field, criteria',
    purpose: 'How many chosen records hold a number',
    family: 'database',
    german: 'DBANZAHL',
    body: counting(averageFunctions.COUNT.body),
  },
  DCOUNTA: {
    args: 'database, field, criteria',
    purpose: 'How many chosen records hold something',
    family: 'database',
    german: 'DBANZAHL2',
    body: counting(averageFunctions.COUNTA.body),
  },
  DSTDEV: {
    args: 'database, field, criteria',
    purpose: 'The standard deviation of chosen records as a sample',
    family: 'database',
    german: 'DBSTDABW',
    body: like(spreadFunctions['STDEV.S'].body),
  },
  DSTDEVP: {
    args: 'database, field, criteria',
    purpose: 'The standard deviation of chosen records',
    family: 'database',
    german: 'DBSTDABWN',
    body: like(spreadFunctions['STDEV.P'].body),
  },
  DVAR: {
    args: 'database, field, criteria',
    purpose: 'The variance of chosen records as a sample',
    family: 'database',
    german: 'DBVARIANZ',
    body: like(spreadFunctions['VAR.S'].body),
  },
  DVARP: {
    args: 'database, field, criteria',
    purpose: 'The variance of chosen records',
    family: 'database',
    german: 'DBVARIANZEN',
    body: like(spreadFunctions['VAR.P'].body),
  },
  DGET: {
    args: 'database, field, criteria',
    purpose: 'The field of the only record that is chosen',
    family: 'database',
    german: 'DBAUSZUG',
    body: ofRecords(({ values }) => {
      // A missing field and an empty selection give the same error, whereas more than one record
      // gives #NUM!. The order matters little to the result, but `values` must be known to exist
      // before its length is read.
      if (!values || values.length === 0) throw ERR.value;
      if (values.length > 1) throw ERR.num;
      // Only a blank field is replaced here; 0 and FALSE are given as they are, which `||`
      // wouldn't do.
      return values[0] ?? '';
    }),
  },
};
