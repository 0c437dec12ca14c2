// The least-squares fit of a value by one or several predictors. A predictor that follows from the others gets 0.
import { ERR, type FormulaError } from '#xlsx/formula/values/errors.ts';

export interface Fit {
  /** In the order of the predictors. */
  readonly coefficients: readonly number[];
  /** 0 when the fit must go through the origin. */
  readonly intercept: number;
  /**
   * Standard errors of the coefficients, in the same order; 0 for a dropped predictor.
   */
  readonly errors: readonly number[];
  readonly interceptError: number | FormulaError;
  /**
   * The explained share of the total variation; an error when the values don't vary at all.
   */
  readonly determination: number | FormulaError;
  readonly valueError: number | FormulaError;
  readonly f: number | FormulaError;
  /** Values beyond those that the fit needs. */
  readonly freedom: number;
  readonly explained: number;
  readonly residual: number;
}

/**
 * A dropped predictor keeps its place, with zeros in its row and column, so indexes still match
 * the predictors.
 */
interface Inverse {
  readonly rows: readonly Float64Array[];
  readonly dropped: readonly boolean[];
}

/** Of a symmetric matrix; rows that follow from those before them are dropped. */
function symInverse(matrix: readonly Float64Array[]): Inverse {
  const size = matrix.length;
  // Gauss-Jordan elimination: the steps that turn left into the identity turn right into the
  // inverse. It works on a copy because each pivot is compared with the untouched diagonal of the
  // matrix.
  const left = matrix.map(row => row.slice());
  const right = matrix.map((_, row) =>
    Float64Array.from({ length: size }, (_, column) => (row === column ? 1 : 0)),
  );
  const dropped = matrix.map(() => false);
  for (let at = 0; at < size; at++) {
    const pivot = left[at][at];
    // The pivot is what remains of a predictor once the earlier ones are taken out. For a
    // predictor and its double, [[2, 4], [4, 8]] leaves 8 - 4 * 2 = 0, so the second is dropped.
    // Rows are not swapped, so the earlier one stays.
    if (Math.abs(pivot) <= 1e-12 * Math.abs(matrix[at][at]) || Math.abs(pivot) < 1e-300) {
      dropped[at] = true;
      for (const rows of [left, right]) {
        rows[at].fill(0);
        // The column is cleared too, so that the dropped predictor has no part in later steps or
        // in the inverse.
        for (const row of rows) row[at] = 0;
      }
      continue;
    }
    for (const rows of [left, right]) {
      for (let column = 0; column < size; column++) rows[at][column] /= pivot;
    }
    // Rows above the pivot are cleared as well as those below, so no back substitution is needed.
    for (let row = 0; row < size; row++) {
      const factor = left[row][at];
      if (row === at || factor === 0) continue;
      for (let column = 0; column < size; column++) {
        left[row][column] -= factor * left[at][column];
        right[row][column] -= factor * right[at][column];
      }
    }
  }
  return { rows: right, dropped };
}

const averageOf = (values: readonly number[]) =>
  values.reduce((sum, value) => sum + value, 0) / values.length;

/** `rows` holds the predictors of each value. Distances from the means are fitted, which keeps the digits. */
export function fitLine(
  ys: readonly number[],
  rows: readonly (readonly number[])[],
  throughOrigin: boolean,
): Fit {
  // At least one row is needed, and all must be as wide as the first.
  const width = rows[0].length;
  const predictors = Array.from({ length: width }, (_, column) => rows.map(row => row[column]));
  // Through the origin the centers are 0, so the same formulas then work on the raw values.
  const centers = throughOrigin ? predictors.map(() => 0) : predictors.map(averageOf);
  const center = throughOrigin ? 0 : averageOf(ys);
  const product = (one: (at: number) => number, other: (at: number) => number) => {
    let sum = 0;
    for (let at = 0; at < ys.length; at++) sum += one(at) * other(at);
    return sum;
  };
  const distance = (column: number) => (at: number) => rows[at][column] - centers[column];
  const normal = predictors.map((_, row) =>
    Float64Array.from(predictors, (_, column) => product(distance(row), distance(column))),
  );
  const { rows: inverse, dropped } = symInverse(normal);
  const moments = predictors.map((_, column) => product(distance(column), at => ys[at] - center));
  const dot = (one: ArrayLike<number>, other: readonly number[]) =>
    other.reduce((sum, value, index) => sum + value * one[index], 0);
  // Solves the normal equations: the inverse times the products of predictors and values.
  const coefficients = inverse.map((row, index) => (dropped[index] ? 0 : dot(row, moments)));
  // Moves the line from the means back to the raw predictors.
  const intercept = throughOrigin ? 0 : center - dot(coefficients, centers);
  const residual = product(
    at => ys[at] - intercept - dot(coefficients, rows[at]),
    at => ys[at] - intercept - dot(coefficients, rows[at]),
  );
  const total = product(
    at => ys[at] - center,
    at => ys[at] - center,
  );
  const used = dropped.filter(each => !each).length;
  // Only kept predictors cost freedom: 10 values with two predictors, one of them dropped, leave
  // 10 - 1 - 1 = 8.
  const freedom = ys.length - used - (throughOrigin ? 0 : 1);
  const explained = Math.max(total - residual, 0);
  // Without freedom the variance is set to 0, so the standard errors come out as 0, while f
  // becomes an error.
  const variance = freedom > 0 ? residual / freedom : 0;
  // The inverse times the centers; interceptError needs it, as an unsure slope shifts the
  // intercept more the farther the means lie from 0.
  const spread = centers.map((_, row) => dot(inverse[row], centers));
  return {
    coefficients,
    intercept,
    errors: inverse.map((row, index) => (dropped[index] ? 0 : Math.sqrt(Math.max(variance * row[index], 0)))),
    interceptError: throughOrigin ? ERR.na : Math.sqrt(variance * (1 / ys.length + dot(spread, centers))),
    determination: total === 0 ? ERR.num : explained / total,
    valueError: Math.sqrt(variance),
    f: freedom > 0 && used > 0 && residual > 0 ? explained / used / variance : ERR.num,
    freedom,
    explained,
    residual,
  };
}
