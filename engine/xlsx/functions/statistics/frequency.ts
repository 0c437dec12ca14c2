// FREQUENCY and PROB: how values fall into ranges.
import { Arr } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { arrayNumbers, num } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionTable } from '#xlsx/functions/contract.ts';
import { pairs } from '#xlsx/functions/statistics/pairs.ts';

/** The count for each bin, in the order of the bins; equal bins leave all to the first. */
function frequency(args: readonly FunctionArgument[]): Arr {
  // This test comes before arrayNumbers, so a plain TRUE or FALSE as the data ends in an error
  // instead of a table of counts.
  if (typeof args[0].value === 'boolean') throw ERR.value;
  const values = arrayNumbers(args[0].value);
  const bins = arrayNumbers(args[1].value);
  // Positions are sorted, not the bins, so that each count can go back to the place its bin had.
  // The sort keeps equal bins in their given order, which lets the search below reach the first of
  // them.
  const order = bins.map((_, index) => index).sort((one, other) => bins[one] - bins[other]);
  const counts = new Array<number>(bins.length + 1).fill(0);
  for (const value of values) {
    let [low, high] = [0, order.length];
    // Finds the first bin in ascending order that is not below the value. With bins 10, 30, 20 the
    // order is 0, 2, 1; the value 15 ends at low 1, which is bin 2, and 35 ends at low 3, past the
    // last bin.
    while (low < high) {
      const middle = (low + high) >> 1;
      if (value <= bins[order[middle]]) high = middle;
      else low = middle + 1;
    }
    // A value above every bin finds no position and goes to the extra last slot; without bins that
    // slot takes them all.
    counts[order[low] ?? bins.length]++;
  }
  return Arr.column(counts);
}

function probability(args: readonly FunctionArgument[]): number {
  const { xs, ys: shares } = pairs(args, 0, 1);
  // Without an upper limit the range shrinks to the lower one, so only shares of exactly that x
  // are added.
  const lower = num(args, 2);
  const upper = num(args, 3, lower);
  const total = shares.reduce((sum, share) => sum + share, 0);
  // Each share must lie above 0 and at most at 1, and the total may miss 1 only by rounding. Empty
  // lists fail as well, as their total is 0.
  if (shares.some(share => share <= 0 || share > 1) || Math.abs(total - 1) > 1.00001e-7) throw ERR.num;
  return shares.reduce(
    (sum, share, index) => (xs[index] >= lower && xs[index] <= upper ? sum + share : sum),
    0,
  );
}

export const frequencyFunctions: FunctionTable = {
  FREQUENCY: {
    args: 'data_array, bins_array',
    purpose: 'How many values fall into each range',
    family: 'statistics',
    german: 'HÄUFIGKEIT',
    takesArrays: true,
    givesArray: true,
    body: { scalar: [false], run: frequency },
  },
  PROB: {
    args: 'x_range, prob_range, lower_limit, [upper_limit]',
    purpose: 'The chance that values lie in a range',
    family: 'statistics',
    german: 'WAHRSCHBEREICH',
    body: { scalar: [false, false, true], run: probability },
  },
};
