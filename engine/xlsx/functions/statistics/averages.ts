// Counts, averages, extremes and the value that comes most often.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { toNumber, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { eachNumber, eachNumberA, num, numbers, numVal } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionSpec,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';

type EachNumber = typeof eachNumber;

export function ascending(values: readonly number[]): number[] {
  return [...values].sort((one, other) => one - other);
}

export function mean(values: readonly number[]): number {
  if (values.length === 0) throw ERR.div0;
  let sum = 0;
  for (const value of values) sum += value;
  return sum / values.length;
}

export function median(values: readonly number[]): number {
  if (values.length === 0) throw ERR.num;
  const sorted = ascending(values);
  const middle = sorted.length >> 1;
  return sorted.length % 2 === 1 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2;
}

function averageNumbers(each: EachNumber): FunctionSpec {
  return rangeFunction(1, 255, args => {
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

function extreme(each: EachNumber, better: (one: number, other: number) => number): FunctionSpec {
  return rangeFunction(1, 255, args => {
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
  for (const { value, fromRef } of args) {
    if (value instanceof Arr) {
      for (const element of value.data) if (typeof element === 'number') count++;
    } else if (typeof value === 'number') count++;
    else if (!fromRef && value !== null && typeof tryNumber(value) === 'number') count++;
  }
  return count;
}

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
function countBlank({ value, beyond }: FunctionArgument): number {
  const cells = value instanceof Arr ? value : Arr.scalar(value);
  const all = (cells.rows + (beyond?.rows ?? 0)) * (cells.cols + (beyond?.columns ?? 0));
  let count = all - cells.data.length;
  for (const element of cells.data) if (element === null || element === '') count++;
  return count;
}

/** MODE takes no texts and no blanks that are typed or given alone. */
function modeNumbers(args: readonly FunctionArgument[]): number[] {
  const found: number[] = [];
  for (const { value, fromRef } of args) {
    if (value instanceof Arr) found.push(...numbers([{ value, fromRef }]));
    else if (typeof value === 'number') found.push(value);
    else if (value instanceof FormulaError) throw value;
    else if (value === null || (typeof value === 'string' && !fromRef)) throw ERR.value;
  }
  return found;
}

/** The values that come most often, in the order of their first appearance; #N/A when none comes twice. */
function modes(values: readonly number[]): number[] {
  const counts = new Map<number, number>();
  let most = 1;
  for (const value of values) {
    const count = (counts.get(value) ?? 0) + 1;
    counts.set(value, count);
    most = Math.max(most, count);
  }
  if (most === 1) throw ERR.na;
  return [...counts].filter(([, count]) => count === most).map(([value]) => value);
}

const mode = rangeFunction(1, 255, args => modes(modeNumbers(args))[0]);

function positive(args: readonly FunctionArgument[]): number[] {
  const values = numbers(args);
  if (values.length === 0 || values.some(value => value <= 0)) throw ERR.num;
  return values;
}

export const averageFunctions: FunctionTable = {
  COUNT: rangeFunction(1, 255, countNumbers),
  COUNTA: rangeFunction(1, 255, countFilled),
  COUNTBLANK: rangeFunction(1, 1, args => countBlank(args[0])),
  AVERAGE: averageNumbers(eachNumber),
  AVERAGEA: averageNumbers(eachNumberA),
  MAX: extreme(eachNumber, Math.max),
  MIN: extreme(eachNumber, Math.min),
  MAXA: extreme(eachNumberA, Math.max),
  MINA: extreme(eachNumberA, Math.min),
  MEDIAN: rangeFunction(1, 255, args => median(numbers(args))),
  MODE: mode,
  'MODE.SNGL': mode,
  'MODE.MULT': rangeFunction(1, 255, args => Arr.column(modes(modeNumbers(args)))),
  GEOMEAN: rangeFunction(1, 255, args => {
    const values = positive(args);
    const product = values.reduce((one, other) => one * other, 1);
    const plain = product > 0 && Number.isFinite(product);
    return plain ? product ** (1 / values.length) : Math.exp(mean(values.map(Math.log)));
  }),
  HARMEAN: rangeFunction(1, 255, args => 1 / mean(positive(args).map(value => 1 / value))),
  TRIMMEAN: rangeFunction(2, 2, args => {
    const sorted = ascending(numbers(args.slice(0, 1)));
    const share = num(args, 1);
    if (share < 0 || share >= 1 || sorted.length === 0) throw ERR.num;
    const cut = Math.floor((sorted.length * share) / 2);
    return mean(sorted.slice(cut, sorted.length - cut));
  }),
  PERCENTOF: rangeFunction(2, 2, args => {
    const sum = (index: number) => numbers([args[index]]).reduce((one, other) => one + other, 0);
    const all = sum(1);
    if (all === 0) throw ERR.div0;
    return toNumber(sum(0) / all);
  }),
};
