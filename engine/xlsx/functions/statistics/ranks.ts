// Places in an order: largest and smallest values, ranks, percentiles and quartiles.
import { remembered } from '#core/lists/remembered.ts';
import { Arr } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { arrayNumbers, boolean, int, num } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionBody,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import { ascending } from './averages.ts';

type Args = readonly FunctionArgument[];

/** Numbers sorted once for each range: LARGE and PERCENTILE are filled down beside the same one. */
const sortedCells = remembered((_cells: object, value: Arr): readonly number[] =>
  ascending(arrayNumbers(value)),
);

/**
 * The list may be one that sortedCells also hands to other calls, so callers must read it and
 * never change it.
 */
function sorted(args: Args, index: number): readonly number[] {
  const { value } = args[index];
  return value instanceof Arr ? sortedCells(value.data, value) : arrayNumbers(value);
}

/** How many of the sorted numbers come before the first one that doesn't pass. */
function countBelow(values: readonly number[], passes: (value: number) => boolean): number {
  // The test must hold for a first stretch of the list and fail from there on, or halving finds a
  // wrong place. In 1, 3, 3, 7 the test "below 3" gives 1 and "at most 3" gives 3; their
  // difference tells how often 3 occurs.
  let [low, high] = [0, values.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(values[middle])) low = middle + 1;
    else high = middle;
  }
  // This is also the index of the first number that fails, and the length of the list when all
  // pass.
  return low;
}

/** Functions of a list and a number: given several numbers, there is a result for each. */
const ofList = (run: FunctionBody['run']): FunctionBody => ({
  scalar: [false, true],
  run,
});

/** The k-th value from either end; k may lie between two whole numbers and counts up then. */
const nth = (fromTop: boolean) =>
  ofList(args => {
    const values = sorted(args, 0);
    const place = num(args, 1);
    // Both roundings lead to the smaller neighbor: in 2, 5, 9 a k of 1.5 becomes 2 from the top,
    // which is 5, and 1 from the bottom, which is 2.
    const k = fromTop ? Math.ceil(place) : Math.trunc(place);
    // Checked after rounding, so 0.5 is allowed from the top, where it becomes 1, but not from the
    // bottom, where it becomes 0. An empty list fails for every k.
    if (k < 1 || k > values.length) throw ERR.num;
    return values[fromTop ? values.length - k : k - 1];
  });

/** The value at a place from 0 on, mixed of its two neighbors where it lies between them. */
function between(values: readonly number[], place: number): number {
  const low = Math.floor(place);
  const share = place - low;
  // A whole place returns early because the last one has no right neighbor: undefined times 0
  // would give NaN.
  return share === 0 ? values[low] : values[low] + share * (values[low + 1] - values[low]);
}

function percentile(values: readonly number[], share: number): number {
  // The negated comparison also refuses NaN.
  if (values.length === 0 || !(share >= 0 && share <= 1)) throw ERR.num;
  // The ends 0 and 1 hit the first and last number. For 1, 2, 4, 8 a share of 0.5 gives place 1.5,
  // halfway between 2 and 4, so 3.
  return between(values, share * (values.length - 1));
}

/** The percentile of which no value lies at 0 or at 1. */
function percentileWithin(values: readonly number[], share: number): number {
  // Places count from 1 here, with a gap left before the first and after the last number. Four
  // numbers allow shares from 0.2 to 0.8; 0.25 gives place 1.25, a quarter of the way from the
  // first to the second.
  const place = share * (values.length + 1);
  if (!(share > 0 && share < 1) || place < 1 || place > values.length) throw ERR.num;
  return between(values, place - 1);
}

type Percentile = typeof percentile;

const percentileOf = (measure: Percentile) => ofList(args => measure(sorted(args, 0), num(args, 1)));
/**
 * The quart becomes a share by quarters, and the measure itself checks the range: 5 gives 1.25 and
 * fails in both, while 0 and 4 pass only in percentile.
 */
const quartileOf = (measure: Percentile) => ofList(args => measure(sorted(args, 0), int(args, 1) / 4));

function percentRank(args: Args, within: boolean): number {
  const values = sorted(args, 0);
  const x = num(args, 1);
  const digits = int(args, 2, 3);
  const count = values.length;
  if (digits < 1 || count === 0) throw ERR.num;
  // There is no extrapolation: x must lie between the smallest and the largest number, which also
  // guarantees that both neighbors looked up below exist.
  if (x < values[0] || x > values[count - 1]) throw ERR.na;
  // Rank of a number that is in the list; equal ones all get the rank of the first.
  const rank = (value: number) => {
    const below = countBelow(values, each => each < value);
    if (within) return (below + 1) / (count + 1);
    // A single number would give 0 / 0, so its rank is set to 1.
    return count === 1 ? 1 : below / (count - 1);
  };
  // The first number not below x, and next the last one not above it. Both are x itself when the
  // list holds it.
  const high = values[countBelow(values, value => value < x)];
  const low = values[countBelow(values, value => value <= x) - 1];
  // Between two numbers the rank is mixed by distance. In 1, 3, 5, 9 the value 4 lies halfway
  // between 3 with 1/3 and 5 with 2/3, so it gets 0.5.
  const share = high === low ? rank(x) : rank(low) + ((x - low) / (high - low)) * (rank(high) - rank(low));
  // Further digits are cut off, not rounded: 2/3 with three digits becomes 0.666.
  const scale = 10 ** digits;
  // Shares such as 0.6 lie a hair below their decimal.
  return Math.floor(share * scale + 1e-9) / scale;
}

/** The place among the numbers of a range; equal ones share the best place, or the mean of their places. */
const rank = (shared: (equal: number) => number): FunctionBody => ({
  scalar: [true, false, true],
  run: args => {
    const value = num(args, 0);
    const values = sorted(args, 1);
    // Two searches give the numbers below and the numbers not above, so equal ones are counted
    // without a walk through the list.
    const below = countBelow(values, each => each < value);
    const notAbove = countBelow(values, each => each <= value);
    const equal = notAbove - below;
    // By default places count from the largest number. For 5 in 2, 5, 5, 8 below is 1 and notAbove
    // 3, so one number comes before; RANK then gives 1 + 1 = 2 and RANK.AVG 1 + 1.5 = 2.5.
    const before = boolean(args, 2, false) ? below : values.length - notAbove;
    if (equal === 0) throw ERR.na;
    return before + shared(equal);
  },
});

/**
 * Older names and their .INC or .EQ twins are built from the same helpers, so a change to
 * percentile, percentRank or rank reaches both.
 */
export const rankFunctions: FunctionTable = {
  LARGE: {
    args: 'array, k',
    purpose: 'The k-th largest number',
    family: 'statistics',
    german: 'KGRÖSSTE',
    body: nth(true),
  },
  SMALL: {
    args: 'array, k',
    purpose: 'The k-th smallest number',
    family: 'statistics',
    german: 'KKLEINSTE',
    body: nth(false),
  },
  PERCENTILE: {
    args: 'array, k',
    purpose: 'The value below which lies a share of numbers',
    family: 'compatibility',
    german: 'QUANTIL',
    body: percentileOf(percentile),
  },
  'PERCENTILE.INC': {
    args: 'array, k',
    purpose: 'The value below which lies a share of numbers',
    family: 'statistics',
    german: 'QUANTIL.INKL',
    stored: '_xlfn.',
    body: percentileOf(percentile),
  },
  'PERCENTILE.EXC': {
    args: 'array, k',
    purpose: 'The value below which lies a share of numbers, ends left out',
    family: 'statistics',
    german: 'QUANTIL.EXKL',
    stored: '_xlfn.',
    body: percentileOf(percentileWithin),
  },
  QUARTILE: {
    args: 'array, quart',
    purpose: 'A quartile of numbers',
    family: 'compatibility',
    body: quartileOf(percentile),
  },
  'QUARTILE.INC': {
    args: 'array, quart',
    purpose: 'A quartile of numbers',
    family: 'statistics',
    german: 'QUARTILE.INKL',
    stored: '_xlfn.',
    body: quartileOf(percentile),
  },
  'QUARTILE.EXC': {
    args: 'array, quart',
    purpose: 'A quartile of numbers, ends left out',
    family: 'statistics',
    german: 'QUARTILE.EXKL',
    stored: '_xlfn.',
    body: quartileOf(percentileWithin),
  },
  PERCENTRANK: {
    args: 'array, x, [significance]',
    purpose: 'The share of numbers that lie below a value',
    family: 'compatibility',
    german: 'QUANTILSRANG',
    body: rangeFunction(args => percentRank(args, false)),
  },
  'PERCENTRANK.INC': {
    args: 'array, x, [significance]',
    purpose: 'The share of numbers that lie below a value',
    family: 'statistics',
    german: 'QUANTILSRANG.INKL',
    stored: '_xlfn.',
    body: rangeFunction(args => percentRank(args, false)),
  },
  'PERCENTRANK.EXC': {
    args: 'array, x, [significance]',
    purpose: 'The share of numbers that lie below a value, ends left out',
    family: 'statistics',
    german: 'QUANTILSRANG.EXKL',
    stored: '_xlfn.',
    body: rangeFunction(args => percentRank(args, true)),
  },
  RANK: {
    args: 'number, ref, [order]',
    purpose: 'The place of a number in a list',
    family: 'compatibility',
    german: 'RANG',
    body: rank(() => 1),
  },
  'RANK.EQ': {
    args: 'number, ref, [order]',
    purpose: 'The place of a number in a list; equal ones share the best',
    family: 'statistics',
    german: 'RANG.GLEICH',
    stored: '_xlfn.',
    body: rank(() => 1),
  },
  'RANK.AVG': {
    args: 'number, ref, [order]',
    purpose: 'The place of a number in a list; equal ones share the mean',
    family: 'statistics',
    german: 'RANG.MITTELW',
    stored: '_xlfn.',
    body: rank(equal => (equal + 1) / 2),
  },
};
