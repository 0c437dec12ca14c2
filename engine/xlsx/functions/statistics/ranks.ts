// Places in an order: largest and smallest values, ranks, percentiles and quartiles.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { arrayNumbers, boolean, int, num } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionSpec,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import { ascending } from './averages.ts';

type Args = readonly FunctionArgument[];

/** Numbers sorted once for each range: LARGE and PERCENTILE are filled down beside the same one. */
const sortedRanges = new WeakMap<object, readonly number[]>();

function sorted(args: Args, index: number): readonly number[] {
  const { value } = args[index];
  if (!(value instanceof Arr)) return arrayNumbers(value);
  const known = sortedRanges.get(value.data);
  if (known) return known;
  const values = ascending(arrayNumbers(value));
  sortedRanges.set(value.data, values);
  return values;
}

/** How many of the sorted numbers come before the first one that doesn't pass. */
function countBelow(values: readonly number[], passes: (value: number) => boolean): number {
  let [low, high] = [0, values.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(values[middle])) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** Functions of a list and a number: given several numbers, there is a result for each. */
const ofList = (min: number, max: number, run: FunctionSpec['run']): FunctionSpec => ({
  min,
  max,
  scalar: [false, true],
  run,
});

/** The k-th value from either end; k may lie between two whole numbers and counts up then. */
const nth = (fromTop: boolean) =>
  ofList(2, 2, args => {
    const values = sorted(args, 0);
    const place = num(args, 1);
    const k = fromTop ? Math.ceil(place) : Math.trunc(place);
    if (k < 1 || k > values.length) throw ERR.num;
    return values[fromTop ? values.length - k : k - 1];
  });

/** The value at a place from 0 on, mixed of its two neighbors where it lies between them. */
function between(values: readonly number[], place: number): number {
  const low = Math.floor(place);
  const share = place - low;
  return share === 0 ? values[low] : values[low] + share * (values[low + 1] - values[low]);
}

export function percentile(values: readonly number[], share: number): number {
  if (values.length === 0 || !(share >= 0 && share <= 1)) throw ERR.num;
  return between(values, share * (values.length - 1));
}

/** The percentile of which no value lies at 0 or at 1. */
function percentileWithin(values: readonly number[], share: number): number {
  const place = share * (values.length + 1);
  if (!(share > 0 && share < 1) || place < 1 || place > values.length) throw ERR.num;
  return between(values, place - 1);
}

type Percentile = typeof percentile;

const percentileOf = (measure: Percentile) => ofList(2, 2, args => measure(sorted(args, 0), num(args, 1)));
const quartileOf = (measure: Percentile) => ofList(2, 2, args => measure(sorted(args, 0), int(args, 1) / 4));

function percentRank(args: Args, within: boolean): number {
  const values = sorted(args, 0);
  const x = num(args, 1);
  const digits = int(args, 2, 3);
  const count = values.length;
  if (digits < 1 || count === 0) throw ERR.num;
  if (x < values[0] || x > values[count - 1]) throw ERR.na;
  const rank = (value: number) => {
    const below = countBelow(values, each => each < value);
    if (within) return (below + 1) / (count + 1);
    return count === 1 ? 1 : below / (count - 1);
  };
  const high = values[countBelow(values, value => value < x)];
  const low = values[countBelow(values, value => value <= x) - 1];
  const share = high === low ? rank(x) : rank(low) + ((x - low) / (high - low)) * (rank(high) - rank(low));
  const scale = 10 ** digits;
  // Shares such as 0.6 lie a hair below their decimal.
  return Math.floor(share * scale + 1e-9) / scale;
}

/** The place among the numbers of a range; equal ones share the best place, or the mean of their places. */
const rank = (shared: (equal: number) => number): FunctionSpec => ({
  min: 2,
  max: 3,
  scalar: [true, false, true],
  run: args => {
    const value = num(args, 0);
    const values = sorted(args, 1);
    const below = countBelow(values, each => each < value);
    const notAbove = countBelow(values, each => each <= value);
    const equal = notAbove - below;
    const before = boolean(args, 2, false) ? below : values.length - notAbove;
    if (equal === 0) throw ERR.na;
    return before + shared(equal);
  },
});

export const rankFunctions: FunctionTable = {
  LARGE: nth(true),
  SMALL: nth(false),
  PERCENTILE: percentileOf(percentile),
  'PERCENTILE.INC': percentileOf(percentile),
  'PERCENTILE.EXC': percentileOf(percentileWithin),
  QUARTILE: quartileOf(percentile),
  'QUARTILE.INC': quartileOf(percentile),
  'QUARTILE.EXC': quartileOf(percentileWithin),
  PERCENTRANK: rangeFunction(2, 3, args => percentRank(args, false)),
  'PERCENTRANK.INC': rangeFunction(2, 3, args => percentRank(args, false)),
  'PERCENTRANK.EXC': rangeFunction(2, 3, args => percentRank(args, true)),
  RANK: rank(() => 1),
  'RANK.EQ': rank(() => 1),
  'RANK.AVG': rank(equal => (equal + 1) / 2),
};
