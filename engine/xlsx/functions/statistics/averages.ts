// Counts, averages, extremes and the value that comes most often.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { toNumber, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { eachNumber, eachNumberA, num, numbers, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';

/**
 * The walker over numeric arguments that averageNumbers and extreme take as a parameter, so that
 * AVERAGE and AVERAGEA, or MAX and MAXA, differ only in the walker that is passed in.
 */
type EachNumber = typeof eachNumber;

/**
 * Sorts a copy, so the caller's list keeps its order. The comparison has to be given because the
 * default sort compares as text and would put 10 before 9.
 */
export function ascending(values: readonly number[]): number[] {
  return [...values].sort((one, other) => one - other);
}

/**
 * An empty list gives #DIV/0! instead of the NaN that 0 / 0 would yield. median answers the same
 * case with #NUM!.
 */
export function mean(values: readonly number[]): number {
  if (values.length === 0) throw ERR.div0;
  let sum = 0;
  for (const value of values) sum += value;
  return sum / values.length;
}

export function median(values: readonly number[]): number {
  if (values.length === 0) throw ERR.num;
  const sorted = ascending(values);
  // The shift halves the length and drops the remainder. Of five values it points to index 2, the
  // middle one. Of four it also gives 2, so the values at 1 and 2 are averaged: 1, 2, 3, 10 has
  // the median 2.5.
  const middle = sorted.length >> 1;
  return sorted.length % 2 === 1 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2;
}

/**
 * Sums and counts in one walk without building a list. What counts as a number is decided by the
 * walker, so the divisor follows the same rule as the sum.
 */
function averageNumbers(each: EachNumber): FunctionBody {
  return rangeFunction(args => {
    let sum = 0;
    let count = 0;
    each(args, value => {
      sum += value;
      count++;
    });
    if (count === 0) throw ERR.div0;
    return numVal(sum / count);
  });
}

/**
 * The best value starts as undefined and not as 0, or else the maximum of -3 and -5 would be 0.
 * Only when the walker yields no number at all does the result fall back to 0.
 */
function extreme(each: EachNumber, better: (one: number, other: number) => number): FunctionBody {
  return rangeFunction(args => {
    let best: number | undefined;
    each(args, value => {
      best = best === undefined ? value : better(best, value);
    });
    return best ?? 0;
  });
}

/** COUNT never fails: errors and texts that are no numbers aren't counted. */
function countNumbers(args: readonly FunctionArgument[]): number {
  let count = 0;
  // A text given directly counts if tryNumber makes a number of it, while the same text reached
  // through a reference doesn't. Within an array only real numbers count, so neither a text "5"
  // nor an error there adds anything.
  for (const { value, fromRef } of args) {
    if (value instanceof Arr) {
      for (const element of value.data) if (typeof element === 'number') count++;
    } else if (typeof value === 'number') count++;
    else if (!fromRef && value !== null && typeof tryNumber(value) === 'number') count++;
  }
  return count;
}

/**
 * Whatever isn't null counts, also errors and empty texts. An omitted argument counts although its
 * value is null, whereas a reference to one empty cell doesn't.
 */
function countFilled(args: readonly FunctionArgument[]): number {
  let count = 0;
  for (const { value, omitted } of args) {
    if (value instanceof Arr) {
      for (const element of value.data) if (element !== null) count++;
    } else if (value !== null || omitted) count++;
  }
  return count;
}

/** The cells of a range that are empty or show nothing, also those behind the used part of the sheet. */
function countBlank({ value, beyond, fromRef }: FunctionArgument): number {
  // The range itself is gone; a single cell may hold an error.
  if (value instanceof FormulaError && !fromRef) throw value;
  const cells = value instanceof Arr ? value : Arr.scalar(value);
  // The data may cover less than the range, and beyond tells how many rows and columns are left
  // over. With data of 3 rows by 2 columns and 7 rows beyond, the range has 10 * 2 = 20 cells, so
  // counting starts at 20 - 6 = 14 blanks before the data is looked at.
  const all = (cells.rows + (beyond?.rows ?? 0)) * (cells.cols + (beyond?.columns ?? 0));
  let count = all - cells.data.length;
  for (const element of cells.data) if (element === null || element === '') count++;
  return count;
}

/** MODE takes no texts and no blanks that are typed or given alone. */
function modeNumbers(args: readonly FunctionArgument[]): number[] {
  const found: number[] = [];
  for (const { value, fromRef } of args) {
    // Arrays are left to numbers, with fromRef passed on. The other branches judge single values:
    // a text from a reference and a boolean match none of them and are skipped, but a null is an
    // error even when it comes from a reference.
    if (value instanceof Arr) found.push(...numbers([{ value, fromRef }]));
    else if (typeof value === 'number') found.push(value);
    else if (value instanceof FormulaError) throw value;
    else if (value === null || (typeof value === 'string' && !fromRef)) throw ERR.value;
  }
  return found;
}

/** The values that come most often, in the order of their first appearance; #N/A when none comes twice. */
function modes(values: readonly number[]): number[] {
  // A Map keeps its keys in the order of insertion, which gives the order of first appearance
  // without sorting. For 3, 1, 1, 3, 2 the highest count is 2 and the result is 3, 1.
  const counts = new Map<number, number>();
  let most = 1;
  for (const value of values) {
    const count = (counts.get(value) ?? 0) + 1;
    counts.set(value, count);
    most = Math.max(most, count);
  }
  // The highest count starts at 1 and stays there for an empty list too, so that case also ends in
  // #N/A and the result below has at least one value.
  if (most === 1) throw ERR.na;
  return [...counts].filter(([, count]) => count === most).map(([value]) => value);
}

/**
 * Among values that are equally frequent, the one that appears first wins. Index 0 exists because
 * modes throws rather than return an empty list.
 */
const mode = rangeFunction(args => modes(modeNumbers(args))[0]);

/**
 * The geometric and harmonic means take logarithms and reciprocals, which need numbers above 0.
 * Since an empty list is refused here as well, mean can't meet one afterwards.
 */
function positive(args: readonly FunctionArgument[]): number[] {
  const values = numbers(args);
  if (values.length === 0 || values.some(value => value <= 0)) throw ERR.num;
  return values;
}

export const averageFunctions: FunctionTable = {
  COUNT: {
    args: 'value1, [value2], …',
    purpose: 'How many cells hold numbers',
    family: 'statistics',
    german: 'ANZAHL',
    body: rangeFunction(countNumbers),
  },
  COUNTA: {
    args: 'value1, [value2], …',
    purpose: "How many cells aren't empty",
    family: 'statistics',
    german: 'ANZAHL2',
    body: rangeFunction(countFilled),
  },
  COUNTBLANK: {
    args: 'range',
    purpose: 'How many cells are empty',
    family: 'statistics',
    german: 'ANZAHLLEEREZELLEN',
    body: rangeFunction(args => countBlank(args[0])),
  },
  AVERAGE: {
    args: 'number1, [number2], …',
    purpose: 'The mean of numbers',
    family: 'statistics',
    german: 'MITTELWERT',
    body: averageNumbers(eachNumber),
  },
  AVERAGEA: {
    args: 'value1, [value2], …',
    purpose: 'The mean of values; texts count as 0',
    family: 'statistics',
    german: 'MITTELWERTA',
    body: averageNumbers(eachNumberA),
  },
  MAX: {
    args: 'number1, [number2], …',
    purpose: 'The largest number',
    family: 'statistics',
    body: extreme(eachNumber, Math.max),
  },
  MIN: {
    args: 'number1, [number2], …',
    purpose: 'The smallest number',
    family: 'statistics',
    body: extreme(eachNumber, Math.min),
  },
  MAXA: {
    args: 'value1, [value2], …',
    purpose: 'The largest value; texts count as 0',
    family: 'statistics',
    body: extreme(eachNumberA, Math.max),
  },
  MINA: {
    args: 'value1, [value2], …',
    purpose: 'The smallest value; texts count as 0',
    family: 'statistics',
    body: extreme(eachNumberA, Math.min),
  },
  MEDIAN: {
    args: 'number1, [number2], …',
    purpose: 'The number in the middle',
    family: 'statistics',
    body: rangeFunction(args => median(numbers(args))),
  },
  MODE: {
    args: 'number1, [number2], …',
    purpose: 'The number that comes most often',
    family: 'compatibility',
    german: 'MODALWERT',
    body: mode,
  },
  'MODE.SNGL': {
    args: 'number1, [number2], …',
    purpose: 'The number that comes most often',
    family: 'statistics',
    german: 'MODUS.EINF',
    stored: '_xlfn.',
    body: mode,
  },
  'MODE.MULT': {
    args: 'number1, [number2], …',
    purpose: 'The numbers that come most often',
    family: 'statistics',
    german: 'MODUS.VIELF',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(args => Arr.column(modes(modeNumbers(args)))),
  },
  GEOMEAN: {
    args: 'number1, [number2], …',
    purpose: 'The geometric mean',
    family: 'statistics',
    german: 'GEOMITTEL',
    body: rangeFunction(args => {
      const values = positive(args);
      const product = values.reduce((one, other) => one * other, 1);
      // Many or extreme factors overflow to Infinity or sink to 0: 1e200 twice is already too
      // large. Then the mean of the logarithms is used, which stays in range. Otherwise the root
      // is taken directly, so 2 and 8 give 16 ** 0.5 = 4.
      const plain = product > 0 && Number.isFinite(product);
      return plain ? product ** (1 / values.length) : Math.exp(mean(values.map(Math.log)));
    }),
  },
  HARMEAN: {
    args: 'number1, [number2], …',
    purpose: 'The harmonic mean',
    family: 'statistics',
    german: 'HARMITTEL',
    body: rangeFunction(args => 1 / mean(positive(args).map(value => 1 / value))),
  },
  TRIMMEAN: {
    args: 'array, percent',
    purpose: 'The mean without the largest and smallest numbers',
    family: 'statistics',
    german: 'GESTUTZTMITTEL',
    body: rangeFunction(args => {
      const sorted = ascending(numbers(args.slice(0, 1)));
      const share = num(args, 1);
      // A share below 1 makes the cut at each end smaller than half the list, so at least one
      // number is left for mean.
      if (share < 0 || share >= 1 || sorted.length === 0) throw ERR.num;
      // Rounded down for each end, so the same number of values goes from both. Ten values and a
      // share of 0.3 give 1.5, hence 1 from each end and 8 that remain.
      const cut = Math.floor((sorted.length * share) / 2);
      return mean(sorted.slice(cut, sorted.length - cut));
    }),
  },
  PERCENTOF: {
    args: 'data_subset, data_all',
    purpose: 'The share of a part in a whole',
    family: 'lookup',
    stored: '_xlfn.',
    body: rangeFunction(args => {
      const sum = (index: number) => numbers([args[index]]).reduce((one, other) => one + other, 0);
      // The whole is summed before the part, so an error in the second argument, or a sum of 0
      // there, is reported before the first argument is read.
      const all = sum(1);
      if (all === 0) throw ERR.div0;
      return toNumber(sum(0) / all);
    }),
  },
};
