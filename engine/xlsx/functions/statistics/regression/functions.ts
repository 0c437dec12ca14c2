// LINEST, LOGEST, TREND and GROWTH.
import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { array, boolean, has, numVal } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, rangeFunction } from '#xlsx/functions/contract.ts';
import { type Fit, fitLine } from './fit.ts';

type Args = readonly FunctionArgument[];

/**
 * Strict on purpose: an error value goes on as itself and whatever else isn't a number gives
 * #VALUE!. Nothing is skipped, so the place of a value still matches the place of its predictors.
 */
function numbersOf(data: readonly Scalar[]): number[] {
  return data.map(value => {
    if (value instanceof FormulaError) throw value;
    if (typeof value !== 'number') throw ERR.value;
    return value;
  });
}

/**
 * Entry i of `rows` belongs to entry i of `values`; the fit and the predictions rely on that
 * pairing.
 */
interface Known {
  readonly y: Arr;
  readonly values: readonly number[];
  /** The predictors of each value. */
  readonly rows: readonly (readonly number[])[];
  /** The values stand beside each other, and so do those of each predictor. */
  readonly across: boolean;
}

/** The predictors are one array of the shape of the values, or several beside them. */
function knownOf(args: Args): Known {
  const y = array(args, 0);
  const values = numbersOf(y.data);
  // A single cell counts as a column, not as a row.
  const across = y.rows === 1 && y.cols > 1;
  // Without known_x's the predictors are 1, 2, 3 and so on, one for each value.
  const rows = has(args, 1) ? predictorsOf(array(args, 1), y, across) : values.map((_, at) => [at + 1]);
  return { y, values, rows, across };
}

/**
 * An array of the same shape is one predictor, read cell by cell. Otherwise its length along the
 * values must equal their number, else #REF!: values of 1×3 with an array of 2×3 give three
 * observations of two predictors each.
 */
function predictorsOf(x: Arr, y: Arr, across: boolean): number[][] {
  if (x.rows === y.rows && x.cols === y.cols) return numbersOf(x.data).map(value => [value]);
  if (across ? x.cols !== y.data.length : x.rows !== y.data.length) throw ERR.ref;
  return linesOf(x, across);
}

/**
 * One list per observation: a column of the array when the values lie across, a row when they
 * stand below each other.
 */
const linesOf = (x: Arr, across: boolean): number[][] =>
  Array.from({ length: across ? x.cols : x.rows }, (_, at) =>
    numbersOf(across ? x.columnAt(at) : x.rowAt(at)),
  );

/** GROWTH and LOGEST fit the logarithms of the values. */
function fitOf({ values, rows }: Known, args: Args, constant: number, logarithmic: boolean): Fit {
  // Zero and negative values have no real logarithm.
  if (logarithmic && values.some(value => value <= 0)) throw ERR.num;
  // `constant` is the index of the [const] argument, 2 or 3 by the function. Left out, it counts
  // as TRUE and the intercept is fitted.
  const throughOrigin = !boolean(args, constant, true);
  return fitLine(logarithmic ? values.map(Math.log) : values, rows, throughOrigin);
}

const estimate = (logarithmic: boolean) =>
  rangeFunction(args => {
    const fit = fitOf(knownOf(args), args, 2, logarithmic);
    // The fit of logarithms is ln y = b + m·x, so y = e^b · (e^m)^x. The first row gives e^m and
    // e^b; the rows of errors and measures below stay in logarithms.
    const raised = (value: number) => numVal(logarithmic ? Math.exp(value) : value);
    // The last predictor comes first and the intercept last: two predictors give m2, m1, b.
    const first: Scalar[] = [...fit.coefficients.toReversed(), fit.intercept].map(raised);
    if (!boolean(args, 3, false)) return Arr.row(first);
    // The lower three rows hold two figures each and are filled up to the width of the first; with
    // two predictors that is one #N/A per row.
    const rest = new Array<Scalar>(first.length - 2).fill(ERR.na);
    return new Arr(5, first.length, [
      ...first,
      ...fit.errors.toReversed(),
      fit.interceptError,
      ...[fit.determination, fit.valueError, ...rest],
      ...[fit.f, fit.freedom, ...rest],
      ...[fit.explained, fit.residual, ...rest],
    ]);
  });

const predict = (logarithmic: boolean) =>
  rangeFunction(args => {
    const known = knownOf(args);
    const { coefficients, intercept } = fitOf(known, args, 3, logarithmic);
    // The row must list its predictors in the order of the fit. The sum is formed in logarithms
    // and raised only at the end.
    const valueAt = (row: readonly number[]) => {
      const value = coefficients.reduce(
        (sum, coefficient, index) => sum + coefficient * row[index],
        intercept,
      );
      return numVal(logarithmic ? Math.exp(value) : value);
    };
    const { y, rows, across } = known;
    // Without new_x's the result is the fitted values in the shape of the known ones.
    if (!has(args, 2)) return new Arr(y.rows, y.cols, rows.map(valueAt));
    const x = array(args, 2);
    // With one predictor each cell is a point of its own, so the new array may have another shape
    // than the known one, and the result takes that shape.
    if (coefficients.length === 1)
      return new Arr(
        x.rows,
        x.cols,
        numbersOf(x.data).map(each => valueAt([each])),
      );
    // With several predictors the new array must hold as many of them as the fit, laid out in the
    // same direction.
    if ((across ? x.rows : x.cols) !== coefficients.length) throw ERR.ref;
    const values = linesOf(x, across).map(valueAt);
    return across ? Arr.row(values) : Arr.column(values);
  });

export const regressionFunctions: FunctionTable = {
  LINEST: {
    args: "known_y's, [known_x's], [const], [stats]",
    purpose: 'The coefficients of the line through known points',
    family: 'statistics',
    german: 'RGP',
    takesArrays: true,
    givesArray: true,
    body: estimate(false),
  },
  LOGEST: {
    args: "known_y's, [known_x's], [const], [stats]",
    purpose: 'The coefficients of the exponential curve through known points',
    family: 'statistics',
    german: 'RKP',
    takesArrays: true,
    givesArray: true,
    body: estimate(true),
  },
  TREND: {
    args: "known_y's, [known_x's], [new_x's], [const]",
    purpose: 'Values on the line through known points',
    family: 'statistics',
    takesArrays: true,
    givesArray: true,
    body: predict(false),
  },
  GROWTH: {
    args: "known_y's, [known_x's], [new_x's], [const]",
    purpose: 'Values on the exponential curve through known ones',
    family: 'statistics',
    german: 'VARIATION',
    takesArrays: true,
    givesArray: true,
    body: predict(true),
  },
};
